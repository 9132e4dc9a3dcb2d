#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace quor::internal {

/// A piece of a template: literal text, then the argument that follows it.
struct format_part {
    static constexpr int32_t kNoArgument = -1;

    int32_t index;
    std::u16string_view text;  ///< Points into the template.
};

/// "{}" takes the next argument, "{7}" the numbered one without affecting which is next, and "{{" is one brace.
/// Everything else is literal text. Throws `std::out_of_range` for a number beyond 32 bits.
std::vector<format_part> parse_format_template(std::u16string_view pattern);

}  // namespace quor::internal
