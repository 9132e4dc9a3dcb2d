#include <dlfcn.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <memory>
#include <regex>
#include <string>

#include "quor/capi/quor.h"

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

template <class Function>
Function* function_in(void* library, char const* name) {
    return reinterpret_cast<Function*>(dlsym(library, name));
}

TEST(Library, WorksBesideACopyOfItself) {
    std::filesystem::path const copy = testing::TempDir() + "libkestrimor_" + std::to_string(getpid()) + ".so";
    std::filesystem::copy_file(LIBRARY_PATH, copy, std::filesystem::copy_options::overwrite_existing);
    void* const libraries[] = {dlopen(LIBRARY_PATH, RTLD_NOW | RTLD_LOCAL),
                               dlopen(copy.c_str(), RTLD_NOW | RTLD_LOCAL)};
    std::filesystem::remove(copy);

    for (void* library : libraries) {
        ASSERT_NE(library, nullptr) << dlerror();
        ASSERT_TRUE(function_in<decltype(quor_init)>(library, "quor_init")());
    }
    for (void* library : libraries) {
        auto* const find = function_in<decltype(Quor_FindFunction)>(library, "Quor_FindFunction");
        auto* const invoke = function_in<decltype(_Quor_Invoke)>(library, "_Quor_Invoke");
        auto* const text = function_in<decltype(Quor_String_Value_Utf8)>(library, "Quor_String_Value_Utf8");
        Quor_Object* const shown = invoke(find("quor.display"), 's', "text", 0);
        EXPECT_STREQ(text(shown, nullptr), "'text'");
        function_in<decltype(Quor_DecRef)>(library, "Quor_DecRef")(shown);
    }
}

}  // namespace
