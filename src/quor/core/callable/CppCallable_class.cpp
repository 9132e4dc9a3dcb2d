#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/objects/instance_annotations.h"
#include "quor/core/callable/CppCallable.h"
#include "quor/core/callable/callable_classes.h"
#include "quor/core/module/Module.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/text/language_names.h"
#include "quor/languages/CppLanguage.h"

namespace quor {

using namespace internal;

namespace {

struct CppCallable_Impl {
    static Result<Any> call(CppCallable_Generic const& self, I_Sequence<Any> const& arguments) {
        return self.callWith(arguments);
    }

    static Option<Any> annotationValue(CppCallable_Generic const& self, String const& name) {
        return self.annotationValue(name);
    }
    static bool hasAnnotation(CppCallable_Generic const& self, String const& name) { return self.hasAnnotation(name); }
    static void removeAnnotation(CppCallable_Generic const& self, String const& name) { self.removeAnnotation(name); }
    static void setAnnotation(CppCallable_Generic const& self, String const& name, Any const& value) {
        self.setAnnotation(name, value);
    }
    static HashMap<String, Any> annotations(CppCallable_Generic const& self) { return self.annotations(); }

    /// Not a constant of the class: the language's own class cannot be defined that early.
    static Option<I_Language> language() { return CppLanguage::instance(); }

    static void setSignature(CppCallable_Generic const& self, Union<Signature, String> const& value) {
        if (String const text = String::cast(value)) return self.setSignature(text);
        self.setSignature(as_handle<Signature>(value));
    }

    static Result<None> setParameterDefaults(CppCallable_Generic const& self, I_Iterable<Any> const& values) {
        return self.setParameterDefaults(values);
    }
};

void declare_description(class_builder& c) {
    using Self = CppCallable_Generic;

    c.property<&Self::code, &Self::setCode>(I_HasCode::$$code).overrides<I_HasCode>();
    c.property<&CppCallable_Impl::language>(I_HasCode::$$language).overrides<I_HasCode>();
    c.property(I_HasCode::$$languageName).constant(language_name_cpp()).overrides<I_HasCode>();
    c.property<&Self::doc, &Self::setDoc>(I_HasDoc::$$doc).overrides<I_HasDoc>().doc("Description of the function.");
    c.property<&Self::name, &Self::rename>(I_HasName::$$name).overrides<I_HasName>().doc("Name of the function.");
    c.property<&CppCallable_Impl::annotations>(I_HasAnnotations::$$annotations)
        .overrides<I_Callable_Generic>()
        .doc("Function annotations.");
}

void declare_queries(class_builder& c) {
    using Base = I_Callable_Generic;

    c.property<&Base::declaringContext, &Base::setDeclaringContext>(Base::$$declaringContext).overrides<Base>();
    c.property<&Base::hasVariadicParameters>(Base::$$hasVariadicParameters).overrides<Base>();
    c.property<&Base::isIndependent, &Base::setIndependent>(Base::$$isIndependent).overrides<Base>();
    c.property<&Base::parameterCount>(Base::$$parameterCount).overrides<Base>();
    c.property<&Base::requiredParameterCount>(Base::$$requiredParameterCount).overrides<Base>();
    c.property<&Base::resultType>(Base::$$resultType).overrides<Base>();
    c.property<&Base::signature, &CppCallable_Impl::setSignature>(Base::$$signature).overrides<Base>();
    c.property<&CppCallable_Generic::parameterDefaults, &CppCallable_Impl::setParameterDefaults>("parameterDefaults")
        .doc("Default values for the function arguments.");
}

void define_cpp_callable(class_builder& c) {
    c.abstract().default_parameters<Any>();
    c.extends<I_Cloneable, I_HasCode, I_HasDoc, I_HasName, I_Immutable, I_Callable_Generic, I_RuntimeOnly>();
    c.instantiates<I_Callable_Generic>().type_factory<&callable_type_factory<CppCallable_Generic>>();
    c.doc("Invokable wrapper around of C/ObjC/C++ function or functor/lambda/etc.")
        .example_cpp(
            "const CppCallable f( []{ return 123; } );\n"
            "f()");

    c.abstract_method(Any::$__init__, "self");
    override_cloning<CppCallable_Generic, I_Cloneable>(c);
    c.method<&CppCallable_Impl::call>(I_Callable_Generic::$call).overrides<I_Callable_Generic>();
    override_annotation_methods<CppCallable_Impl, I_Callable_Generic>(c);

    declare_description(c);
    declare_queries(c);
}

}  // namespace

constinit native_class CppCallable_Generic::definition{kCast,
                                                       {.name = "CppCallable<R>", .define = define_cpp_callable}};

}  // namespace quor
