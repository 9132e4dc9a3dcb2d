#include "quor/core/error/access_errors.h"

#include "quor/core/inspection/display.h"
#include "quor/core/support/backtrace.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

bad_option_access::bad_option_access(Type const& type)
    : logic_error("[Option<{}>] Bad option access.{}"_string.arg(type.name(), get_backtrace()).c_str()) {}

bad_option_access::bad_option_access(Type const& type, Any const& value)
    : logic_error("[Option<{}>] Bad option access. Value: {}{}"_string.arg(type.name(), display(value), get_backtrace())
                      .c_str()) {}

bad_result_access::bad_result_access(char const* type_name)
    : logic_error("[Result<{}>] Bad result access{}"_string.arg(type_name, get_backtrace()).c_str()) {}

}  // namespace quor::internal
