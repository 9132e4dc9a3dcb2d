#include "quor/builtins/enums/builders/enum_builder.h"
#include "quor/builtins/enums/builders/generation.h"
#include "quor/core/error/access_errors.h"
#include "quor/core/object/object_value_enum_value.h"
#include "quor/core/text/plain_string.h"

namespace quor::internal {
namespace {

/// The bodies of a generated class's members.
template <class Interface>
struct integer_enum : generated_enum {
    static constexpr bool kIsClosed = std::is_same_v<Interface, I_Enum>;
    static constexpr bool kIsFlags = std::is_same_v<Interface, I_Flags>;
    static constexpr bool kIsOpen = std::is_same_v<Interface, I_OpenEnum>;

    /// The number of a constant that has none of its own. It wraps.
    static int64_t number_after(uint64_t previous) noexcept {
        return static_cast<int64_t>(kIsFlags && previous != 0 ? previous * 2 : previous + 1);
    }

    Interface first() const { return as_handle<Interface>(table->constants().front().value); }
    Interface find_or_create(int64_t number) const {
        return as_handle<Interface>(make_enum_instance(handle(), number));
    }

    template <class Key>
    Option<Interface> find(Key const& key) const {
        return as_handle<Option<Interface>>(table->find(key));
    }

    /// The value for names joined by bars.
    Option<Interface> combine(String const& names) const {
        int64_t bits = 0;
        plain_string const text(names);
        for (std::string_view const name : trimmed_pieces(text->u8(), '|')) {
            Option<Interface> const flag = find(String(name));
            if (!flag) return {};
            bits |= flag.unwrap().value();
        }
        return find_or_create(bits);
    }

    Option<Interface> from_name(String const& name) const {
        Option<Interface> const constant = find(name);
        return !constant && kIsFlags && name.contains(u'|') ? combine(name) : constant;
    }

    Option<Interface> from_number(int64_t number, bool create) const {
        return create ? Option<Interface>(find_or_create(number)) : find(number);
    }

    Option<Interface> try_from(Any const& value) const {
        if (Integer const number = Integer::cast(value)) return from_number(number.value(), !kIsClosed);
        String const name = String::cast(value);
        return name ? find(name) : Option<Interface>();
    }

    Result<Interface> construct(Any const& value) const {
        if (Integer const number = Integer::cast(value)) return find_or_create(number.value());
        Option<Interface> const constant = Interface::tryFromName(String::cast(value), handle());
        if (constant) return constant.unwrap();
        return error_unusable_argument(Interface::getType(), cls->name(), value);
    }
};

template <class Interface>
void declare_members(enum_generation& g, bool has_constants) {
    using bodies = integer_enum<Interface>;
    bodies const e{g.target()};

    if (has_constants) g.replace(Any::$__init__, closure([e] { return e.first(); }));
    g.replace(Any::$__init__, closure([e](Union<Integer, String> const& value) { return e.construct(value); }),
              "value");
    declare_cloning<Interface, Interface>(g.members());
    g.replace_try_from(closure([e](Any const& value, Option<Class_Generic> const&) { return e.try_from(value); }));

    g.replace(I_Enum::$tryFromName, closure([e](String const& name) { return e.from_name(name); }), "name")
        .doc("Try to find an enum constant by its name.");
    g.replace(I_Enum::$tryFromValue, closure([e](int64_t number) { return e.from_number(number, bodies::kIsOpen); }),
              "value")
        .doc("Try to find an enum constant by its value.");
    if constexpr (!bodies::kIsClosed) {
        g.replace(Interface::$fromValue, closure([e](int64_t number) { return e.find_or_create(number); }), "value")
            .doc("Tries to find an enum constant by its value or creates new.");
    }
}

bool is_integer(Any const& value) { return unwrap(value).is(object_kind::integer); }

template <class Interface>
Class_Generic generate(enum_builder_base const& builder) {
    for (enumerator const& constant : builder.enumerators()) check_constant_name(constant.name);

    enum_generation g(builder, Interface::getClass());
    declare_members<Interface>(g, !builder.enumerators().empty());
    g.define(builder.enumerators().size());

    object_value_class* const cls = g.target().cls;
    int64_t next = 0;
    for (auto const& [name, given] : builder.enumerators()) {
        int64_t const number = given.value_or(next);
        String const label = builder.label_of(name);
        g.add_constant(name, label, make_object<object_value_enum_value>(cls, number, name, label));
        next = integer_enum<Interface>::number_after(number);
    }
    // Without such a constant, a field of this type begins with the plain 0 of an Integer.
    if (Any zero = g.target().table->find(int64_t{0})) cls->set_default_value(std::move(zero));

    g.add_list<String>(I_Enum::$$labels, &enum_table::constant::label);
    g.add_list<String>(I_Enum::$$names, &enum_table::constant::name);
    g.add_list<Interface>(I_Enum::$$values, &enum_table::constant::value);
    return g.finish(*cls->find_method(Any::$__init__), closure<&is_integer>(), &Integer::getType);
}

}  // namespace

template <class Interface>
Result<Class<Interface>> define_enum_class_impl(enum_builder_base const& builder) noexcept {
    return as_handle<Result<Class<Interface>>>(catching([&]() -> Any { return generate<Interface>(builder); }));
}

template Result<Class<I_Enum>> define_enum_class_impl(enum_builder_base const&) noexcept;
template Result<Class<I_Flags>> define_enum_class_impl(enum_builder_base const&) noexcept;
template Result<Class<I_OpenEnum>> define_enum_class_impl(enum_builder_base const&) noexcept;

}  // namespace quor::internal
