#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/class/Generic.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"
#include "quor/core/signature/Parameter.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/text/string_builder.h"

namespace quor {
namespace {

using internal::class_object;

struct Generic_Impl {
    static Result<Class_Generic> call(Generic_Generic const& self, Ellipsis<Type> const& arguments) {
        return Result<Class_Generic>::from(self.call(arguments.items()));
    }

    static bool hasVariadicParameters(Generic_Generic const& self) noexcept { return parameterCount(self) < 0; }
    static int32_t parameterCount(Generic_Generic const& self) noexcept { return class_object(self).parameter_count(); }
    static Type resultType(Generic_Generic const& self) { return Type(self); }

    static Signature signature(Generic_Generic const& self) {
        internal::class_members const& members = class_object(self).members();
        std::vector<Parameter> parameters;
        for (String const& name : members.parameter_names) parameters.emplace_back(name, Type::getType());
        std::vector<Any> const defaults(members.parameter_defaults.begin(), members.parameter_defaults.end());
        return Signature(Class_Generic::getType(), parameters, defaults);
    }

    static Result<None> setParameterDefaults(Generic_Generic const& self, I_Iterable<Type> const& values) {
        return self.setParameterDefaults(values);
    }
};

void define_generic(internal::class_builder& c) {
    c.abstract()
        .finalized()
        .extends<Class_Generic>()
        .instantiates<Class_Generic>()
        .doc("Instances of the 'Generic' represent generic classes in a running application.")
        .example_cpp("const auto g = I_Callable<Integer>::getClass().genericDefinition();")
        .example_js("c = quor.List( quor.String )")
        .example_py("quor.List( quor.String )()");

    c.method<&Generic_Impl::call>("call", "( self: @Self, args...: Type ) -> Class")
        .overrides<Class_Generic>()
        .doc("Instantiates the generic.")
        .example_cpp("const auto c = List_Generic::getClass( Integer::getType() );")
        .example_js("b = quor.List( quor.Integer )")
        .example_py("return quor.List( quor.Integer )");

    c.property<&Generic_Impl::hasVariadicParameters>("hasVariadicParameters")
        .overrides<Class_Generic>()
        .doc("TRUE if the generic has variadic parameters.")
        .example_cpp("I_Callable_Generic::getClass().hasVariadicParameters();")
        .example_js("quor.I_Callable.hasVariadicParameters")
        .example_py("return quor.I_Callable.hasVariadicParameters");
    c.property<&Generic_Impl::parameterCount>("parameterCount")
        .overrides<Class_Generic>()
        .doc("Count of parameters of the generic.")
        .example_cpp("I_Callable_Generic::getClass().parameterCount();")
        .example_js("quor.I_Callable.parameterCount")
        .example_py("return quor.I_Callable.parameterCount");
    c.property<&Generic_Impl::resultType>("resultType")
        .overrides<Class_Generic>()
        .doc("The generic produces class on call.")
        .example_cpp("List_Generic::getClass().resultType();")
        .example_js("b = quor.List.resultType")
        .example_py("return quor.List.resultType");
    c.property<&Generic_Impl::signature>("signature")
        .overrides<Class_Generic>()
        .doc("Signature to call the generic to instantiate it.")
        .example_cpp("List_generic::getClass().signature();")
        .example_js("quor.List.signature")
        .example_py("return quor.List.signature");
    c.property<&Generic_Generic::nameWithParameters>("nameWithParameters")
        .doc("Name of the generic with parameters, for example, 'GenericName<T1, T2>'.")
        .example_cpp("List_Generic::getClass().nameWithParameters();")
        .example_js("quor.List.nameWithParameters")
        .example_py("return quor.List.nameWithParameters");
    c.property<&Generic_Generic::parameterDefaults, &Generic_Impl::setParameterDefaults>("parameterDefaults")
        .doc("Default parameters to instantiate the generic.")
        .example_cpp("List_Generic::getClass().parameterDefaults();")
        .example_js("quor.List.parameterDefaults")
        .example_py("return quor.List.parameterDefaults");
}

}  // namespace

constinit internal::native_class Generic_Generic::definition{kCast, {.name = "Generic<R>", .define = define_generic}};

bool Generic_Generic::is_generic(Any const& value) noexcept {
    auto const* cls = value.object_if<internal::object_value_class>();
    return cls && cls->parameter_count() != 0;
}

Result<Class_Generic> Generic_Generic::instantiateImpl(std::initializer_list<Type> arguments) const {
    return class_object(*this).instantiate(arguments);
}

String Generic_Generic::nameWithParameters() const {
    internal::object_value_class const& cls = class_object(*this);
    std::vector<String> const& names = cls.members().parameter_names;
    string_builder text(cls.name(), u'<');
    if (cls.parameter_count() < 0) text.append_literal(u"...");
    for (int32_t i = 0; i < cls.parameter_count(); ++i) {
        if (i > 0) text.append_literal(u", ");
        text.append(i < std::ssize(names) ? names[i] : "P{}"_string.arg(i + 1));
    }
    return text.append(u'>').build();
}

Result<None> Generic_Generic::setParameterDefaults(I_Iterable<Type> const& values) const {
    Result<List_Generic> const collected = values.collectImpl(Any::getType()).evaluate();
    if (collected.isError()) return collected.error();
    auto const list = internal::raw_list_value(collected);
    if (!list) return Error::invalidArgument(values);

    std::vector<Type> defaults;
    for (Any const& value : list->copy_and_load_items()) {
        Result<Type> const type = convert_to<Type>(value).evaluate();
        if (type.isError()) return type.error();
        defaults.push_back(type.unwrap());
    }

    internal::object_value_class& cls = class_object(*this);
    if (cls.parameter_count() >= 0 && std::ssize(defaults) > cls.parameter_count())
        return Error("Too many values."_string);
    cls.set_parameter_defaults(std::move(defaults));
    return None();
}

}  // namespace quor
