#include "quor/core/class/definition/defclass.h"

#include <map>
#include <string>

#include "quor/builtins/collections/List.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/class/Generic.h"
#include "quor/core/class/definition/class_checks.h"
#include "quor/core/class/definition/class_info.h"
#include "quor/core/class/definition/definition_reader.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/module/Module.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/object/MessageId.h"
#include "quor/core/object/object_value_weak_ref.h"

namespace quor::internal {
namespace {

constinit property_key const $$_warnings{"_warnings"};

/// Puts properties on a class object, and takes them back unless it is committed.
class class_property_insertion {
public:
    explicit class_property_insertion(object_value_class& cls) noexcept : class_(cls) {}
    class_property_insertion(class_property_insertion const&) = delete;
    ~class_property_insertion() {
        for (auto const& [name, previous] : replaced_)
            previous ? class_.insert_property_unsafe(name, previous) : class_.remove_property(name);
    }

    /// False when the class is frozen.
    bool insert(meta_property_untyped name, Property const& property) {
        Any previous = class_.dynamic_property(name);
        if (previous.get() == property.get()) return true;
        replaced_.reserve_more(1);
        if (!class_.insert_property_unsafe(name, property)) return false;
        replaced_.emplace_back(name, std::move(previous));
        return true;
    }

    void commit() noexcept { replaced_.clear(); }

private:
    object_value_class& class_;
    small_vector<std::pair<meta_property_untyped, Any>, 4> replaced_;
};

void adopt(I_Callable_Generic const& function, Class_Generic const& cls) {
    if (function && !function.declaringContext()) function.setDeclaringContext(cls);
}

void adopt(Property const& property, Class_Generic const& cls) {
    if (!property.definingClass())
        Property::$_class.store(property, cls.get()->is_static() ? Any(cls) : object_value_weak_ref::create(cls));
    adopt(property.getter(), cls);
    adopt(as_handle<I_Callable_Generic>(property.setter()), cls);
}

/// Makes the class the declaring context of what the definition brought without one.
void adopt_declarations(class_info const& definition, Class_Generic const& cls) {
    for (auto const* methods : {&definition.methods.own, &definition.methods.own_abstract})
        for (auto const& [name, method] : *methods) adopt(method, cls);
    for (auto const* properties : {&definition.properties.own, &definition.properties.own_abstract})
        for (auto const& [name, property] : *properties) adopt(property, cls);
    for (Class_Generic const& enumeration : definition.enums) adopt(enumeration, cls);
}

void store_warnings(std::vector<String> const& warnings, class_property_insertion& properties) {
    std::string lines;
    for (String const& warning : warnings) lines.append(lines.empty() ? "" : "\n").append(warning.viewUtf8());
    if (!lines.empty()) properties.insert($$_warnings, Property(make_constant_callable(lines), String()));
}

/// Brings the descendants of an extended class up to date, and takes that back unless it is committed.
class descendants_update {
public:
    /// Depth first, without recursion: scripts can make a hierarchy of any depth.
    void update_child_classes(Class_Generic const& root, class_members const& root_before) {
        struct update {
            Any child;
            Any parent;
            class_members const* parent_before;
        };
        std::vector<update> pending;  // The next one last.
        auto const visit_children_of = [&](Any const& handle, class_members const& before) {
            auto const& parent = handle.object<object_value_class>();
            value_vector children = parent.children();
            for (object_value_class const* instantiation : parent.instantiations())
                children.push_back(instantiation->handle());
            for (size_t i = children.size(); i > 0; --i) pending.push_back({children[i - 1], handle, &before});
        };

        for (visit_children_of(root, root_before); !pending.empty();) {
            auto const [child, parent, parent_before] = pending.back();
            pending.pop_back();
            auto& cls = child.object<object_value_class>();
            changes_.try_emplace(cls.handle(), cls);
            class_members const& before = cls.members();
            if (cls.update_from_parent(parent.object<object_value_class>(), *parent_before))
                visit_children_of(child, before);
        }
    }

    /// No descendant has a new parent, so this needs no memory.
    void commit() {
        for (auto& [cls, change] : changes_) change.commit();
    }

private:
    std::map<Class_Generic, object_value_class::transaction> changes_;
};

/// Changes the class and its descendants, or fails and leaves them as they were.
Option<Error> apply(class_info& definition, object_value_class& cls) {
    class_members const& before = cls.members();
    object_value_class::transaction tables(cls);
    cls.init_from(definition);

    class_property_insertion constants(cls);
    for (auto const& [name, property] : definition.class_properties)
        if (!constants.insert(name, property)) return Error::frozen();
    if (definition.examples) cls.own_annotations().set_examples(definition.examples);

    if (!definition.is_unchecked)
        if (Option<Error> refusal = cls.run_validators(object_value_class::validation::binding)) return refusal;
    if (cls.is_static()) cls.settle_properties();
    adopt_declarations(definition, cls.handle());

    descendants_update descendants;
    if (definition.is_extension) descendants.update_child_classes(cls.handle(), before);
    store_warnings(definition.warnings, constants);

    tables.commit();
    descendants.commit();
    constants.commit();
    return {};
}

enum definition_flags : unsigned { kRegular = 0, kExtension = 1, kGeneric = 2, kUnchecked = 4 };

template <class Handle = Class_Generic>
Result<Handle> define_from_list(List<Any> const& list, unsigned flags) noexcept {
    return as_handle<Result<Handle>>(catching([&]() -> Any {
        definition_guard const guard;
        class_info definition(flags & kExtension, flags & kGeneric, flags & kUnchecked);
        if (Option<Error> failure = read_definition(definition, list)) return failure;
        return define_class(definition, nullptr);
    }));
}

void define_functions(module_builder& m) {
    m.function<&defclass_impl>("defclass", "args").doc("Defines a new class.");
    m.function<&defgeneric_impl>("defgeneric", "args").doc("Defines a new generic.");
    m.function<&extension_impl>("extension", "args").doc("Extends existing non-abstract class.");
}

module_registration const registration("quor", define_functions);

}  // namespace

Any define_class(class_info& definition, object_value_class* shell) {
    if (Option<Error> failure = definition.collect_all()) return failure;
    if (!definition.is_unchecked) {
        if (Option<Error> failure = check_errors(definition)) return failure;
        check_warnings(definition);
    }

    object_value_class const* existing = definition.is_extension ? definition.extended_class : shell;
    auto const cls = existing ? existing->handle() : make_object<object_value_class>(definition.name)->handle();
    if (Option<Error> failure = apply(definition, class_object(cls))) return failure;

    if (definition.is_extension) {
        definition_guard::postpone([](Any const& extended) { extended.get()->notify(MessageId::RESET, {}); }, cls);
    } else {
        for (Any const& module : definition.modules) (void)as_handle<Module>(module).addClass(cls);
    }
    return cls;
}

Result<Class_Generic> defclass_impl(List<Any> const& definition) noexcept {
    return define_from_list(definition, kRegular);
}

Result<Generic_Generic> defgeneric_impl(List<Any> const& definition) noexcept {
    return define_from_list<Generic_Generic>(definition, kGeneric);
}

Result<Class_Generic> extension_impl(List<Any> const& definition) noexcept {
    return define_from_list(definition, kExtension);
}

Result<Class_Generic> defclass_unchecked_impl(List<Any> const& definition) noexcept {
    return define_from_list(definition, kUnchecked);
}

Result<Generic_Generic> defgeneric_unchecked_impl(List<Any> const& definition) noexcept {
    return define_from_list<Generic_Generic>(definition, kGeneric | kUnchecked);
}

Result<Class_Generic> extension_unchecked_impl(List<Any> const& definition) noexcept {
    return define_from_list(definition, kExtension | kUnchecked);
}

}  // namespace quor::internal
