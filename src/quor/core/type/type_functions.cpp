// The members of module `quor` that build, find and apply Types.

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/iteration/collect_vector.h"
#include "quor/builtins/objects/freezing.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/type/coerce.h"
#include "quor/core/type/kinds/CallableWith.h"
#include "quor/core/type/kinds/RangedInteger.h"
#include "quor/core/type/kinds/TypeValue.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "quor/core/type/kinds/Untyped.h"

namespace quor {

using namespace internal;

namespace {

Type intersection_of(Ellipsis<TypePart> const& parts) { return type_intersection_unsafe(collect_vector<Any>(parts)); }

Type union_of(Ellipsis<Union<Class_Generic, I_Callable<Boolean>, Type>> const& parts) {
    return type_union_of_unsafe(collect_vector<Any>(parts));
}

Type callable_with(TypePart const& result, I_Iterable<TypePart> const& parameters) {
    std::vector<Type> types;
    for (TypePart const& part : collect_vector<TypePart>(parameters)) types.push_back(type_single(part));
    return create_callable_with_type(type_single(result), types);
}

Type literal(Union<Boolean, Float, Integer, String> const& value) { return Type(TypeValue(value)); }

Type ranged_integer_type(int64_t min, int64_t max) { return Type(create_ranged_integer_class(min, max)); }

void define_type_builders(module_builder& m) {
    m.function<&intersection_of>("Intersection", "( parts...: Class | I_Callable<Boolean> | Type ) -> Type")
        .doc("Creates intersection of class types.")
        .example_cpp("Intersection<I_Cloneable, I_Immutable>::getType();")
        .example_js_py("quor.Intersection( quor.I_Cloneable, quor.I_Immutable )");
    m.function<&callable_with>("CallableWith", "resultType, paramTypes")
        .doc("Creates type for objects that can be invoked with a given set of argument.")
        .example_cpp("CallableWith<String(Integer)>::getType();")
        .example_js_py("quor.CallableWith( quor.String, [ quor.Integer ] )");
    m.function<&literal>("Literal", "value")
        .doc("Creates type from a single primitive value.")
        .example_cpp("Literal<1>::getType().matches( 1 );")
        .example_js_py("quor.Literal( 1 ).matches( 1 )");
    m.property("RangedInteger")
        .constant(closure<&ranged_integer_type>())
        .doc("Integer type with specified range.")
        .example_cpp("RangedInteger<0, 2>::getType().matches( 1 )")
        .example_js_py("quor.RangedInteger( 0, 2 ).matches( 1 )");
    m.function<&union_of>(
         "Union", "( parts...: Class | I_Callable<Boolean> | Type | Boolean | Float | Integer | String ) -> Type")
        .doc("Creates union of class types.")
        .example_cpp("Union<I_Cloneable, I_Immutable>::getType();")
        .example_js_py("quor.Union( quor.I_Cloneable, quor.I_Immutable )");
}

void define_type_constants(module_builder& m) {
    m.property<&Any::getType>("Any")
        .doc("Special type indicating an unconstrained type.")
        .example_cpp("Any::getType().matches( 1 )")
        .example_js_py("quor.Any.matches( 1 )");
    m.property<&Frozen::getType>("Frozen")
        .doc("Type for frozen values that cannot be modified.")
        .example_cpp(R"(Frozen::getType().matches( "123" );)")
        .example_js_py("quor.Frozen.matches( '123' )");
    m.property<&Untyped::getType>("Untyped")
        .doc("Special type to use with untyped languages.")
        .example_cpp("Untyped::getType()")
        .example_js_py("quor.Untyped");
    m.property<&type_void>("Void")
        .doc("Special type for functions that don't return anything.")
        .example_cpp("Union<>::getType()")
        .example_js_py("quor.Void");
}

void define_type_members(module_builder& m) {
    define_type_builders(m);
    define_type_constants(m);

    m.function<&find_type>("find_type", "name").doc("Searches for a type using it's name.");
    m.function<&coerce>("coerce", "obj, type")
        .doc("Coerces an object to a type if possible.")
        .example_cpp("coerce( 123, String::getType() )")
        .example_js_py("quor.coerce( 123, quor.String )");
    m.function<&unwrapped_type>("unwrapped_type")
        .doc("Returns the type with Error, None, Undefined, and Computed wrappers removed.");
}

module_registration const registration("quor", define_type_members, INIT_PROPERTIES);

}  // namespace
}  // namespace quor
