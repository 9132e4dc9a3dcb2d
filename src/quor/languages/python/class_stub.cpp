/*
 * Writes the Python stub of a single class as text. A class_stub appends the heading, constants,
 * constructors, methods and properties, in that order, to one buffer. Member signatures are bound
 * to the class first, so that they show its concrete types. Names of classes, members and
 * parameters pass through written_name, which keeps them from breaking the line they stand in, and
 * a type without a Python name becomes Any.
 */
#include <algorithm>
#include <cctype>
#include <cstring>
#include <set>
#include <vector>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/enums/I_Enum.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/iteration/collect_vector.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/inspection/qualname.h"
#include "quor/core/text/string_builder.h"
#include "quor/core/type/type_part.h"
#include "quor/languages/bridge/native_names.h"
#include "quor/languages/python/PythonLanguage.h"
#include "quor/languages/python/generate_python_stubs.h"
#include "quor/languages/python/stub_members.h"

namespace quor {

using namespace internal;

namespace {

// ---- Names

/// The name without what could end its place in a line, or call something there. Dots and type arguments stay.
String written_name(String const& name) {
    static constexpr std::string_view kHarmless = "_., <>[]{}|&-";
    // Bytes from 0x80 up belong to multi-byte UTF-8 characters and pass unchanged. Testing for
    // them first also keeps negative values away from isalnum, whose behavior is undefined for
    // them. A name such as "f(x);" becomes "f_x__".
    auto const is_harmful = [](char c) {
        return static_cast<unsigned char>(c) < 0x80 && !std::isalnum(c) && kHarmless.find(c) == kHarmless.npos;
    };
    std::string text = name.toStdString();
    std::ranges::replace_if(text, is_harmful, '_');
    return text;
}

// Makes no exception for boxed values, enumerations or maps, as python_stub_type_name does, since
// this also names the class being declared and its bases.
String python_stub_class_name(Class_Generic const& cls) {
    if (String const name = PythonLanguage::nativeTypeName(Type(cls)); !name.isEmpty()) return written_name(name);
    String const qualified = qualname(cls);
    return qualified.isEmpty() ? "Any"_string : written_name(qualified);
}

String python_stub_type_name(Type const& type) {
    if (Class_Generic const cls = type.toClass().unwrapOr()) {
        if (derives_from<Boxed_Generic>(cls) || derives_from<Class_Generic>(cls)) return "Any"_string;
        if (derives_from<I_Enum>(cls)) return written_name(qualname(cls));
        // Has to come before the general lookup below: a map in an annotation is a bare dict,
        // without its key and value types.
        if (derives_from<I_Map_Generic>(cls)) return "dict"_string;
    }
    String const name = PythonLanguage::nativeTypeName(type);
    return name.isEmpty() ? "Any"_string : written_name(name);
}

bool is_keyword(String const& name) { return PythonLanguage::keywords().contains(name); }

// ---- Signatures and docstrings

bool is_none_or_void_type(Type const& type) {
    // The test for emptiness comes first, so that only_part is asked only of a Type that has a
    // part.
    return type_parts_unsafe(type).empty() || is_class_of<None>(only_part(type));
}

String python_stub_signature(String const& name, Signature const& signature, I_Callable_Generic const& callable) {
    std::vector<Parameter> parameters = signature.parameter_vector();
    // An independent constructor lacks the self that Python expects. Putting it in front does not
    // disturb the defaults, because they are counted from the end.
    if (callable.isIndependent() && name == kConstructorName)
        parameters.emplace(parameters.begin(), "self"_string, Any::getType());
    size_t const defaults = signature.default_vector().size();

    string_builder text(u'(');
    for (size_t i = 0; i < parameters.size(); ++i) {
        Parameter const& parameter = parameters[i];
        if (i > 0) text.append(u", ");
        text.append(written_name(parameter.name()));
        // A parameter cannot be left out as a member can, so one called "from" becomes "from_".
        if (is_keyword(parameter.name())) text.append(u'_');
        bool const is_self = i == 0 && parameter.name() == "self";
        if (!is_self && !parameter.type().isUnconstrained())
            text.append(u": ").append(python_stub_type_name(parameter.type()));
        // Defaults belong to the last parameters. With three parameters and one default, index 2
        // gives 2 + 1 >= 3 and is marked, while index 1 gives 2 and is not.
        if (parameter.isOptional() || i + defaults >= parameters.size()) text.append(u" = ...");
    }
    text.append(u')');
    if (Type const result = signature.resultType(); !is_none_or_void_type(result))
        text.append(u" -> ").append(python_stub_type_name(result));
    return text.build();
}

// Builds a triple-quoted literal that the text cannot end early. Inner triple quotes are escaped
// before the loop, which then keeps those escapes as pairs.
String docstring(String const& doc) {
    std::string const text = doc.replaced(R"(""")"_string, R"(\"\"\")"_string).toStdString();
    std::string literal;
    for (char const *at = text.c_str(), *end = at + text.size(); at != end; ++at) {
        // Escapes stay, except those that Python may be unable to read. The text's end, a zero, counts among them.
        if (*at == '\\' && !std::strchr("NUux", at[1])) {
            // Copies the backslash and steps on, so that the character after it is copied below
            // without being examined. A doubled backslash thus stays a pair instead of its second
            // half starting a new escape.
            literal += *at++;
        } else if (*at == '\\' || (*at == '"' && at + 1 == end)) {
            literal += '\\';
        }
        literal += *at;
    }
    // Python source cannot hold zero bytes. They are replaced only after the loop, which would
    // have doubled the backslash of \x00.
    return String(R"(""")" + literal + R"(""")").replaced(u'\0', R"(\x00)"_string);
}

// ---- Ancestry

object_value_class const& generic_or_self(Class_Generic const& cls) {
    // A class made from a generic one is represented by that generic, any other class by itself.
    object_value_class const& object = class_object(cls);
    return object.generic_class() ? *object.generic_class() : object;
}

bool instantiates(Class_Generic const& cls, Class_Generic const& generic) {
    return class_object(cls).generic_class() == generic.get();
}

bool is_protocol(Class_Generic const& cls) {
    static constexpr std::array kProtocols{
        &I_Callable_Generic::definition,   &I_Iterable_Generic::definition,   &I_Iterator_Generic::definition,
        &I_Map_Generic::definition,        &I_MutableMap_Generic::definition, &I_MutableSequence_Generic::definition,
        &I_MutableSet_Generic::definition, &I_Sequence_Generic::definition,   &I_Set_Generic::definition,
        &I_Tuple_Generic::definition,
    };
    return std::ranges::any_of(kProtocols,
                               [&](native_class const* generic) { return is_made_from(class_object(cls), *generic); });
}

/// Whether naming `protocol` says all that naming `other` would.
bool covers(Class_Generic const& protocol, Class_Generic const& other) {
    // A protocol must not cover itself, or protocol_names, which compares each one with the whole
    // list, would drop it.
    if (protocol == other) return false;
    // For two classes made from the same generic, the comparison of generics below would hold in
    // both directions and remove both, so the concrete classes decide.
    if (&generic_or_self(protocol) == &generic_or_self(other)) return protocol.isAncestor(other);
    return generic_or_self(protocol).is_or_derives_from(generic_or_self(other));
}

// ---- The stub

/// A method of a protocol that Python knows under a name of its own.
struct special_method {
    // A row applies only to classes that have this protocol. Its declaration then stands in for
    // the generated name and parameter list, up to the arrow.
    builtin_class protocol;
    char const* name;
    char const* declaration;
    // If set, the result is written as the name of the class being described, not as the result
    // type in the method's signature.
    bool returns_own_class = false;
};

constexpr std::array kSpecialMethods{
    special_method{builtin_class::I_Callable, "call", "__call__(self, *args, **kwargs)"},
    special_method{builtin_class::I_Cloneable, "clone", "__copy__(self)", true},
    special_method{builtin_class::I_Cloneable, "deepClone", "__deepcopy__(self)", true},
    special_method{builtin_class::I_Iterator, "next", "__next__(self)"},
    special_method{builtin_class::I_Iterable, "iter", "__iter__(self)"},
};

// Good for one use: text_ is only ever appended to, which is why write() can be called only on an
// rvalue.
class class_stub {
public:
    // An enumeration goes by its qualified name here as in python_stub_type_name, so that
    // annotations match the declaration.
    class_stub(Class_Generic const& cls, int64_t minimum)
        : cls_(cls),
          minimum_(minimum),
          name_(derives_from<I_Enum>(cls) ? written_name(qualname(cls)) : python_stub_class_name(cls)) {}

    String write() && {
        write_heading();
        // Marks where the members begin. If nothing is added after it, pass supplies the statement
        // that a Python class body needs; after a docstring it is redundant but valid.
        size_t const heading_length = text_.size();
        write_constants();
        write_constructors();
        for (auto const& [name, method] : public_methods_of(cls_))
            if (name != kConstructorName) write_method_stub(written_name(name), method, false);
        for (auto const& [name, property] : public_properties_of(cls_))
            write_property_stub(written_name(name), property);
        if (text_.size() == heading_length) put("\tpass\n");
        return text_;
    }

private:
    bool is_partial() const noexcept { return minimum_ == Importance::PRIMARY; }
    // A keyword cannot follow def, so a member with such a name is left out whatever its
    // importance.
    bool omits(String const& name, int32_t importance) const { return importance < minimum_ || is_keyword(name); }

    template <class... Args>
    void put(char const* pattern, Args const&... values) {
        String const text = String::fromRawDataUnsafe(pattern).arg(values...);
        text_ += text.viewUtf8();
    }

    std::vector<String> base_names() const {
        auto const parents = collect_vector<Class_Generic>(cls_.parentClasses());
        std::vector<String> names;
        for (Class_Generic const& parent : parents) {
            // A generic parent is skipped when the class itself or another parent is made from it.
            // With both a generic list and a list of integers as parents, only the latter is
            // named.
            auto const is_made_of_parent = [&](Class_Generic const& other) { return instantiates(other, parent); };
            if (is_made_of_parent(cls_) || std::ranges::any_of(parents, is_made_of_parent)) continue;
            String const name = python_stub_class_name(parent);
            // Different parents can end up with the same Python name, for instance Any, and Python
            // rejects a class that lists a base twice.
            if (name != name_ && std::find(names.begin(), names.end(), name) == names.end()) names.push_back(name);
        }
        return names;
    }

    // Leaves only the most specific protocols, less those already visible as the class's own name
    // or as a base. The set orders the names and merges equal ones.
    std::set<String> protocol_names(std::vector<String> const& bases) const {
        auto protocols = collect_vector<Class_Generic>(cls_.ancestors());
        std::erase_if(protocols, std::not_fn(is_protocol));
        std::set<String> names;
        for (Class_Generic const& protocol : protocols)
            if (std::ranges::none_of(protocols, [&](Class_Generic const& other) { return covers(other, protocol); }))
                names.insert(python_stub_class_name(protocol));
        names.erase(name_);
        for (String const& base : bases) names.erase(base);
        return names;
    }

    void write_heading() {
        std::vector<String> const bases = base_names();
        put("class {}", name_);
        if (!bases.empty()) put("({})", joined_names(bases, ", ", std::identity()));
        put(is_partial() ? ": # @partial\n" : ":\n");
        // A comment is no statement, so the docstring written after it still comes first in the
        // class body and counts as the class's documentation.
        if (std::set<String> const protocols = protocol_names(bases); !protocols.empty())
            put("\t# Implements: {}\n", joined_names(protocols, ", ", std::identity()));
        if (String const doc = cls_.doc(); !doc.isEmpty()) put("\t{}\n", docstring(doc));
    }

    void write_constants() {
        if (!derives_from<I_Enum>(cls_) || cls_.isAbstract()) return;
        // Constants do not pass through omits(), so the minimum importance does not apply to them.
        for (I_Enum const& value : I_Enum::values(cls_)) put("\n\t{}: Self\n", written_name(value.name()));
    }

    void write_constructors() {
        if (cls_.isAbstract() || is_enumeration(cls_)) return;
        I_Callable_Generic const constructor = cls_.definedMethod(Any::$__init__).unwrapOr();
        if (Multimethod_Generic const multimethod = Multimethod_Generic::cast(constructor)) {
            auto const overloads = collect_vector<I_Callable<Any>>(multimethod.overloads());
            // Type checkers expect at least two variants under @overload, so a single one is
            // written as a plain method.
            for (auto const& overload : overloads) write_method_stub(kConstructorName, overload, overloads.size() > 1);
        } else if (constructor && constructor.parameterCount() + (constructor.isIndependent() ? 1 : 0) >= 2) {
            write_method_stub(kConstructorName, constructor, false);
        }
    }

    void write_method_stub(String const& name, I_Callable_Generic const& method, bool is_overload) {
        // Has to return before anything is written, or a stray @overload would attach itself to
        // the next member.
        if (omits(name, method.importanceLevel())) return;
        put(is_overload ? "\n\t@overload\n" : "\n");

        Signature const signature = bind_signature(method, cls_);
        // The name alone is not enough: "next" turns into __next__ only in a class that has
        // I_Iterator, and stays "next" elsewhere. A match ends the method here, without a
        // docstring.
        for (special_method const& special : kSpecialMethods)
            if (class_object(cls_).has(special.protocol) && name == special.name)
                return put("\tdef {} -> {}: ...\n", special.declaration,
                           special.returns_own_class ? name_ : python_stub_type_name(signature.resultType()));

        put("\tdef {}{}", name, python_stub_signature(name, signature, method));
        // The documentation is read from a CppCallable only; any other callable gets a body of
        // "...".
        CppCallable_Generic const documented = CppCallable_Generic::cast(method);
        write_body(documented ? documented.doc() : String());
    }

    void write_property_stub(String const& name, Property const& property) {
        if (omits(name, property.importanceLevel())) return;
        put("\n\t@property\n\tdef {}(self) -> {}", name,
            python_stub_type_name(bind_signature(property.getter(), cls_).resultType()));
        write_body(Property::$_doc.raw(property).asOr<String>());

        // The setter must follow the getter, because its decorator refers to the property that the
        // getter has just defined under the same name.
        if (I_Callable_Generic const setter = property.setter().unwrapOr())
            put("\n\t@{0}.setter\n\tdef {0}{1}: ...\n", name,
                python_stub_signature(name, bind_signature(setter, cls_), setter));
    }

    // A docstring is a statement, so a documented member needs no "..." after it.
    void write_body(String const& doc) {
        if (is_partial() || doc.isEmpty()) return put(": ...\n");
        put(":\n\t\t{}\n", docstring(doc));
    }

    Class_Generic const cls_;
    int64_t const minimum_;
    String const name_;
    // UTF-8 text to which every put() appends. Its length also tells write() whether the class has
    // a body.
    std::string text_;
};

}  // namespace

// getClass() must run before the class_stub is built, since its constructor already looks up the
// name of the class.
String generate_python_stubs(Class_Generic const& cls, Importance const& minimum) {
    PythonLanguage::getClass();  // Defining it gives the built-in classes their names.
    return class_stub(cls, minimum.value()).write();
}

}  // namespace quor
