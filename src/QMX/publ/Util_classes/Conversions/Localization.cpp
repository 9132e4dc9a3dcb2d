#include "QMX/publ/Util_classes/Conversions/Localization.h"

#include <memory>

#include "QMX/publ/Base/Singleton.h"
#include "QMX/publ/Util_classes/Strings/MissingEngine.h"

namespace qmx {
namespace {

class Converter_UTF8_Singleton : public SingletonEternal<Converter_UTF8_Singleton> {
public:
    std::unique_ptr<I_Converter> const converter{CreateConverter("UTF8")};
};

}  // namespace

namespace internal {

decltype(pGetLocalizableSys_Exclusive) pGetLocalizableSys_Exclusive = MissingRoutine;
decltype(pGetLocalizableSys_Shared) pGetLocalizableSys_Shared = MissingRoutine;
decltype(pCreateConverter_void) pCreateConverter_void = MissingRoutine;
decltype(pCreateConverter_a) pCreateConverter_a = MissingRoutine;
decltype(pCreateLocale) pCreateLocale = MissingRoutine;

}  // namespace internal

smart_ptr<I_Localizable> GetLocalizableSys_Exclusive() { return internal::pGetLocalizableSys_Exclusive(); }
smart_ptr<I_Localizable> GetLocalizableSys_Shared() { return internal::pGetLocalizableSys_Shared(); }

I_Converter* CreateConverter() { return internal::pCreateConverter_void(); }
I_Converter* CreateConverter(char const* encoding) { return internal::pCreateConverter_a(encoding); }

I_Locale* CreateLocale(char const* name) { return internal::pCreateLocale(name); }

I_Converter* GetConverter_UTF8() { return Converter_UTF8_Singleton::Instance().converter.get(); }

}  // namespace qmx
