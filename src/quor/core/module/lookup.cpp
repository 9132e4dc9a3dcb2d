/*
 * Resolves the text of a dotted name to a class or a function. The part before the last dot is
 * tried as a module and then as a class, which is itself resolved the same way, so nested classes
 * need no separate path. Bare names, and some qualified ones that came to nothing, go to a search
 * through the registered modules. Type arguments in angle brackets are split off first, and each
 * goes through the type parser before the generic is instantiated.
 */
#include "quor/core/module/lookup.h"

#include "quor/builtins/objects/identity.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/module/modules.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

constexpr char kRootModule[] = "quor";

/// What a module has under a name; empty when it has nothing.
using member_finder = Any (*)(Module const& module, String const& name);

Any class_in(Module const& module, String const& name) { return module.findClass(name); }

// A callable hides a class of the same name; the class is the answer only when the module has no
// such callable.
Any callable_in(Module const& module, String const& name) {
    Any function = module.findCallable(name);
    return function ? function : class_in(module, name);
}

enum class ranking : bool { none, internal_modules_yield };

/// Asks the root module, then all modules. Two of equal rank that offer different members leave the name ambiguous.
Any find_in_any_module(String const& name, member_finder find, ranking rule) {
    // A member of the root module wins outright, so the same name elsewhere can neither replace it
    // nor make it ambiguous.
    if (Option<Module> const root = find_module(kRootModule))
        if (Any found = find(root.unwrap(), name)) return found;

    Any candidate;
    bool candidate_yields = false;
    bool ambiguous = false;
    // The loop runs over a snapshot, so `find` is called without the registry's lock.
    for (auto const& [registered_name, module] : internal::registered_modules()) {
        Any found = find(module, name);
        if (!found) continue;
        // A match here is returned at once, whatever candidate or ambiguity came before it.
        if (registered_name.startsWith(kRootModule)) return found;

        bool const yields = rule != ranking::none && module.importanceLevel() == internal::kImportanceInternal;
        // If an internal module offers A and an ordinary one B, B wins in either order: it
        // replaces A when it comes second, and A is ignored when B came first. Replacement also
        // clears an ambiguity between internal modules. The same member met twice does no harm.
        if (!candidate || (candidate_yields && !yields)) {
            candidate = std::move(found);
            candidate_yields = yields;
            ambiguous = false;
        } else if (yields == candidate_yields && !is_same(found, candidate)) {
            ambiguous = true;
        }
    }
    return ambiguous ? Any() : candidate;
}

Any find_plain_class(String const& text) {
    auto const [path, name] = internal::dotted_name(text);
    if (!path.isEmpty()) {
        Any found;
        // For "m.Outer.Inner" the path is "m.Outer". If no module has that name, `find_class`
        // finds class `Outer` in `m`, and `Inner` is then read as a property of it.
        if (Option<Module> const module = find_module(path)) {
            found = class_in(module.unwrap(), name);
        } else if (Option<Class_Generic> const outer = find_class(path)) {
            found = Class_Generic::cast(outer.propertyValue(internal::sought_property(name)));
        }
        // A miss under `quor` is final. Under another path the search goes on with the last
        // segment alone, so the class may come from a different module.
        if (found || path == kRootModule) return found;
    }
    return find_in_any_module(name, class_in, ranking::internal_modules_yield);
}

/// The pieces between the commas that stand outside all angle brackets. An empty last piece does not count.
std::vector<String> split_type_arguments(String const& text) {
    std::u16string_view const units = text.view();
    std::vector<String> pieces;
    int64_t start = 0;
    int64_t depth = 0;
    // In "String, HashMap<A, B>" the first comma is at depth 0 and cuts, the second is at depth 1
    // and does not. The pieces are "String" and " HashMap<A, B>", with the space kept.
    for (int64_t i = 0; i < std::ssize(units); ++i) {
        if (units[i] == u'<') ++depth;
        if (units[i] == u'>') --depth;
        if (units[i] == u',' && depth == 0) {
            pieces.push_back(text.sliced(start, i));
            start = i + 1;
        }
    }
    if (start < std::ssize(units)) pieces.push_back(text.sliced(start));
    return pieces;
}

Option<Class_Generic> instantiate(Class_Generic const& generic, String const& arguments) {
    internal::type_vector types;
    for (String const& piece : split_type_arguments(arguments)) {
        // One argument that does not parse gives up the whole instantiation.
        Option<Type> const type = Type::parse(piece).toOption();
        if (!type) return {};
        types.push_back(type.unwrap());
    }
    return internal::class_object(generic).instantiate(std::move(types)).toOption();
}

void define_functions(internal::module_builder& m) {
    m.function<&find_class>("find_class", "name")
        .doc("Searches for a class using it's full name: 'module.class_name'.");
    m.function<&find_function>("find_function", "name")
        .doc("Searches for a function using it's full name: 'module.function_name'.");
}

internal::module_registration const registration(kRootModule, define_functions);

}  // namespace

Option<Class_Generic> find_class(String const& name) {
    // One level for each dot and each '<', counted together with those of the type parser.
    internal::recursion_guard const guard(internal::recursive_operation::parsing);
    // Text nested too deeply counts as not found.
    if (guard.refused()) return {};

    String const text = name.trimmed();
    int64_t const bracket = text.indexOf(u'<');
    if (bracket < 0) return find_plain_class(text).as<Class_Generic>();
    if (!text.endsWith(u'>')) return {};

    // In "List<Integer>" the bracket is at 4 and the length is 13, so the generic is "List" and
    // the arguments are units 5 to 11, "Integer".
    auto const generic = Class_Generic::cast(find_plain_class(text.sliced(0, bracket)));
    return generic ? instantiate(generic, text.sliced(bracket + 1, text.length() - 1)) : Option<Class_Generic>();
}

Option<I_Callable_Generic> find_function(String const& text) {
    auto const [path, name] = internal::dotted_name(text.trimmed());
    if (!path.isEmpty()) {
        // Unlike in the class search, a path that names a module or a class settles the matter,
        // even if the function is missing there. Only a path that names neither leads to the
        // search by bare name.
        if (Option<Module> const module = find_module(path))
            return callable_in(module.unwrap(), name).as<I_Callable_Generic>();
        if (Option<Class_Generic> const cls = find_class(path))
            return cls.unwrap().definedMethod(internal::sought_method(name));
    }
    return find_in_any_module(name, callable_in, ranking::none).as<I_Callable_Generic>();
}

}  // namespace quor
