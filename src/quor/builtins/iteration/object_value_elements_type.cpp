#include "quor/builtins/iteration/object_value_elements_type.h"

#include "quor/core/class/Class.h"

namespace quor::internal {

std::vector<Type> object_value_elements_type::generate_signature(std::vector<String>* names) const {
    Class_Generic const owner = Class_Generic::cast(declaring_context());
    if (!owner) return {result_type()};
    if (names) names->push_back("self"_string);
    return {result_type(), Type(owner)};
}

bool object_value_elements_type::is_same(object_value_callable const& other) const {
    auto const* theirs = dynamic_cast<object_value_elements_type const*>(&other);
    return theirs && element_ == theirs->element_;
}

instance_ptr<object_value_callable> object_value_elements_type::clone() const {
    return {unchecked, make_object<object_value_elements_type>(element_)};
}

}  // namespace quor::internal
