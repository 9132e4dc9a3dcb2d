#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/enums/Importance.h"
#include "quor/builtins/objects/instance_annotations.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/callable/bound/object_value_bind_args.h"
#include "quor/core/callable/callable_classes.h"
#include "quor/core/module/Module.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/type/kinds/Untyped.h"
#include "quor/core/type/type_makers.h"

namespace quor {

using namespace internal;

namespace {

using annotation_map = HashMap<String, Any>;
using context_handle = Union<Class_Generic, Module, None>;

constinit meta_field<Any> const $_annotations{"_annotations"};
constinit meta_field<context_handle> const $_declaring_context{"_declaring_context"};

struct I_Callable_Impl {
    static Result<Any> callWith(I_Callable_Generic const& self, I_Sequence<Any> const& arguments) {
        return self.callWith(arguments);
    }

    static Result<Any> callWithNamed(I_Callable_Generic const& self, I_Map<String, Any> const& arguments) {
        return self.callWithNamed(arguments);
    }

    /// Unlike the native operation, it always makes a new callable.
    static I_Callable_Generic bindArguments(I_Callable_Generic const& self, Ellipsis<Any> const& arguments) {
        return bind_leading_arguments(self, arguments.items());
    }

    static I_Callable_Generic bindResultType(I_Callable_Generic const& self, Type const& type) {
        return self.bindResultType(type);
    }

    // The handle asks an instance through these very methods, so for an instance they go to its field.

    static Option<Any> annotationValue(I_Callable_Generic const& self, String const& name) {
        return self.is(object_kind::instance) ? annotations_field(self).value(name) : self.annotationValue(name);
    }

    static bool hasAnnotation(I_Callable_Generic const& self, String const& name) {
        return self.is(object_kind::instance) ? annotations_field(self).contains(name) : self.hasAnnotation(name);
    }

    static void removeAnnotation(I_Callable_Generic const& self, String const& name) {
        self.is(object_kind::instance) ? annotations_field(self).remove(name) : self.removeAnnotation(name);
    }

    static Result<None> setAnnotation(I_Callable_Generic const& self, String const& name, Any const& value) {
        if (!self.is(object_kind::instance)) {
            self.setAnnotation(name, value);
        } else if (!annotations_field(self).set(name, value)) {
            return Error::frozen();
        }
        return {};
    }

    static annotation_map annotations(I_Callable_Generic const& self) {
        return self.is(object_kind::instance) ? annotations_field(self).copy() : self.annotations();
    }

private:
    static instance_annotations annotations_field(Any const& instance) {
        int32_t const slot = instance.object<object_value_instance>().class_value().find_field($_annotations);
        return {instance, static_cast<uint32_t>(slot)};
    }
};

/// The predicate of the values that T's cast accepts.
template <class T>
bool casts_to(Any const& value) {
    Any accepted;
    return try_cast<T>(value, accepted);
}

Type make_any_callable_type(Class_Generic const& cls) {
    return make_class_type(cls, closure<&casts_to<I_Callable_Generic>>());
}

template <class R>
Type const& any_callable_type() {
    static constinit once<Type> cell;
    Class_Generic const& cls = I_Callable<R>::coercion_class();  // First, because defining it may ask for this Type.
    return cell.get("I_Callable", [&] { return make_any_callable_type(cls); });
}

void declare_methods(class_builder& c) {
    c.method<&I_Callable_Impl::callWith>(I_Callable_Generic::$callWith, "( self, args ) -> @R")
        .doc("Calls the object with anonymous arguments from a container.");
    c.method<&I_Callable_Impl::callWithNamed>(I_Callable_Generic::$callWithNamed, "( self, args ) -> @R")
        .doc("Calls the object with named arguments from a container.");

    c.method<&I_Callable_Impl::bindArguments>(I_Callable_Generic::$bindArguments,
                                              "( self: @Self, args...: Any ) -> I_Callable<@R>")
        .final()
        .doc("Binds arguments to the function. Returns new function.");
    c.method<&I_Callable_Generic::bindArgumentsFrom>(I_Callable_Generic::$bindArgumentsFrom,
                                                     "( self: @Self, args: I_Sequence<Any> ) -> I_Callable<@R>")
        .final()
        .doc("Binds arguments from a sequence to the function. Returns new function.");
    c.method<&I_Callable_Generic::bindInstance>(I_Callable_Generic::$bindInstance,
                                                "( self: @Self, instance: Any ) -> I_Callable<@R>")
        .final()
        .doc(
            "Returns a callable with dependent functions bound to the instance. Independent functions are left "
            "intact.");
    c.method<&I_Callable_Generic::bindNamedArgumentsFrom>(I_Callable_Generic::$bindNamedArgumentsFrom,
                                                          "( self: @Self, args: I_Map<String, Any> ) -> I_Callable<@R>")
        .final()
        .doc("Binds named arguments from a map to the function. Returns new function.");
    c.method<&I_Callable_Impl::bindResultType>(I_Callable_Generic::$bindResultType,
                                               "( self: @Self, type: Type ) -> I_Callable")
        .final()
        .doc("Binds arguments to the function. Returns new function.");

    override_annotation_methods<I_Callable_Impl>(c);

    c.abstract_method(I_Callable_Generic::$call, "( self: @Self, args: I_Sequence<Any> ) -> @R")
        .importance(kImportancePrimary)
        .doc("Evaluates result using specified arguments.");
}

void declare_properties(class_builder& c) {
    using Self = I_Callable_Generic;

    c.property(Self::$$declaringContext).get_set($_declaring_context).doc("Declaring context, if any.");
    c.property<&Self::importance, &Self::setImportance>(Self::$$importance).doc("Importance of a function.");
    c.property(Self::$$isIndependent)
        .get_set(Self::$_independent)
        .doc("TRUE if the function doesn't require 'self' argument.");
    c.property<&I_Callable_Impl::annotations>(I_HasAnnotations::$$annotations)
        .overrides<I_HasAnnotations>()
        .doc("Function annotations.");

    c.abstract_property<Boolean>(Self::$$hasVariadicParameters).doc("TRUE if the function has variadic parameters.");
    c.abstract_property<Integer>(Self::$$parameterCount).doc("Count of parameters.");
    c.abstract_property<Integer>(Self::$$requiredParameterCount).doc("Count of required parameters.");
    c.abstract_property<Type>(Self::$$resultType).doc("Result type of a function.");
    c.abstract_property<Signature>(Self::$$signature).doc("Signature of a function.");
}

void define_callable(class_builder& c) {
    c.abstract().extends<I_HasAnnotations>().doc("Interface for invokable objects.");
    c.type_factory<&callable_type_factory<I_Callable_Generic>>();
    declare_methods(c);
    declare_properties(c);

    c.field("_annotations").type(closure<&casts_to<Option<annotation_map>>>());
    c.field("_declaring_context").type(closure<&casts_to<context_handle>>());
    c.field("_importance").type(closure<&casts_to<Union<None, Importance>>>()).persistent();
    c.field("_independent").type(closure<&casts_to<Boolean>>()).initial_value(true).persistent();
}

}  // namespace

constinit native_class I_Callable_Generic::definition{
    kCast, {.name = "I_Callable<R>", .define = define_callable, .make_type = make_any_callable_type}};

bool I_Callable_Generic::castInstance(I_Callable_Generic const& callable, Type const& result) {
    return result.isUnconstrained() || callable.resultType().conformsTo(result);
}

Class_Generic I_Callable_Generic::classAny() { return I_Callable<Any>::getClass(); }

Type const& I_Callable_Generic::getTypeAny() { return any_callable_type<Any>(); }

Type const& I_Callable_Generic::getTypeNone() { return any_callable_type<None>(); }

Type const& I_Callable_Generic::getTypeUntyped() { return any_callable_type<Untyped>(); }

Type I_Callable_Generic::getTypeInstance(Type const& result, Class_Generic const& cls) {
    return make_callable_type(cls, result, kCast);
}

}  // namespace quor
