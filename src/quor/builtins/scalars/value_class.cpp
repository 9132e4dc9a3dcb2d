#include "quor/builtins/scalars/value_class.h"

#include "quor/builtins/multimethods/object_value_multimethod.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/class/conversion.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/object/object_value_instance.h"

namespace quor::internal {

void install_constructors(Class_Generic const& cls, Any const& initial, I_Callable_Generic const& convert) {
    set_default_value(cls, initial);
    auto overloads = make_object<object_value_multimethod>();
    overloads->add_function(make_constant_callable(initial));
    overloads->add_function(convert);
    class_object(cls).set_factory(as_handle<I_Callable_Generic>(std::move(overloads)));
}

Any construct_number(Any const& source, native_class& cls) {
    if (Any number = cls.cast(source)) return number;
    std::optional<Any> converted = try_convert_to(source, cls.get());
    return converted ? std::move(*converted) : Error::invalidArgument(source);
}

Any make_value(native_class& cls, std::initializer_list<Any> fields) {
    Any value = cls.allocate();
    uint32_t slot = 0;
    for (Any const& field : fields) value.object<object_value_instance>().initilize_field_unsafe(slot++, field);
    return value;
}

Any const& shared_value(once<Any>& cell, native_class& cls, std::initializer_list<Any> fields) {
    if (!cell.ready()) cls.object();  // First, because the class's validator asks for this very value.
    return cell.get(cls.name(), [&] {
        Any value = make_value(cls, fields);
        value.get()->freeze();
        return value;
    });
}

void set_default_value(Class_Generic const& cls, Any value) { class_object(cls).set_default_value(std::move(value)); }

Ordering to_ordering(std::strong_ordering order) {
    return order < 0 ? Ordering::LESS : order > 0 ? Ordering::GREATER : Ordering::EQUAL;
}

Ordering identity_order(Any const& a, Any const& b) { return Ordering(compare_identities(a, unwrap(b))); }

}  // namespace quor::internal
