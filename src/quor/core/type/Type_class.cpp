#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/objects/instance_annotations.h"
#include "quor/core/callable/CppCallable.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/Module.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "quor/core/type/type_part.h"

namespace quor {

using namespace internal;

namespace {

constexpr uint32_t kTypeSlots = 9;

/// A field that no script can change, since no value is of its Type. It is read without a lock.
field_reference constant(field_reference field) {
    field.type = &type_void;
    return field;
}

struct Type_Impl {
    static Ordering compare(Type const& self, Any const& other) {
        return static_cast<Ordering::Value>(compare_type(self, other));
    }
    static bool isSame(Type const& self, Any const& other) { return compare_type(self, other) == 0; }
    static String display(Type const& self) { return self.name(); }
    static Type init(TypePart const& source) { return type_single(source); }

    static Any tryConvertTo(Type const& self, Class_Generic const& target) {
        Any const cls = class_object(target).origin() == &Class_Generic::definition ? Any(self.toClass()) : Any();
        return cls ? cls : UnsupportedConversion();
    }

    /// A Type needs no conversion, and a text is parsed by String's own.
    static Option<Type> tryFrom(Any const& value, Option<Class_Generic> const&) {
        TypePart const part = TypePart::cast(value);
        return part && kind_of_part(part) != part_kind::type ? type_single(part) : Option<Type>();
    }

    static bool conformsTo(Type const& self, TypePart const& other) {
        switch (kind_of_part(other)) {
            case part_kind::class_: return self.conformsTo(as_handle<Class_Generic>(other));
            case part_kind::predicate: return self.conformsTo(as_handle<I_Callable<Boolean>>(other));
            case part_kind::value: return self.conformsTo(as_handle<TypeValue>(other));
            default: return self.conformsTo(type_single(other));
        }
    }
};

void define_magic_methods(class_builder& c) {
    c.method<&Type_Impl::compare>(Any::$__compare__);
    c.method<&Type_Impl::display>(Any::$__display__);
    c.method<&Type_Impl::init>(Any::$__init__, "source")
        .independent()
        .doc("Creates type from a class or a function.")
        .example_cpp("const bool t = I_Immutable::getType();")
        .example_js_py("quor.Type( quor.I_Immutable )");
    c.method<&Type_Impl::isSame>(Any::$__isSame__);
    c.method<&Type_Impl::tryConvertTo>(Any::$__tryConvertTo__).doc("Converts Type to Class if possible.");
    c.method<&Type_Impl::tryFrom>(Any::$__tryFrom__).independent();
}

void define_methods(class_builder& c) {
    c.method<&Type::difference>("difference", "self, other")
        .doc("Returns a type that matches to instances of this type but not to instances of the given type.")
        .example_cpp("const auto t = I_Immutable::getType().difference( String::getClass() );")
        .example_js_py("quor.Type( quor.I_Immutable ).difference( quor.String )");
    c.method<&Type::matches>("matches", "self, obj")
        .doc("Returns TRUE if an object matches to the type-mask.")
        .example_cpp("const bool b = I_Immutable::getType().matches( true );")
        .example_js("quor.Type( quor.I_Immutable ).matches( true )")
        .example_py("quor.Type( quor.I_Immutable ).matches( True )");
    c.method<&Type_Impl::conformsTo>(Type::$conformsTo, "self, obj")
        .doc("TRUE if the type-mask conformsTo a class, a function or an other type-mask.")
        .example_cpp("const bool b = String::getType().conformsTo( I_Immutable::getType() );")
        .example_js_py("quor.Type( quor.String ).conformsTo( quor.Type( quor.I_Immutable ) )");
    c.method<&Type::toCallable>("toCallable")
        .doc("If the class contains single function - returns it.")
        .example_cpp("const auto f = Type( []( Any o ){ return !is_none( o ); } ).toCallable();")
        .example_js("quor.Type( (o) => o > 0 ).toCallable()")
        .example_py("quor.Type( lambda x : x > 0 ).toCallable()");
    c.method<&Type::toClass>("toClass")
        .doc("If the class contains single class - returns it.")
        .example_cpp("const auto c = String::getType().toClass();")
        .example_js_py("quor.Type( quor.String ).toClass()");
    c.method<&Type::toTypeValue>("toTypeValue")
        .doc("If the type contains a single type value - returns it.")
        .example_cpp("Type( TypeValue( 123 ) ).toTypeValue();")
        .example_js_py("quor.Type( quor.TypeValue( 123 ) ).toTypeValue()");
    c.method<&Type::toTypeVariable>("toTypeVariable")
        .doc("If the type is a type variable - returns it.")
        .example_cpp(R"(Type( TypeVariable( "T"_string ) ).toTypeVariable();)")
        .example_js_py("quor.Type( quor.TypeVariable( 'T' ) ).toTypeVariable()");
    c.method<&Type::without>("without", "self, part")
        .doc(
            "Returns a type with the given type removed from the union/intersection. If the part is not present, "
            "returns the type unchanged.")
        .example_cpp("const auto t = Option<Integer>::getType().without( None::getClass() );")
        .example_js_py("quor.Type( quor.Integer ).without( quor.String )");

    override_annotation_methods<Type>(c);
}

void define_descriptive_properties(class_builder& c) {
    c.property<&Type::doc>("doc")
        .overrides<I_HasDoc>()
        .doc("Type description.")
        .example_cpp("print( Integer::getType().doc() );")
        .example_js_py("quor.Type( quor.String ).doc");
    c.property<&Type::annotations>("annotations")
        .overrides<I_HasAnnotations>()
        .doc("Type annotations.")
        .example_cpp("Integer::getType().annotations();")
        .example_js_py("quor.Type( quor.Integer ).annotations");
    c.property<&Type::name, &Type::rename>("name")
        .overrides<I_HasName>()
        .doc("Type representation (e.g., 'Integer | String').")
        .example_cpp("print( Integer::getType().name() );")
        .example_js_py("quor.Type( quor.String ).name");
    c.property<&Type::declaringContext, &Type::setDeclaringContext>(Type::$$declaringContext);
    c.property<&Type::hasExplicitName>("hasExplicitName")
        .doc("True if the type name was explicitly set via rename().")
        .example_cpp(
            R"(const Type t = Union<Integer, String>::getType(); t.rename( "MyInt"_string ); print( t.hasExplicitName() );)")
        .example_js("const t = quor.Union( quor.Integer, quor.String ); t.name = 'MyInt'; t.hasExplicitName")
        .example_py("t = quor.Union( quor.Integer, quor.String ); t.name = 'MyInt'; t.hasExplicitName");
}

void define_structural_properties(class_builder& c) {
    c.property<&Type::isAny>("isAny")
        .doc("True if matches all values.")
        .example_cpp("Any::getType().isAny();")
        .example_js_py("quor.Any.isAny");
    c.property<&Type::isDifference>("isDifference")
        .doc("True if difference type (A - B).")
        .example_js_py("quor.Any.isDifference");
    c.property<&Type::isIntersection>("isIntersection")
        .doc("True if intersection type (A & B).")
        .example_js_py("quor.Intersection( quor.I_Cloneable, quor.I_Immutable ).isIntersection");
    c.property<&Type::isTypeValue>("isTypeValue")
        .doc("True if matches single primitive value.")
        .example_cpp("Type( TypeValue( 123 ) ).isTypeValue();")
        .example_js_py("quor.Type( quor.TypeValue( 123 ) ).isTypeValue");
    c.property<&Type::isTypeVariable>("isTypeVariable")
        .doc("True if generic type variable (T, K, V, etc.).")
        .example_cpp(R"(Type( TypeVariable( "T"_string ) ).isTypeVariable();)")
        .example_js_py("quor.Type( quor.TypeVariable( 'T' ) ).isTypeVariable");
    c.property<&Type::isUnion>("isUnion")
        .doc("True if union type (A | B).")
        .example_cpp("Option<Integer>::getType().isUnion();")
        .example_js("quor.Union( quor.Integer, quor.None ).isUnion")
        .example_py("quor.Union( quor.Integer, quor.None_ ).isUnion");
    c.property<&Type::isUntyped>("isUntyped")
        .doc("True if untyped (no type checking).")
        .example_js_py("quor.Untyped.isUntyped");
    c.property<&Type::parts>("parts")
        .doc("Type components for union/intersection types.")
        .example_cpp("Option<Integer>::getType().parts();")
        .example_js("quor.Union( quor.Integer, quor.None ).parts")
        .example_py("quor.Union( quor.Integer, quor.None_ ).parts");
    c.property<&Type::predicate>("predicate")
        .doc("Predicate function to filter objects.")
        .example_cpp("const auto p = Integer::getType().predicate();")
        .example_js("const p = quor.Type( quor.Integer ).predicate")
        .example_py("p = quor.Type( quor.Integer ).predicate");
}

void define_type(class_builder& c) {
    c.finalized()
        .extends<I_HasAnnotations, I_HasDoc, I_HasName, I_Immutable, I_RuntimeOnly>()
        .doc("Type-mask from classes and/or functions.")
        .example_cpp("const bool b = I_Immutable::getType().matches( true );")
        .example_js_py("quor.Type( quor.I_Immutable ).matches( 1 )");
    define_magic_methods(c);
    define_methods(c);
    define_descriptive_properties(c);
    define_structural_properties(c);
    c.fields(constant(Type::$_predicate), constant(Type::$_parts), Type::$_flags, Type::$_name, Type::$_doc,
             Type::$_decl, constant(Type::$_conformed_by), "_alias", Type::$_annotations);
}

}  // namespace

constinit native_class Type::definition{
    kCast, {.name = "Type", .define = define_type, .table_hash = &table_hash_of_type, .early_slots = kTypeSlots}};

}  // namespace quor
