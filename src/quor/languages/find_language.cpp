#include "quor/languages/find_language.h"

#include "quor/builtins/iteration/collect_vector.h"
#include "quor/core/class/Property.h"
#include "quor/core/module/lookup.h"
#include "quor/core/module/module_builder.h"

namespace quor {

using namespace internal;

namespace {

Option<I_Language> shared_object_of(Class_Generic const& cls) {
    return I_Language::instance(as_handle<Class<I_Language>>(cls)).toOption();
}

Option<I_Language> search_names(String const& lower_case_part) {
    auto const classes = collect_vector<Class_Generic>(I_Language::getClass().childClasses());
    for (bool const is_public : {true, false}) {
        for (Class_Generic const& cls : classes) {
            if ((cls.importanceLevel() > kImportanceInternal) != is_public) continue;
            Option<I_Language> const language = shared_object_of(cls);
            if (language && language.unwrap().name().toLower().contains(lower_case_part)) return language;
        }
    }
    return {};
}

void define_functions(module_builder& m) {
    m.function<&find_language>("find_language").doc("Searches for a language by it's name.");
}

module_registration const registration("quor", define_functions);

}  // namespace

Option<I_Language> find_language(String const& name) {
    Class_Generic const cls = find_class(name).unwrapOr();
    if (cls && cls.isAncestor(I_Language::getClass()) && cls.definedProperty(I_Language::$$instance))
        return shared_object_of(cls);
    return search_names(name.toLower());
}

}  // namespace quor
