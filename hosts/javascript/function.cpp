#include "hosts/javascript/function.h"

#include <algorithm>
#include <unordered_map>

#include "hosts/javascript/Converter.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/support/immortal.h"
#include "quor/core/type/Type.h"
#include "quor/core/type/kinds/Untyped.h"

namespace kestrimor::javascript {
namespace {

/// The callable over each function, by the function's address.
internal::immortal<std::unordered_map<void*, internal::weak_hold>> g_callables;

class object_value_javascript_function final : public internal::object_value_callable {
public:
    explicit object_value_javascript_function(int32_t parameter_count) : parameter_count_(parameter_count) {
        // With parameters, it takes the object first where it serves as a method.
        set_independent(parameter_count == 0);
    }

    ~object_value_javascript_function() override {
        try {
            in_javascript([this](duk_context*) {
                // Another callable may have taken this one's place already.
                auto const known = g_callables->find(function.get());
                if (known != g_callables->end() && known->second.is_expired()) g_callables->erase(known);
            });
        } catch (...) {
            // Without memory, the entry stays.
        }
    }

    Kept function;

    std::vector<Type> generate_signature(std::vector<String>*) const override {
        return std::vector<Type>(1 + parameter_count_, result_type());
    }
    int32_t parameter_count() const override { return parameter_count_; }
    bool has_variadic_parameters() const override { return false; }
    Type result_type() const override { return Untyped::getType(); }
    bool is_same(object_value_callable const& other) const override { return this == &other; }

private:
    Result<Any> invoke(internal::argument_span arguments) override {
        PlainValue::Array values;
        for (Any const& argument : arguments) values.push_back(to_plain(argument));
        PlainValue result;
        require_stack();
        Any const failure = try_in_javascript([&](duk_context* context) {
            function.push(context);
            for (PlainValue const& value : values) Converter(context).push(value);
            duk_call(context, static_cast<duk_idx_t>(values.size()));
            Converter(context).read(result);
        });
        return failure ? failure : to_runtime(result);
    }

    int32_t const parameter_count_;
};

}  // namespace

void get_callable(duk_context* context, Any& callable) {
    // Read before the callable is looked for: `length` may be a getter, which can make it.
    auto const parameter_count = static_cast<int32_t>(std::min(duk_get_length(context, -1), internal::kMaxArguments));
    internal::weak_hold& known = (*g_callables)[duk_get_heapptr(context, -1)];
    callable = known.resolve();
    if (callable) return;

    callable = internal::make_object<object_value_javascript_function>(parameter_count);
    auto& created = static_cast<object_value_javascript_function&>(*callable.get());
    created.function.hold(context);
    known = internal::weak_hold(&created);
    duk_get_prop_string(context, -1, "name");
    created.rename(String::fromUtf8(duk_get_string_default(context, -1, "")));
    duk_pop(context);
}

bool push_function(duk_context* context, Any const& value) {
    auto const* const callable = internal::callable_if<object_value_javascript_function>(value);
    if (callable) callable->function.push(context);
    return callable != nullptr;
}

}  // namespace kestrimor::javascript
