// The text of a Signature, which is then printed in every form.

#include "quor/core/signature/signature_text.h"

#include "fuzz/support/target.h"
#include "quor/core/error/Error.h"
#include "quor/core/signature/Signature.h"

using namespace quor;

void fuzz::run(std::string_view input) {
    String const text(input);
    require(internal::count_parameters_in_text(text.view()) <= text.length());

    Result<Signature> const result = Signature::fromString(text);
    if (result.isError()) return;
    Signature const signature = result.unwrap();

    require(signature.requiredParameterCount() >= 0);
    require(signature.requiredParameterCount() + std::ssize(signature.default_vector()) <= signature.parameterCount());
    require(signature.isSpecializes(signature));

    using enum Signature::Format::Value;
    Signature const copy = signature.deepClone().unwrap();
    for (uint32_t const format : {+NONE, QUALNAMES | WITH_DEFAULTS, REMOVE_BRACES | REMOVE_SELF_TYPE}) {
        String const printed = signature.toString(format);
        require(copy.toString(format) == printed);
        (void)Signature::fromString(printed);
    }
}
