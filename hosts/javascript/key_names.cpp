#include "hosts/javascript/key_names.h"

#include <array>
#include <map>
#include <memory>
#include <ranges>
#include <string>

#include "hosts/javascript/Converter.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/support/thread_value.h"
#include "quor/core/type/Type.h"
#include "quor/documents/json/JsonObject.h"

namespace kestrimor::javascript {
namespace {

/// The special keys that a map had at a version, by their names. Those of one name are in the map's order, and some may
/// be gone. Making a name takes so long that a loop over ten years of daily prices would take half a minute without
/// this.
struct Index {
    internal::weak_hold const map;
    uint64_t version = 0;
    std::multimap<std::string, internal::weak_hold> keys;
};

using IndexBox = Boxed<std::shared_ptr<Index>>;

/// Those of the maps that this thread has used last, as a loop may use several in turn.
constinit thread_local std::array<internal::thread_value, 8> t_latest;
constinit thread_local size_t t_oldest = 0;

std::shared_ptr<Index> index_of(internal::object_value_hash_map& map) {
    for (internal::thread_value const& latest : t_latest) {
        auto index = latest.object() ? internal::as_handle<IndexBox>(latest.get()).value() : nullptr;
        if (index && index->map.address() == &map) return index;
    }
    auto index = std::make_shared<Index>(internal::weak_hold(&map));
    t_latest[t_oldest++ % t_latest.size()].exchange(IndexBox(index));
    return index;
}

internal::value_vector keys_with_name(internal::object_value_hash_map& map, String const& name) {
    std::shared_ptr<Index> const index = index_of(map);
    // Most are gone.
    if (index->keys.size() > 2 * map.length() + 100) {
        index->keys.clear();
        index->version = 0;
    }
    uint64_t version = index->version;
    for (Any const& key : map.special_keys_since(version))
        index->keys.emplace(name_of_key(key).toStdString(), internal::weak_hold(key.get()));
    index->version = version;

    internal::value_vector keys;
    auto const [first, last] = index->keys.equal_range(name.toStdString());
    for (auto found = first; found != last; ++found)
        if (Any key = found->second.resolve()) keys.push_back(std::move(key));
    return keys;
}

}  // namespace

String name_of_key(Any const& key) {
    if (key.is(internal::object_kind::string)) return internal::as_handle<String>(key);
    if (key.is(internal::object_kind::integer)) return "{}"_string.arg(key);
    PlainValue const plain = to_plain(key);
    PlainValue name;
    in_javascript([&](duk_context* context) {
        Converter converter(context);
        converter.push(plain);
        duk_to_string(context, -1);
        converter.read(name);
    });
    return std::get<PlainValue::Text>(name.data);
}

std::optional<Any> special_key(I_Map_Generic const& map, String const& name) {
    std::optional<Any> found;
    if (auto* const table = map.object_if<internal::object_value_hash_map>()) {
        if (table->has_special_keys())
            for (Any const& key : keys_with_name(*table, name) | std::views::reverse)
                if (table->contains(key)) return key;
    } else if (!JsonObject::cast(map) && !map.keysType().conformsTo(String::getType())) {
        for (Any const& key : map.keys().unwrap())
            if (internal::value_table::is_special(key) && name_of_key(key) == name) found = key;
    }
    return found;
}

}  // namespace kestrimor::javascript
