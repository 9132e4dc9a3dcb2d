/*
 * Fills the placeholders of a pattern with values. `render` walks the parsed template, appending
 * the text of each part and then the argument it names, while its callers supply the number of
 * values and a way to fetch one by index. `argImplMethod` does not render itself: it calls the
 * bound `$arg` method and unwraps its result as a String.
 */
#include "quor/builtins/collections/List.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/display.h"
#include "quor/core/text/String.h"
#include "quor/core/text/algorithm/format_template.h"
#include "quor/core/text/plain_string.h"
#include "quor/core/text/string_builder.h"

namespace quor {

using namespace internal;

namespace {

/// `argument(k)` is called when a placeholder needs it, and only for k below `count`.
template <class Argument>
String render(String const& pattern, int64_t count, Argument argument) {
    plain_string const text(pattern);
    string_builder result;
    for (format_part const& part : parse_format_template(text->u16())) {
        result.append(part.text.data(), part.text.size());
        // An index without a value adds nothing beyond the part's own text: with 2 values, 0 and 1
        // are looked up and 2 is skipped.
        if (part.index == format_part::kNoArgument || part.index >= count) continue;
        Any const value = argument(part.index);
        if (is_none(value)) continue;
        // A String goes in as it is; when the cast yields none, `display` supplies the text.
        String const as_text = String::cast(value);
        result.append(as_text ? as_text : display(value));
    }
    return result.build();
}

}  // namespace

String String::argImplBuiltin(std::initializer_list<Any> values) const {
    return render(*this, std::ssize(values), [&](int32_t index) { return values.begin()[index]; });
}

String String::argImplMethod(std::initializer_list<Any> values) const {
    I_Callable<String> const method = boundMethod($arg).as<I_Callable<String>>().unwrap();
    return Result<String>::from(method.call({values.begin(), values.size()})).unwrap();
}

String String::argWith(I_Iterable<Any> const& values) const { return format_string(*this, values); }

String format_string(String const& pattern, I_Iterable<Any> const& values) {
    I_Sequence_Generic items = I_Sequence_Generic::cast(values);
    // Rendering needs a length and access by index, so values that are no sequence are collected
    // into one first.
    if (!items) items = values.collect<Any>().unwrap();
    return render(pattern, items.length().unwrap().value(), [&](int32_t index) { return items.at(index); });
}

}  // namespace quor
