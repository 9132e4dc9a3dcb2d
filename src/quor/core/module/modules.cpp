/*
 * Keeps the table of modules by dotted name, and finds, makes and aliases them. The spin lock
 * covers only the table itself; modules are made and attached to their parents outside it. A new
 * name is copied, checked for empty segments, given its parents from left to right, and then
 * entered and attached. Because another thread may enter the same name in between, the result of
 * the insertion decides which module counts.
 */
#include "quor/core/module/modules.h"

#include <unordered_map>

#include "quor/builtins/collections/List.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/support/immortal.h"
#include "quor/core/text/plain_string.h"

namespace quor {
namespace {

using internal::spin_guard;

/// Names are plain strings, which are hashed and compared under the lock without running script code.
class module_registry {
public:
    Option<Module> find(String const& name) const {
        spin_guard const guard(lock_);
        auto const found = positions_.find(name);
        return found == positions_.end() ? Option<Module>() : entries_[found->second].second;
    }

    /// Returns the module that is under the name now: `module`, unless another came first; and whether the name is new.
    std::pair<Module, bool> insert(String const& name, Module const& module) {
        spin_guard const guard(lock_);
        // Room is made before the map learns the name, so the vector need not allocate afterwards
        // and a failure cannot leave a position without an entry. The requested capacities run 1,
        // 3, 7.
        if (entries_.size() == entries_.capacity()) entries_.reserve(2 * entries_.size() + 1);
        // For a new name the current size is the index its entry is about to get; a known name
        // keeps its old position.
        auto const [position, added] = positions_.try_emplace(name, entries_.size());
        if (added) entries_.emplace_back(name, module);
        return {entries_[position->second].second, added};
    }

    /// Takes an insertion back. The caller holds the name and the module, so neither is released under the lock.
    void erase(String const& name) {
        spin_guard const guard(lock_);
        // The name must be present, because an empty node has no mapped value to read.
        size_t const erased = positions_.extract(name).mapped();
        entries_.erase(entries_.begin() + static_cast<ptrdiff_t>(erased));
        // Closes the gap in the indices: after erasing position 1 of 0, 1, 2, the comparison takes
        // one from 2 and nothing from 0.
        for (auto& [other, position] : positions_) position -= position > erased;
    }

    std::vector<std::pair<String, Module>> entries() const {
        spin_guard const guard(lock_);
        return entries_;
    }

private:
    mutable internal::spin_lock lock_;
    std::vector<std::pair<String, Module>> entries_;
    std::unordered_map<String, size_t> positions_;
};

module_registry& registry() {
    // Made on first use, so it is ready whichever file asks first.
    static internal::immortal<module_registry> g_modules;
    return *g_modules;
}

/// The text of a name, read once and in memory of its own. The names of its parents are slices that share it.
String lasting_copy(String const& name) {
    return internal::as_string(internal::plain_string(name)->independent_copy());
}

bool has_empty_segment(String const& name) {
    std::u16string_view const text = name.view();
    // Refuses "", ".a", "a." and "a..b".
    return text.empty() || text.front() == u'.' || text.back() == u'.' || text.find(u"..") != text.npos;
}

Error error_empty_name() { return Error("Module need to have non-empty name."_string); }

/// Enters the module under a name whose parent is registered. Returns the module that has the name.
Module enter(String const& name, Module const& module) {
    internal::dotted_name const parts(name);
    // Inserting before attaching settles a race: only the thread whose name was new attaches its
    // module to the parent.
    auto const [entered, is_new] = registry().insert(name, module);
    try {
        if (is_new && !parts.path.isEmpty())
            internal::module_add_child(find_module(parts.path).unwrap(), parts.name, module);
    } catch (...) {
        // Only a new entry gets as far as a step that throws, so this withdraws the call's own
        // entry and not another thread's.
        registry().erase(name);
        throw;
    }
    return entered;
}

Module find_or_make(String const& name) {
    Option<Module> const found = find_module(name);
    // If another thread enters the name after the search, the module made here is dropped and the
    // other one returned.
    return found ? found.unwrap() : enter(name, internal::create_module(name));
}

void make_parents(String const& name) {
    // For "a.b.c" this makes "a", then "a.b". The order matters, since `enter` unwraps the parent
    // without testing for it.
    for (int64_t dot = name.indexOf(u'.'); dot >= 0; dot = name.indexOf(u'.', dot + 1))
        find_or_make(name.sliced(0, dot));
}

void define_functions(internal::module_builder& m) {
    m.function<&find_module>("find_module", "name").doc("Searches for a module using it's name.");
    m.function<&get_module>("get_module", "name").doc("Searches for a module by it's name, creates new if missing.");
    m.function<&register_module>("register_module", "name, module").doc("Registers a module under an additional name.");
}

void define_properties(internal::module_builder& m) {
    m.property<&modules>("modules").doc("Returns list of all modules.");
}

internal::module_registration const functions("quor", define_functions);
internal::module_registration const properties("quor", define_properties, internal::INIT_PROPERTIES);

}  // namespace

Option<Module> find_module(String const& name) { return registry().find(internal::plain_string(name).handle()); }

Result<Module> get_module(String const& name) noexcept {
    return internal::catching([&]() -> Result<Module> {
        // Registered names have passed the check below already, so a hit needs neither a copy nor
        // a check.
        if (Option<Module> const found = find_module(name)) return found.unwrap();
        String const text = lasting_copy(name);
        if (has_empty_segment(text)) return error_empty_name();
        make_parents(text);
        return find_or_make(text);
    });
}

Result<None> register_module(String const& name, Module const& module) noexcept {
    return internal::catching([&]() -> Result<None> {
        String const text = lasting_copy(name);
        if (text.isEmpty()) return error_empty_name();
        if (!module) return Error("Module need to be valid."_string);
        if (has_empty_segment(text)) return error_empty_name();
        make_parents(text);
        // Registering the same module again under the same name succeeds; only a different module
        // there is an error. Parents made on the way stay in either case.
        if (enter(text, module).get() != module.get())
            return Error("Module with such name is already registered."_string);
        return None();
    });
}

List<Module> modules() {
    internal::value_vector items;
    // A module registered under two names appears twice.
    for (auto& entry : registry().entries()) items.push_back(std::move(entry.second));
    return internal::as_handle<List<Module>>(internal::object_value_list::create(std::move(items), &Module::getType));
}

namespace internal {

std::vector<std::pair<String, Module>> registered_modules() { return registry().entries(); }

dotted_name::dotted_name(String const& text) : name(text) {
    // In "a.b.c" the last dot is at 3, so the path is units 0 to 2 and the name starts at 4. In
    // ".a" the path is empty, as in a bare name.
    if (int64_t const dot = text.lastIndexOf(u'.'); dot >= 0) {
        path = text.sliced(0, dot);
        name = text.sliced(dot + 1);
    }
}

}  // namespace internal
}  // namespace quor
