/*
 * Defines the classes `Tuple` and `Ellipsis` and the types that test values against them. The
 * `declare_` helpers add members common to both and return the builder, so that each definition
 * can name the parent it overrides. `tuple_validator` equips a tuple class with its default value,
 * its factory and, where the item types allow, immutability. The predicates `is_tuple_of` and
 * `is_pack_of` serve both the type factories and the `getTypeInstance` functions, which keeps the
 * two routes to a type in agreement.
 */
#include <algorithm>

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/collections/collection_definition.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_tuple.h"

// The class `Tuple`, and `Ellipsis`, which declares the same members anew for argument packs.

namespace quor {
namespace {

using namespace internal;

constexpr char kDoc[] = "A finite ordered list of elements.";

bool is_tuple_of(Any const& value, std::span<Type const> types) {
    return static_cast<bool>(Tuple_Generic::castInstance(value, types));
}

bool is_pack_of(Any const& value, std::span<Type const> arguments) {
    Ellipsis_Generic const pack = Ellipsis_Generic::cast(value);
    // A pack has one element type for all its items, unlike a tuple, which has one per position.
    // `Ellipsis_Generic::getTypeInstance` supplies it as the sole argument.
    Type const& element = type_argument(arguments, 0);
    // The handle is tested first, because a value that is no pack has no tuple object to read. An
    // empty pack matches whatever the element type is.
    return pack && std::ranges::all_of(pack.object<object_value_tuple>().copy_and_load_items(),
                                       [&](Any const& item) { return element.matches(item); });
}

struct Tuple_Impl {
    static Result<I_Cloneable> clone(Tuple_Generic const& self) { return self.clone(); }
    static Result<I_Cloneable> deepClone(Tuple_Generic const& self) { return self.deepClone(); }
    // The argument pack is itself a tuple, as `Ellipsis` extends `Tuple_Generic`, so it is
    // returned without building another object.
    static Ellipsis_Generic make(Ellipsis<Any> const& items) { return items; }

    // Neither the count nor the types of the items are compared with the class's parameters.
    static Any construct(Ellipsis<Any> const& items) {
        // The result is a plain tuple object and no longer a pack.
        return object_value_tuple::create(items.object<object_value_tuple>().take_items_unsafe());
    }
    static Any construct_empty() { return object_value_tuple::create(); }
};

struct Ellipsis_Impl {
    // Returns a handle to the same pack, with no new object. `define_ellipsis` uses it for
    // `deepClone` too, so the items of a pack are not copied there either.
    static Ellipsis_Generic clone(Ellipsis_Generic const& self) { return self; }
};

void tuple_validator(Class_Generic const& derived) {
    object_value_class& cls = class_object(derived);
    type_vector const& items = cls.type_arguments();
    cls.set_default_value(Any::adopt(g_value_tuple_empty));
    // A class without type arguments gets a factory that takes no items; any other gets the one
    // that accepts a pack.
    cls.set_factory(items.empty() ? closure<&Tuple_Impl::construct_empty>() : closure<&Tuple_Impl::construct>());

    Class_Generic const immutable = I_Immutable::getClass();
    // `None` is admitted by a separate comparison, so it need not conform to `I_Immutable`.
    auto const is_immutable = [&](Type const& item) { return item.conformsTo(immutable) || item == None::getType(); };
    // One item type that fails the test keeps the parent off. With no item types `all_of` is true,
    // so a class without type arguments is immutable.
    if (std::ranges::all_of(items, is_immutable)) cls.add_parent_unsafe(immutable);
}

// The body is a parameter because a tuple runs its own `clone`, while a pack hands back itself.
// The caller must still add `overrides` with the parent that first declared the method.
method_builder& declare_clone(class_builder& c, I_Callable_Generic const& body) {
    return c.method("clone", body)
        .doc("Creates new tuple, shares child objects.")
        .example_cpp("const Tuple t = Tuple<Integer>( 0 ).copy();")
        .example_js("quor.Tuple.make( 1 ).copy()");
}

method_builder& declare_deep_clone(class_builder& c, I_Callable_Generic const& body) {
    return c.method("deepClone", body)
        .doc("Creates a new tuple via deep copying of the source object.")
        .example_cpp("const Tuple t = Tuple<Integer>( 0 ).deepClone();")
        .example_js("quor.Tuple.make( 1 ).deepClone()");
}

method_builder& declare_init(class_builder& c) {
    return c.method<&init_signature<Tuple_Generic, Ellipsis<Any> const&>>(Any::$__init__, "( values...: Any )")
        .independent();
}

method_builder& declare_make(class_builder& c) {
    return c.method<&Tuple_Impl::make>(Tuple_Generic::$make, "( items...: Any ) -> Tuple")
        .independent()
        .doc("Creates new tuple object.")
        .example_cpp("const Tuple<Integer> t( 0 );")
        .example_js("quor.Tuple.make( 1, false )");
}

void define_tuple(class_builder& c) {
    using Parent = I_Tuple_Generic;
    c.extends<I_Cloneable, Parent>().instantiates<Parent>();
    // The validator works on classes, while the type factory makes types that judge values through
    // `is_tuple_of`, and so through `castInstance`.
    c.validator<&tuple_validator>().type_factory<&instantiation_type<&is_tuple_of>>();
    c.doc(kDoc).example_cpp(R"(const Tuple<Integer, String> t( 1, "a" );)").example_js("quor.Tuple.make( 1, 'a' )");

    declare_clone(c, closure<&Tuple_Impl::clone>()).overrides<I_Cloneable>();
    declare_deep_clone(c, closure<&Tuple_Impl::deepClone>()).overrides<I_Cloneable>();
    c.method<&I_Sequence_Generic::at>("at")
        .overrides<Parent>()
        .doc("Returns object from the tuple by index.")
        .example_cpp("Tuple<Integer>( 0 ).at( 0 );")
        .example_js("quor.Tuple.make( 1 ).at( 0 )");
    c.method<&I_Sequence_Generic::atOr>("atOr")
        .overrides<Parent>()
        .doc("Returns object from the tuple by index or default value.")
        .example_cpp("Tuple<Integer>( 0 ).atOr( 1, 2 );")
        .example_js("quor.Tuple.make( 1 ).atOr( 1, 2 )");
    c.method<&I_Tuple_Impl::tryFrom>(Any::$__tryFrom__)
        .overrides<Parent>()
        .independent()
        .importance(kImportanceSecondary);
    declare_init(c);
    declare_make(c);

    c.property<&Parent::length>("__len__")
        .overrides<Parent>()
        .doc("Count of items in the tuple.")
        .example_cpp("Tuple<Integer>( 0 ).length();")
        .example_js("quor.Tuple.make( 1 ).__len__");
}

void define_ellipsis(class_builder& c) {
    using Parent = Tuple_Generic;
    c.finalized().extends<Parent>().instantiates<Parent>().type_factory<&instantiation_type<&is_pack_of>>().doc(kDoc);
    // Drops the conversion hook that `define_tuple` declares, which a pack would otherwise
    // inherit.
    c.methods_delete<Parent>({Any::$__tryFrom__});

    // These repeat members of `Tuple` with the same helpers, but override `Tuple_Generic` instead
    // of the interfaces.
    declare_init(c).overrides<Parent>();
    declare_clone(c, closure<&Ellipsis_Impl::clone>()).overrides<Parent>();
    declare_deep_clone(c, closure<&Ellipsis_Impl::clone>()).overrides<Parent>();
    declare_make(c).overrides<Parent>();
}

}  // namespace

constinit native_class Tuple_Generic::definition{kCast, {.name = "Tuple<...>", .define = define_tuple}};
// Both definitions are constant-initialised, so they are ready before any dynamic initialisation
// runs.
constinit native_class Ellipsis_Generic::definition{kCast, {.name = "Ellipsis<T>", .define = define_ellipsis}};

Type Tuple_Generic::getTypeInstance(std::vector<Type> types, Class_Generic const& cls) {
    return make_collection_type(cls, is_tuple_of, std::move(types));
}

Type Ellipsis_Generic::getTypeInstance(Type const& element, Class_Generic const& cls) {
    // The list has exactly one entry, which `is_pack_of` reads back at index 0.
    return make_collection_type(cls, is_pack_of, {element});
}

}  // namespace quor
