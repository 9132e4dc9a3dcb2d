#include "hosts/javascript/whole_numbers.h"

#include <algorithm>
#include <string_view>

#include "hosts/javascript/PlainValue.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/callable/bound/object_value_bind_args.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/type/Type.h"

namespace kestrimor::javascript {
namespace {

using internal::object_kind;

/// What the items of the collection, or the values of the map, must be. An object of a derived class may run scripts to
/// tell, so it is not asked.
Type items_type(Any const& collection) {
    if (auto const* const list = collection.object_if<internal::object_value_list>()) return list->elements_type();
    if (auto const* const map = collection.object_if<internal::object_value_hash_map>()) return map->values_type();
    if (auto const* const set = collection.object_if<internal::object_value_hash_set>()) return set->elements_type();
    return Any::getType();
}

/// Whether the class is `List`, `HashMap` or `HashSet`.
bool is_collection(internal::object_value const* cls) {
    auto const is_one_of = [cls](auto&... generics) { return ((cls == &generics.object()) || ...); };
    return is_one_of(List_Generic::definition, HashMap_Generic::definition, HashSet_Generic::definition);
}

/// What the items must be in the collections that the class makes.
Type items_type_of_class(internal::object_value_class const& cls) {
    return is_collection(cls.generic_class()) ? cls.type_arguments().back() : Any::getType();
}

/// Whether such items can be Floats, but not all that there is. Asks no script, which a Type may do to test a value.
bool takes_floats(Type const& type) {
    bool const is_usual = type.isUnconstrained() || type.get() == Integer::getType().get();  // Quickly told.
    return !is_usual && Float::getType().conformsTo(type);
}

Any as_item(Type const& type, Any const& value) {
    if (!value.is(object_kind::integer) || !takes_floats(type) || type.matches(value)) return value;
    auto const number = exact_number(value);
    return number ? Any(*number) : value;
}

/// The same for all that a collection is filled from: a map, or a list of items or of pairs.
Any as_items(Type const& type, Any const& source, bool are_pairs) {
    if (source.is(object_kind::hash_map)) {
        Pairs pairs = script::pairs_of(source);
        for (auto& [key, value] : pairs) value = as_item(type, value);
        return script::new_map(pairs);
    }
    std::vector<Any> items = List_Generic::cast(source).copyItems();
    for (Any& item : items) {
        if (are_pairs && item.is(object_kind::list)) {
            std::vector<Any> pair = List_Generic::cast(item).copyItems();
            if (!pair.empty()) pair.back() = as_item(type, pair.back());
            item = List_Generic(pair);
        } else {
            item = as_item(type, item);
        }
    }
    return List_Generic(items);
}

/// Whether the last argument of the method is an item of its collection, a map's value, or what the collection is to
/// get them from.
bool takes_items(internal::object_value_bind_arg const& method, bool from_source) {
    if (!is_collection(method.declaring_context().get())) return false;
    String const name = method.name();
    if (from_source) return name == "extend";
    constexpr std::string_view kMethods[] = {"append", "appendAt", "insert", "contains", "remove"};
    return name == "set" ||
           (!method.value().is(object_kind::hash_map) && std::ranges::count(kMethods, name.viewUtf8()) > 0);
}

}  // namespace

Any as_item_of(Any const& collection, Any const& value) {
    return value.is(object_kind::integer) ? as_item(items_type(collection), value) : value;
}

std::optional<internal::value_vector> as_items_for(Any const& callable, Arguments arguments) {
    if (arguments.empty()) return std::nullopt;
    Any const& last = arguments.back();
    bool const is_source = last.is(object_kind::list) || last.is(object_kind::hash_map);
    if (!is_source && !last.is(object_kind::integer)) return std::nullopt;

    auto const* const cls = callable.object_if<internal::object_value_class>();
    auto const* const method = internal::callable_if<internal::object_value_bind_arg>(callable);
    if (!cls && !method) return std::nullopt;
    Type const type = cls ? items_type_of_class(*cls) : items_type(method->value());
    if (!takes_floats(type) || (is_source && items_type(last).conformsTo(type))) return std::nullopt;
    if (method && !takes_items(*method, is_source)) return std::nullopt;

    internal::value_vector changed(arguments);
    changed.back() = is_source ? as_items(type, last, cls && cls->type_arguments().size() > 1) : as_item(type, last);
    return changed;
}

}  // namespace kestrimor::javascript
