#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/type/Type.h"
#include "quor/documents/json/json_classes.h"
#include "quor/documents/json/json_storage.h"

namespace quor {
namespace {

using namespace internal;

struct JsonObject_Impl {
    static Result<None> init(JsonObject const& self,
                             json_source<Union<I_Map<String, JsonValue>, None, String>> const& from) {
        if (!raw_json_members(self)) JsonObject::$_pairs.store(self, new_json_members());
        return from ? self.swap(constructed_from<JsonObject>(from)) : self.clear();
    }

    static void freeze(JsonObject const& self) {
        if (auto const members = raw_json_members(self)) members->freeze();
    }

    /// Sets all of the pairs or none.
    static Result<None> extend(JsonObject const& self, I_Map<I_Immutable, Any> const& pairs) {
        JsonObject const converted;
        if (Result<None> const outcome = set_each(converted, pairs); outcome.isError()) return outcome;
        auto const members = raw_json_members(self);
        if (!members) return error_no_json_storage();
        return unless_frozen(members->extend(raw_json_members(converted)->take_items_unsafe()));
    }

    /// Unlike the C++ method, refuses a frozen object, as a script would take None for a success.
    static Result<JsonValue> remove(JsonObject const& self, String const& key) {
        auto const members = raw_json_members(self);
        if (members && members->is_frozen() && self.contains(key)) return Error::frozen();
        return self.remove(key);
    }

    static constexpr auto compare = compare_json_container<JsonObject, raw_json_members>;
    static constexpr JsonValue (JsonObject::*get)(String const&, JsonValue const&) const = &JsonObject::get;
};

/// A C++ example that starts with an object of one member.
String with_sample(char const* statement) {
    return "{}\n{}"_string.arg(R"(const JsonObject obj({{ "A"_string, true }});)", statement);
}

void document_conversions(class_builder& c) {
    auto const [convert, from, parse, print] = define_conversions<JsonObject>(c);
    convert.example_cpp("const JsonObject obj;\nconst auto s = obj.tryConvertTo<String>();")
        .example_js("quor.JsonObject.tryConvertTo( {}, quor.String )")
        .example_py("quor.JsonObject({}).tryConvertTo( quor.String )");
    from.example_cpp(R"(const auto obj = JsonObject::tryFrom( "{}"_string ).unwrap().unwrap();)")
        .example_js_py("quor.JsonObject.tryFrom( '{}' )");
    parse.doc("Returns 'JsonObject' instance if the string contains valid JSON document with object.")
        .example_cpp(R"(JsonObject::fromString( "{}"_string );)")
        .example_js_py("quor.JsonObject.fromString('{}')");
    print.doc("Converts an object to a JSON string.")
        .example_cpp("JsonObject().toString();")
        .example_js("quor.JsonObject.toString({})")
        .example_py("quor.JsonObject().toString()");
}

void define_copying(class_builder& c) {
    c.method<&JsonObject::clone>(I_Cloneable::$clone)
        .overrides<I_Cloneable>()
        .example_cpp("const JsonObject obj;\nconst auto c = obj.copy();")
        .example_js("quor.JsonObject.clone({})")
        .example_py("quor.JsonObject({}).clone()");
    c.method<&JsonObject::deepClone>(I_Cloneable::$deepClone)
        .overrides<I_Cloneable>()
        .example_cpp("const JsonObject obj;\nconst auto c = obj.deepClone();")
        .example_js("quor.JsonObject.deepClone({})")
        .example_py("quor.JsonObject({}).deepClone()");
}

void define_map_methods(class_builder& c) {
    using Parent = I_MutableMap_Generic;
    c.method<&JsonObject::clear>(Parent::$clear)
        .overrides<Parent>()
        .example_cpp(with_sample("obj.clear();"))
        .example_py("obj = quor.JsonObject({'A': True})\nobj.clear()\nreturn obj");
    c.method<&JsonObject::contains>(Parent::$contains, "self, key")
        .overrides<Parent>()
        .example_cpp(with_sample(R"(obj.contains( "A"_bytea );)"))
        .example_js("quor.JsonObject.contains({'A': true}, 'A')")
        .example_py("quor.JsonObject({'A': True}).contains('A')");
    c.method<&JsonObject_Impl::extend>(Parent::$extend).overrides<Parent>();
    c.method<JsonObject_Impl::get>(Parent::$get, "self, key, def")
        .overrides<Parent>()
        .defaults(None())
        .example_cpp(with_sample(R"(obj.get( "A"_string );)"))
        .example_js("quor.JsonObject.get({'A': true}, 'A')")
        .example_py("quor.JsonObject({'A': True})[ 'A' ]");
    c.method<&JsonObject_Impl::remove>(Parent::$remove, "self, key")
        .overrides<Parent>()
        .example_cpp(with_sample(R"(obj.remove( "A"_string );)"))
        .example_py("obj = quor.JsonObject({'A': True})\nobj.remove('A')\nreturn obj");
    c.method<&JsonObject::set>(Parent::$set, "self, key, value")
        .overrides<Parent>()
        .example_cpp(with_sample(R"(obj.set( "A"_string, false );)"))
        .example_py("obj = quor.JsonObject({'A': True})\nobj['A'] = False\nreturn obj");
}

void define_map_properties(class_builder& c) {
    using Parent = I_Map_Generic;
    c.property<&JsonObject::empty>(Parent::$$__isEmpty__)
        .overrides<Parent>()
        .example_cpp("const JsonObject obj;\nobj.isEmpty();")
        .example_js("quor.JsonObject.isEmpty({})")
        .example_py("quor.JsonObject({}).isEmpty");
    c.property<&JsonObject::keys>(Parent::$$keys)
        .overrides<Parent>()
        .example_cpp(with_sample("obj.keys();"))
        .example_js("quor.JsonObject.keys({'A': true})")
        .example_py("quor.JsonObject({'A': True}).keys");
    c.property(Parent::$$keysType)
        .overrides<Parent>()
        .constant(String::getType())
        .example_cpp("JsonObject().keysType();")
        .example_py("quor.JsonObject().keysType");
    c.property<&JsonObject::length>(Parent::$$__len__)
        .overrides<Parent>()
        .example_cpp(with_sample("obj.length();"))
        .example_js("quor.JsonObject.length({'A': true})")
        .example_py("quor.JsonObject({'A': True}).length");
    c.property<&JsonObject::values>(Parent::$$values)
        .overrides<Parent>()
        .example_cpp(with_sample("obj.values();"))
        .example_js("quor.JsonObject.values({'A': true})")
        .example_py("quor.JsonObject({'A': True}).values");
    c.property(Parent::$$valuesType)
        .overrides<Parent>()
        .constant(JsonValue::getType())
        .example_cpp("JsonObject().valuesType();")
        .example_py("quor.JsonObject().valuesType");
}

void define_json_object(class_builder& c) {
    // First, so that the sequence classes get the Type JsonValue itself, with its name and its coercion. The map's
    // pairs would instantiate them with a plain union that equals it.
    List<JsonValue>::getClass();

    c.parent_module("quor").extends<I_Cloneable, I_MutableMap<String, JsonValue>>();
    c.doc("Class that wraps a JSON object.")
        .example_cpp(R"(const JsonObject obj {{ "A"_string, 1. }}; print( obj );)")
        .example_js("quor.JsonObject( {'A': 123, 'B': [true]} )")
        .example_py(R"(quor.JsonObject( {"A": 123, "B": [True]} ))");
    c.field(JsonObject::$_pairs).persistent().holds_items();

    c.method<JsonObject_Impl::compare>(Any::$__compare__, "self, other");
    c.method<&display_json<JsonObject>>(Any::$__display__);
    c.method<&JsonObject_Impl::freeze>(Any::$__freeze__);
    c.method<&JsonObject_Impl::init>(Any::$__init__, "self, from")
        .defaults(None())
        .example_cpp(R"(const JsonObject obj {{ "A"_string, 1. }};)")
        .example_js_py(R"(quor.JsonObject('{"A": 123, "B": [true]}'))");
    document_conversions(c);
    define_copying(c);
    define_map_methods(c);
    define_map_properties(c);
}

}  // namespace

constinit native_class JsonObject::definition{
    kCast, {.name = "JsonObject", .define = define_json_object, .print_beginning = &print_json_beginning}};

}  // namespace quor
