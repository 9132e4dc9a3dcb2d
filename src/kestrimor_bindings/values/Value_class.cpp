#include "quor/builtins/scalars/value_class.h"
#include "kestrimor_bindings/frame/engine_member.h"
#include "kestrimor_bindings/values/Value.h"
#include "kestrimor_bindings/values/examples.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using internal::class_builder;
using qmx::I_Value;

template <auto Member>
constexpr auto engine = engine_member<&Value::inTurn, Member>;

struct Value_Impl {
    static constexpr char kInitSignature[] =
        "( from: None | Boolean | ByteArray | Decimal | Float | Integer | String | Date | DateTime | Time | "
        "JsonDocument | I_Map<String, JsonValue> | I_Iterable<JsonValue> ) -> Value";

    /// Takes the argument as it is: coercion to the declared type would make a Boolean of any object.
    static Result<Value> init(Any const& from) {
        if (Error const error = Error::cast(from)) return error;
        if (Option<Value> const value = Value::tryFrom(from)) return value.unwrap();
        return invalid_argument(from);
    }

    static Option<Value> tryFrom(Any const& value, Option<Class_Generic> const&) { return Value::tryFrom(value); }
    static Any tryConvertTo(Value const& self, Class_Generic const& cls) { return self.tryConvertTo(cls); }

    static Ordering compare(Value const& self, Any const& other) {
        if (Value const value = Value::cast(other)) {
            std::optional<int> const order = self.order(value);
            return order ? internal::to_ordering(*order <=> 0) : Ordering(Ordering::UNORDERED);
        }
        Any const plain = self.toScriptValue();
        return compare_objects(Value::cast(plain) ? Any(self.asString()) : plain, other);
    }

    static quor::String display(Value const& self) { return "{}: {}"_string.arg(self.typeString(), self.asString()); }
};

void define_special_methods(class_builder& c) {
    c.method<&Value_Impl::compare>(Any::$__compare__);
    c.method<&Value_Impl::display>(Any::$__display__);
    c.method<&Value_Impl::init>(Any::$__init__, Value_Impl::kInitSignature)
        .independent()
        .defaults(None())
        .doc("Constructs 'Value' instance from string, number, boolean or compatible object.")
        .example_cpp("const Value v(123);")
        .example_js("kestrimor.Value({\"A\": 123, \"B\": [false, true]})")
        .example_py("kestrimor.Value({'A': 123, 'B': [False, True]})");
    with_examples(c.method<&Value_Impl::tryConvertTo>(Any::$__tryConvertTo__), "Value(123).tryConvertTo<String>();",
                  "kestrimor.Value(123).tryConvertTo(quor.String)");
    with_examples(c.method<&Value_Impl::tryFrom>(Any::$__tryFrom__).independent().defaults(None()),
                  "const auto v = Value::tryFrom(123).unwrap();", "kestrimor.Value.tryFrom([1, 2])");
}

void define_methods(class_builder& c) {
    auto const changing = [](char const* call) { return std::string("v = kestrimor.Value(123)\nv.") + call; };

    with_examples(c.method<static_cast<void (Value::*)(Value const&) const>(&Value::assign)>("assign", "self, other"),
                  "const Value v(123);\nv.assign(u\"234\"_string);", changing("assign('234')"), "v")
        .doc("Assigns value. Converts type if needed.\nIf conversion is not possible then value becomes null.");
    with_examples(c.method<&Value::asBoolean>("asBoolean"), "Value(123).asBoolean();",
                  "kestrimor.Value(123).asBoolean()")
        .doc("Returns a boolean representation of value.");
    with_examples(c.method<&Value::asBytes>("asBytes", "self, limit").defaults(-1), "Value(true).asBytes();",
                  "kestrimor.Value(true).asBytes()")
        .doc("Returns raw data of value.");
    with_examples(c.method<&Value::asDouble>("asDouble"), "Value(123).asDouble();", "kestrimor.Value(123).asDouble()")
        .doc("Returns an float number representation of value.");
    with_examples(c.method<&Value::asLLong>("asLLong"), "Value(u\"123\"_string).asLLong();",
                  "kestrimor.Value('123').asLLong()")
        .doc("Returns an integer number representation of value.");
    with_examples(c.method<&Value::asString>("asString", "self, limit").defaults(-1), "Value(123).asString();",
                  "kestrimor.Value(123).asString()")
        .doc("Returns a string representation of value.");
    with_examples(c.method<&Value::clone>("clone", "self, copyData").defaults(true), "Value(123).clone(false);",
                  "kestrimor.Value(123).clone(false)")
        .doc("Virtual constructor. If copyData is TRUE then we have virtual copy-ctor.");
    with_examples(c.method<&Value::compare>("compare", "self, other, compareType"), "Value v(123).compare(123);",
                  "kestrimor.Value(123).compare(123)")
        .defaults(COMPARE_TYPE(qmx::NatureCompare))
        .doc(
            "Compare this value with other value of the same type.\nReturns 0 if values are equal.\n"
            "Returns >0 if this value > inOther.\nReturns <0 if this value < inOther.");
    with_examples(c.method<static_cast<void (Value::*)(bool) const>(&Value::setBoolean)>("setBoolean", "self, value"),
                  "const Value v(123);\nv.setBoolean(true);", changing("setBoolean(true)"), "v")
        .doc("Sets the value from boolean.");
    c.method<&Value::setBytes>("setBytes", "self, value")
        .doc("Sets the value from array of bytes.")
        .example_cpp("const Value v(\"ABC\"_bytes);\nv.setBytes(\"DEF\"_bytes);")
        .example_js("v = kestrimor.Value(new ArrayBuffer(2))\nv.setBytes(new ArrayBuffer(4))\nv")
        .example_py("v = kestrimor.Value(b'ABC')\nv.setBytes(b'DEF')\nreturn v");
    with_examples(c.method<&Value::setDouble>("setDouble", "self, value"), "const Value v(123);\nv.setDouble(200.5);",
                  changing("setDouble(200.5)"), "v")
        .doc("Sets the value from float number.");
    with_examples(c.method<&Value::setLLong>("setLLong", "self, value"), "const Value v(123);\nv.setLLong(200);",
                  changing("setLLong(200)"), "v")
        .doc("Sets the value from integer number.");
    with_examples(c.method<&Value::setString>("setString", "self, str"),
                  "const Value v(123);\nv.setString(u\"200\"_bytea);", changing("setString('200')"), "v")
        .doc("Sets the value from string.");
    with_examples(c.method<static_cast<Any (Value::*)() const>(&Value::toScriptValue)>("toScriptValue"),
                  "Value v(123).toScriptValue();", "kestrimor.Value(123).toScriptValue()")
        .doc("Converts to a script value. If none conversion - returns itself.");
    with_examples(c.method<&Value::typeString>("typeString", "self, locale").defaults("en_US"),
                  "Value(123).typeString();", "kestrimor.Value(123).typeString()")
        .doc("Returns type string of the value.");
}

void define_properties(class_builder& c) {
    auto const describe = [](internal::property_builder& property, char const* doc) {
        property.doc(quor::String(doc))
            .example_cpp("Value(123).{}();"_string.arg(property.name()))
            .example_js_py("kestrimor.Value(123).{}"_string.arg(property.name()));
    };
    describe(c.property<engine<&I_Value::get_Allocated>, &Value::setAllocated>("allocated"),
             "The maximal size of value in bytes. For String values include zero end byte(s). It is >= get_Length().");
    describe(c.property<engine<&I_Value::get_ByteLength>, &Value::setByteLength>("byteLength"),
             "Length in bytes of the _CURRENT_ value.");
    describe(c.property<&Value::category>("category"), "Type of the value.");
    describe(c.property<engine<&I_Value::get_CompareType>, engine<&I_Value::put_CompareType>>("compareType"),
             "Relevant for string_value (used in KeyValue's keys).");
    describe(c.property<&Value::isNullable>("isNullable"), "TRUE if the value is nullable.");
    describe(c.property<&Value::isNull, &Value::setIsNull>("isNull"), "TRUE if the value is null.");
    describe(c.property<engine<&I_Value::get_Length>>("length"),
             "Length (in chars) of value's string representation. Works for numeric types also");
    describe(c.property<engine<&I_Value::get_MaxChars>>("maxChars"),
             "Maximal possible length of string representation for this value type. Works for numeric types also.");
    describe(c.property<engine<&I_Value::get_StorageSize>>("storageSize"),
             "Size in bytes which this value uses when it is stored in a storage (e.g. disk file).It have sense only "
             "for FIXED SIZE values.\nFor most values it is equal to 'allocated'.");
    describe(c.property<&Value::type>("type"), "Type of the value.");
}

void define_class(class_builder& c) {
    c.parent_module(kModule)
        .extends<I_RuntimeOnly>()
        .doc(
            "This class can be considered as a VARIANT class that can keep value of any kind.\n"
            "An Instance of this class know its type and size.")
        .example_cpp("const Value v(123);\nconst auto s = v.asString();")
        .example_js("kestrimor.Value(new Date())")
        .example_py("import datetime\nreturn kestrimor.Value(datetime.datetime.now())");
    define_special_methods(c);
    define_methods(c);
    define_properties(c);
    c.field(Value::$_value).doc("Wrapped QMX:I_Value_Ptr, must be not NULL.");
}

void define_module_doc(internal::module_builder& m) {
    m.property("doc").constant(
        "KestrimorDB is a powerful, object-relational database technology that is highly optimized for query speed. "
        "KestrimorDB ZMT is available for all major development environments.");
}

internal::class_registration const registrations[] = {
    internal::class_registration(COMPARE_TYPE::definition), internal::class_registration(VALUE_CATEGORY::definition),
    internal::class_registration(VALUE_TYPE::definition), internal::class_registration(Value::definition)};
internal::module_registration const doc_registration(kModule, define_module_doc, internal::INIT_PROPERTIES);

}  // namespace

constinit internal::native_class Value::definition{kCast, {.name = "Value", .define = define_class}};

void delete_scalar_methods(class_builder& c) {
    c.methods_delete<Value>({"asBoolean", "asBytes", "asDouble", "asLLong", "asString", "setBoolean", "setBytes",
                             "setDouble", "setLLong", "setString"});
}

}  // namespace quor::kestrimor
