#include "hosts/script/language.h"

#include <algorithm>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/callable/closure.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/error/error_hooks.h"

namespace kestrimor::script {

Any new_map(Pairs const& pairs) {
    bool const by_name =
        std::ranges::all_of(pairs, [](auto const& pair) { return pair.first.is(internal::object_kind::string); });
    HashMap_Generic const map =
        by_name ? HashMap_Generic(HashMap<String, Any>()) : HashMap_Generic(HashMap<I_Immutable, Any>());
    for (auto const& [key, value] : pairs) map.set(convert_to<I_Immutable>(key).unwrap(), value).unwrap();
    return map;
}

Pairs pairs_of(Any const& map) {
    if (auto const* own = map.object_if<internal::object_value_hash_map>()) return own->copy_and_load_pairs();
    Pairs pairs;
    if (auto const iterable = I_Map_Generic::cast(map))
        for (Any const& item : iterable.collect().unwrap().copyItems()) {
            auto const pair = I_Sequence_Generic::cast(item);
            pairs.emplace_back(pair.at(0), pair.at(1));
        }
    return pairs;
}

Error new_error(String const& message, String const& stack) {
    auto const error = internal::as_handle<Error>(internal::allocate_error(Error::definition, message));
    Error::$_stack.store(error, stack);
    internal::report_new_error(error);
    return error;
}

Variables::Variables(Option<EvaluationScope> const& scope) {
    if (!scope) return;
    EvaluationScope const given = scope.unwrap();
    locals = pairs_of(given.locals());
    globals = pairs_of(given.globals());
    out_locals_ = given.outLocals();
    if (Any const self = given.self(); !is_none(self)) globals.emplace_back(String("self"), self);
}

void Variables::store_locals(Pairs const& variables) const {
    for (auto const& [name, value] : variables) I_MutableMap_Generic::cast(out_locals_).set(name, value).unwrap();
}

}  // namespace kestrimor::script
