#include <dlfcn.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <memory>
#include <regex>
#include <string>

namespace {

TEST(Library, GivesTheTlsInterfaceThroughItsHandleAndStaysLoaded) {
    void* library = dlopen(LIBRARY_PATH, RTLD_NOW | RTLD_LOCAL);
    ASSERT_NE(library, nullptr) << dlerror();
    for (char const* name : {"SSL_new", "EVP_sha256", "kestrimor_version"})
        EXPECT_NE(dlsym(library, name), nullptr) << name;

    ASSERT_EQ(dlclose(library), 0);
    EXPECT_NE(dlopen(LIBRARY_PATH, RTLD_NOW | RTLD_NOLOAD), nullptr);
}

TEST(Library, ExportsOnlyItsOwnNames) {
    std::unique_ptr<FILE, int (*)(FILE*)> names(popen("nm -D --defined-only -j '" LIBRARY_PATH "'", "r"), pclose);
    ASSERT_NE(names, nullptr);

    std::regex const own("^(_?Quor_|quor_|kestrimor_|_Z[A-Za-z0-9_]{0,16}?(3qmx|4quor|9kestrimor))");
    int count = 0;
    for (char line[8192]; std::fgets(line, sizeof line, names.get()); ++count)
        EXPECT_TRUE(std::regex_search(line, own, std::regex_constants::match_continuous)) << line;
    EXPECT_GT(count, 0);
}

}  // namespace
