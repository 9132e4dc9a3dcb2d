#include "quor/documents/json/json_classes.h"

namespace quor {
namespace {

using namespace internal;

struct JsonDocument_Impl {
    static JsonDocument init(json_source<Union<I_Map<String, JsonValue>, I_Iterable<JsonValue>, String>> const& from) {
        return constructed_from<JsonDocument>(from);
    }

    static Ordering compare(JsonDocument const& self, Any const& other) {
        JsonValue const container = self.container();
        return container ? compare_objects(container, other) : Ordering(compare_identities(self, other));
    }

    static Any tryConvertTo(JsonDocument const& self, Class_Generic const& target) {
        if (target == JsonArray::getClass()) return self.array();
        if (target == JsonObject::getClass()) return self.object();
        return convert_to_text(self, target);
    }
};

void document_conversions(class_builder& c) {
    auto const [convert, from, parse, print] = define_conversions<JsonDocument, &JsonDocument_Impl::tryConvertTo>(c);
    convert.doc("Converts to String, JsonArray, or JsonObject.")
        .example_cpp("const JsonDocument doc( JsonArray() );\nconst auto s = doc.tryConvertTo<String>();")
        .example_js("quor.JsonDocument.tryConvertTo( {}, quor.String )")
        .example_py("quor.JsonDocument({}).tryConvertTo( quor.String )");
    from.example_cpp(R"(const auto doc = JsonDocument::tryFrom( "{}"_string ).unwrap().unwrap();)")
        .example_js("quor.JsonDocument.tryFrom( '[]' )")
        .example_py("quor.JsonDocument.tryFrom( '{}' )");
    parse.doc("Returns 'JsonDocument' instance if the string contains valid JSON document.")
        .example_cpp(R"(const auto doc = JsonDocument::fromString( "[]"_string ).unwrap();)")
        .example_js_py("quor.JsonDocument.fromString('[]')");
    print.doc("Converts the document to a JSON string.")
        .example_cpp("JsonDocument( JsonArray({ 1. }) ).toString();")
        .example_js("quor.JsonDocument.toString([])")
        .example_py("quor.JsonDocument('{}').toString()");
}

void define_copying(class_builder& c) {
    c.method<&JsonDocument::clone>(I_Cloneable::$clone)
        .overrides<I_Cloneable>()
        .doc("Creates new document, shares internal data.")
        .example_cpp("const JsonDocument doc( JsonArray() );\nconst auto c = doc.clone();")
        .example_js("quor.JsonDocument.clone({})")
        .example_py("quor.JsonDocument({}).clone()");
    c.method<&JsonDocument::deepClone>(I_Cloneable::$deepClone)
        .overrides<I_Cloneable>()
        .doc("Creates new document with deep copied data.")
        .example_cpp("const JsonDocument doc( JsonArray() );\nconst auto c = doc.deepClone();")
        .example_js("quor.JsonDocument.deepClone({})")
        .example_py("quor.JsonDocument({}).deepClone()");
}

void define_json_document(class_builder& c) {
    c.parent_module("quor").extends<I_Cloneable>();
    c.doc("Class that wraps a JSON document.")
        .example_cpp("const auto s = JsonDocument( JsonArray({ 1, 2, 3 }) ).toString();")
        .example_js(R"(quor.JsonDocument.toString({"A": [1, 2, 3]}))")
        .example_py("quor.JsonDocument([1, 2, 3]).toString()");
    c.field(JsonDocument::$_array).persistent();
    c.field(JsonDocument::$_object).persistent();

    c.method<&JsonDocument_Impl::compare>(Any::$__compare__, "self, other");
    c.method<&display_json<JsonDocument>>(Any::$__display__);
    c.method<&JsonDocument_Impl::init>(Any::$__init__, "from")
        .independent()
        .example_cpp("const JsonDocument doc( JsonArray({ 1, 2, 3 }) );")
        .example_js("quor.JsonDocument('[1, 2, 3]')")
        .example_py("quor.JsonDocument([1, 2, 3])");
    document_conversions(c);
    define_copying(c);

    c.property("array")
        .get(JsonDocument::$_array)
        .doc("Array contained in the document.")
        .example_cpp("const JsonDocument doc( JsonArray() );\ndoc.array();")
        .example_py("quor.JsonDocument([]).array");
    c.property("object")
        .get(JsonDocument::$_object)
        .doc("Object contained in the document.")
        .example_cpp("const JsonDocument doc( JsonObject() );\ndoc.object();")
        .example_py("quor.JsonDocument({}).object");
}

}  // namespace

constinit native_class JsonDocument::definition{
    kCast, {.name = "JsonDocument", .define = define_json_document, .print_beginning = &print_json_beginning}};

}  // namespace quor
