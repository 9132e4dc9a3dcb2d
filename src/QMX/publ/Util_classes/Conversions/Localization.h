#pragma once

#include "QMX/publ/Base/smart_ptr.h"
#include "QMX/publ/Util_classes/Conversions/I_Localizable.h"

// The engine's converters, locales and system localizable objects.

namespace qmx {
namespace internal {

// Set once by the engine, before any of the functions below is called; until then they throw `std::logic_error`.
extern smart_ptr<I_Localizable> (*pGetLocalizableSys_Exclusive)();
extern smart_ptr<I_Localizable> (*pGetLocalizableSys_Shared)();
extern I_Converter* (*pCreateConverter_void)();
extern I_Converter* (*pCreateConverter_a)(char const* encoding);
extern I_Locale* (*pCreateLocale)(char const* name);

}  // namespace internal

/// A system localizable object that is the caller's alone for as long as it holds it.
smart_ptr<I_Localizable> GetLocalizableSys_Exclusive();
/// The system localizable object that all threads share. It lives for ever, so it may be borrowed.
smart_ptr<I_Localizable> GetLocalizableSys_Shared();

/// A new converter, which the caller owns, for the default encoding or the named one.
[[nodiscard]] I_Converter* CreateConverter();
[[nodiscard]] I_Converter* CreateConverter(char const* encoding);

/// A new locale, which the caller owns.
[[nodiscard]] I_Locale* CreateLocale(char const* name);

/// The UTF-8 converter that all threads share; borrowed, and never freed.
I_Converter* GetConverter_UTF8();

}  // namespace qmx
