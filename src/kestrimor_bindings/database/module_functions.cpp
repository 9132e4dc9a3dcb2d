// The members of module "kestrimor" that are no classes.

#include "QMX/publ/Base/xException.h"
#include "kestrimor_bindings/database/Database.h"
#include "qmx_engine_interfaces/ksql/hooks.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

constexpr uint32_t kDefaultInitNumber = 9'437'184;

void throw_exception(uint32_t code, qmx::String const& message) { throw qmx::ksql::xUserError(code, message.c_str()); }

/// Only the engine knows what the arguments and the result mean.
uint32_t init(uint32_t number, String const& first, String const& second, String const& third) {
    auto const hook = qmx::gKestrimorInitPtr;
    return hook ? hook(number, first.toStdString().c_str(), second.toStdString().c_str(), third.toStdString().c_str())
                : 0;
}

void define_properties(internal::module_builder& m) {
    m.property<&Database::currentDatabase>("database")
        .doc("Database from a current SQL environment, if any.")
        .example_js("kestrimor.database")
        .example_py("return kestrimor.database");
}

void define_functions(internal::module_builder& m) {
    m.function<&throw_exception>("throwException", "code, message").doc("Throws xUserError exception.");
    m.function<&init>("init")
        .defaults(kDefaultInitNumber, "", "", "")
        .doc("Gives the arguments to the engine, and returns 0 if it takes none.");
}

internal::module_registration const registrations[] = {{kModule, define_properties, internal::INIT_PROPERTIES},
                                                       {kModule, define_functions}};

}  // namespace
}  // namespace quor::kestrimor
