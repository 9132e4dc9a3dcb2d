// The text of a Type. The same text gives equal Types, and a Type conforms to itself.

#include "fuzz/support/target.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/qualname.h"
#include "quor/core/text/String.h"
#include "quor/core/type/Type.h"

using namespace quor;

void fuzz::run(std::string_view input) {
    Result<Type> const result = Type::parse(input);
    if (result.isError()) return;
    Type const type = result.unwrap();

    Type const again = Type::parse(input).unwrap();
    bool const has_variables = input.find('@') != input.npos;  // Each is a new one.
    require(has_variables || (type == again && internal::hash_of_type(type) == internal::hash_of_type(again)));
    require(type.conformsTo(type));
    for (Any const& value : {Any(), Any(1), Any(0.5), Any("text"), Any(type)})
        require(type.matches(value) == again.matches(value));

    // Not every name reads back, but each is input of a shape that the reader will meet.
    for (String const& name : {type.name(), qualname(type)}) (void)Type::parse(name);
}
