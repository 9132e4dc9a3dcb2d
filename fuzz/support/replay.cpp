// Stands in for libFuzzer: runs the target once on each file of a folder.

#include <filesystem>
#include <fstream>
#include <iostream>
#include <vector>

#include "fuzz/support/target.h"

int main(int argc, char** argv) {
    fuzz::require(argc == 2 && !std::filesystem::is_empty(argv[1]));
    LLVMFuzzerInitialize(&argc, &argv);

    for (auto const& file : std::filesystem::directory_iterator(argv[1])) {
        std::cerr << file.path().string() << '\n';
        // A block of the exact size, so that a sanitizer sees a read past its end.
        std::vector<char> input(file.file_size());
        fuzz::require(std::ifstream(file.path(), std::ios::binary).read(input.data(), std::ssize(input)).good());
        LLVMFuzzerTestOneInput(reinterpret_cast<uint8_t const*>(input.data()), input.size());
    }
}
