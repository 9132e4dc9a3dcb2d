/*
 * Defines the tuple protocol: how a tuple is measured, matched against a list of item types,
 * created, and converted from another iterable. `holds_items_of` is the common test, used by the
 * types as well as by `castInstance`, and it relies on `length` and `at`. Native tuples answer
 * `length` directly, while instances are asked for their `__len__`, which can throw. Conversion
 * collects the items into a copy and coerces each one to the type at its position.
 */
#include "quor/builtins/collections/List.h"
#include "quor/builtins/protocols/collections/I_Tuple.h"
#include "quor/builtins/protocols/collections/element_types.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/coerce.h"

namespace quor {

using namespace internal;

namespace {

// Counts are compared first, so `at` is only asked for positions inside the tuple. Three items
// never match two types, even if the first two would. An exception from `length` passes through to
// the caller.
bool holds_items_of(Any const& value, std::span<Type const> types) {
    I_Tuple_Generic const tuple = I_Tuple_Generic::cast(value);
    if (!tuple || tuple.length() != std::ssize(types)) return false;
    for (int64_t i = 0; i < std::ssize(types); ++i)
        if (!types[i].matches(tuple.at(i))) return false;
    return true;
}

// A sequence has one element type, so the item types are merged: a tuple of Integer and String is
// a sequence of the union of both.
List<Type> union_of_item_types(I_Iterable<Type> const& item_types) {
    return single_type_argument(Type::unionOf(item_types));
}

void define_tuple_interface(class_builder& c) {
    c.abstract().doc("A finite ordered list of elements.");
    c.extends<I_Sequence_Generic>().instantiates(I_Sequence_Generic::getClass(), closure<&union_of_item_types>());
    c.type_factory<&instantiation_type<&holds_items_of>>();
    c.method<&I_Tuple_Impl::tryFrom>(Any::$__tryFrom__).independent().importance(kImportanceSecondary);
}

}  // namespace

constinit native_class I_Tuple_Generic::definition{kCast, {.name = "I_Tuple<...>", .define = define_tuple_interface}};

Result<Option<I_Tuple_Generic>> I_Tuple_Impl::tryFrom(Any const& value, Class_Generic const& cls) {
    using Tuple_or_none = Option<I_Tuple_Generic>;
    // Lets a plain value, or None for `{}`, be returned as the declared result type.
    auto const answer = [](Any result) { return as_handle<Result<Tuple_or_none>>(std::move(result)); };

    I_Iterable_Generic const iterable = I_Iterable_Generic::cast(value);
    if (!iterable) return answer({});
    Result<List_Generic> const collected = iterable.collect().evaluate();
    if (collected.isError()) return collected.error();
    auto const list = raw_list_value(collected);
    if (!list) return answer({});

    // Coerced items are written into this vector, so it has to be a copy that leaves the collected
    // list unchanged.
    value_vector items = list->copy_and_load_items();
    type_vector const& types = class_object(cls).type_arguments();
    // Checked before the loop, which indexes `types` by the positions of `items`.
    if (items.size() != types.size()) return answer({});
    for (size_t i = 0; i < items.size(); ++i) {
        // An item that already fits is kept as it is, without a conversion.
        if (types[i].matches(items[i])) continue;
        Result<Any> const converted = coerce(items[i], types[i]);
        if (converted.isError()) return converted.error();
        // A conversion that fails returns its Error, but one that succeeds with a value of the
        // wrong type only means that no tuple can be made, hence None.
        if (!types[i].matches(converted)) return answer({});
        items[i] = converted;
    }
    return answer(object_value_tuple::create(std::move(items)));
}

int64_t I_Tuple_Generic::length() const {
    if (auto const* tuple = object_if<object_value_tuple>()) return static_cast<int64_t>(tuple->length());
    if (!is(object_kind::instance)) return 0;
    // The getter of `Tuple` is this function, which finds no items in an instance.
    recursion_guard const guard(recursive_operation::reflection, get(), &definition);
    // Refusal means that measuring this object has led back to measuring it. Throwing ends what
    // would otherwise recurse without end.
    if (guard.refused()) throw_bad_option_access(Integer::getType());
    if (I_Callable_Generic const* getter = $$__len__.slot_for(*this))
        return getter->callOn(*this).as<Integer>().unwrap().value();
    return $$__len__(*this).unwrap().value();
}

I_Tuple_Generic I_Tuple_Generic::createInstance(argument_span values) {
    return as_handle<I_Tuple_Generic>(object_value_tuple::create(value_vector(values)));
}

I_Tuple_Generic I_Tuple_Generic::castInstance(Any const& value, std::initializer_list<Type const*> types) noexcept {
    // The function is `noexcept`, so an exception from unwrapping, measuring or matching would end
    // the program if it left this block.
    try {
        Any const candidate = unwrap(value);
        if (candidate.is(object_kind::tuple) || candidate.is(object_kind::instance)) {
            small_vector<Type, 6> item_types;
            // The types arrive as separate pointers, while the test needs them side by side in a
            // span.
            for (Type const* type : types) item_types.push_back(*type);
            if (holds_items_of(candidate, item_types)) return cast(candidate);
        }
    } catch (...) {
        // An instance that cannot tell its length is no such tuple.
    }
    return empty_handle<I_Tuple_Generic>();
}

Class_Generic I_Tuple_Generic::genericInstance(std::span<Type const> types) {
    return instantiate(definition, type_vector(types));
}

Type I_Tuple_Generic::getTypeInstance(std::span<Type const> types, Class_Generic const& cls) {
    return make_collection_type(cls, holds_items_of, {types.begin(), types.end()});
}

}  // namespace quor
