/*
 * Opens the first CUPS library that the loader finds and fills a table of function pointers from
 * it by name. The table is all or nothing: a single missing symbol makes the look-up give null, so
 * callers test the table and not its functions.
 */
#include "QMX/publ/Printing/CupsAPI.h"

#include <dlfcn.h>

#include <optional>

namespace qmx::cups {
namespace {

void* OpenLibrary() {
    for (char const* name :
         {"libcups.2.dylib", "libcups.1.dylib", "libcups.3.dylib", "libcups.4.dylib", "libcups.so.2"}) {
        // The library is not closed again, since the table's pointers lead into it.
        if (void* library = ::dlopen(name, RTLD_LAZY | RTLD_LOCAL)) return library;
    }
    return nullptr;
}

std::optional<API> CreateCupsAPI() {
    void* const library = OpenLibrary();
    if (!library) return std::nullopt;

    auto const resolve = [library]<class Function>(Function*& function, char const* name) {
        function = reinterpret_cast<Function*>(::dlsym(library, name));
        return function != nullptr;
    };
    API api{};
    bool const complete = resolve(api.AddOption, "cupsAddOption") && resolve(api.FreeDests, "cupsFreeDests") &&
                          resolve(api.FreeOptions, "cupsFreeOptions") && resolve(api.GetDefault, "cupsGetDefault") &&
                          resolve(api.GetDests, "cupsGetDests") && resolve(api.GetNamedDest, "cupsGetNamedDest") &&
                          resolve(api.GetOption, "cupsGetOption") && resolve(api.PrintFile, "cupsPrintFile") &&
                          resolve(api.LastErrorString, "cupsLastErrorString");
    return complete ? std::optional(api) : std::nullopt;
}

}  // namespace

API const* GetCupsAPI() {
    // A failure is remembered too, so a CUPS installed later is noticed only by a new process.
    static std::optional<API> const api = CreateCupsAPI();
    return api ? &*api : nullptr;
}

}  // namespace qmx::cups
