#include "quor/builtins/objects/watching.h"

#include "quor/builtins/scalars/Integer.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/error/Error.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/object/watchers_notifier.h"
#include "quor/core/type/Type.h"

namespace quor {

namespace {

using namespace internal;

/// The message id and its value.
constexpr int32_t kHandlerParameters = 2;

/// Owns one registration of a handler. Called itself, it calls the handler.
class object_value_watcher final : public object_value_callable {
public:
    /// `watched` is no lazy value or weak reference, so the registration can be found again.
    object_value_watcher(Any const& watched, I_Callable<None> const& handler)
        : handler_(handler),
          target_(watched.get()),
          registered_(!unless_out_of_memory(quor::watch(watched, handler)).isError()) {}

    ~object_value_watcher() override {
        if (Any const watched = target_.resolve(); watched && registered_) watched.get()->unwatch(handler_);
    }

    std::vector<Type> generate_signature(std::vector<String>* names) const override {
        if (names) names->insert(names->end(), {"id"_string, "value"_string});
        return {None::getType(), Integer::getType(), Any::getType()};
    }

    int32_t parameter_count() const override { return kHandlerParameters; }
    bool has_variadic_parameters() const override { return false; }
    Type result_type() const override { return None::getType(); }

    bool is_same(object_value_callable const& other) const override {
        auto const* subscription = dynamic_cast<object_value_watcher const*>(&other);
        return subscription && target_.address() == subscription->target_.address() &&
               compare_objects_value(handler_, subscription->handler_) == 0;
    }

    instance_ptr<object_value_callable> clone() const override {
        return {unchecked, subscribe(target_.resolve(), handler_)};
    }

private:
    Result<Any> invoke(argument_span arguments) override {
        if (arguments.size() != kHandlerParameters) return invoke_with_optional(arguments);
        call_watcher(handler_, arguments);
        return {};
    }

    I_Callable<None> const handler_;
    weak_hold const target_;
    bool const registered_;
};

}  // namespace

Result<None> watch(Any const& target, I_Callable<None> const& handler) noexcept {
    return catching([&]() -> Result<None> {
        Any const watched = unwrap(target);
        if (watched.is(object_kind::none)) return Error("Unable to watch the 'None' object."_string);
        if (handler.parameterCount() > kHandlerParameters)
            return Error("The function must has up to two parameters - id and value: {}."_string.arg(handler));
        watched.get()->watch(handler);
        return {};
    });
}

bool unwatch(Any const& target, I_Callable<None> const& handler) {
    Any const watched = unwrap(target);
    return watched && watched.get()->unwatch(handler);
}

I_Callable<None> subscribe(Any const& target, I_Callable<None> const& handler) {
    return as_handle<I_Callable<None>>(make_object<object_value_watcher>(unwrap(target), handler));
}

}  // namespace quor
