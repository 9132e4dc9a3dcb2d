#include <kestrimor_version.h>
#include <stdio.h>

int main(void) {
    printf("kestrimor %s\n", kestrimor_version());
    return 0;
}
