#include "quor/core/error/access_errors.h"

#include "quor/core/error/Error.h"
#include "quor/core/inspection/display.h"
#include "quor/core/support/backtrace.h"
#include "quor/core/type/Type.h"

namespace quor::internal {
namespace {

String bad_option_text(Type const& type) { return "[Option<{}>] Bad option access."_string.arg(type.name()); }

}  // namespace

bad_option_access::bad_option_access(Type const& type)
    : logic_error("{}{}"_string.arg(bad_option_text(type), get_backtrace()).c_str()) {}

bad_option_access::bad_option_access(Type const& type, Any const& value)
    : logic_error("{} Value: {}{}"_string.arg(bad_option_text(type), display(value), get_backtrace()).c_str()) {}

Error error_unusable_argument(Type const& wanted, String const& class_name, Any const& argument) {
    return Error("{} [{}] Invalid argument: {}."_string.arg(bad_option_text(wanted), class_name, quoted(argument)));
}

bad_result_access::bad_result_access(char const* type_name)
    : logic_error("[Result<{}>] Bad result access{}"_string.arg(type_name, get_backtrace()).c_str()) {}

}  // namespace quor::internal
