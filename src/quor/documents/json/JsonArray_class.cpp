#include "quor/builtins/collections/derived_lists.h"
#include "quor/documents/json/json_classes.h"
#include "quor/documents/json/json_conversion.h"
#include "quor/documents/json/json_storage.h"

namespace quor {
namespace {

using namespace internal;

/// The argument of a member of `List` for that of a JsonArray: an item is converted, an index is not.
Any list_argument(Any const& item) {
    std::optional<JsonValue> converted = json_item_from(item);
    return converted ? Any(*std::move(converted)) : item;
}
int64_t list_argument(int64_t index) noexcept { return index; }

object_value_list::pointer storage_of(JsonArray const& array) {
    auto list = raw_list_value(array);
    return list ? list : throw error_no_json_storage();
}

/// A member of `List` whose items are converted as those of a JsonObject are. A value that cannot be converted is
/// refused, or not found.
template <auto Operation>
struct with_items;
template <class T, class... Parameters, T (list_editor::*Operation)(Parameters...) const>
struct with_items<Operation> {
    static T call(JsonArray const& self, Parameters... arguments) {
        auto const list = storage_of(self);
        return (list_editor(*list, self, kDerivedListRefusals).*Operation)(list_argument(arguments)...);
    }
};
template <class T, class Sequence, class... Parameters, T (Sequence::*Operation)(Parameters...) const>
    requires std::derived_from<List_Generic, Sequence>
struct with_items<Operation> {
    static T call(JsonArray const& self, Parameters... arguments) {
        return (as_handle<List_Generic>(storage_of(self)).*Operation)(list_argument(arguments)...);
    }
};

struct JsonArray_Impl {
    static JsonArray init(JsonArray const& self, Union<I_Iterable<JsonValue>, None, String> const& from) {
        if (from) self.swap(constructed_from<JsonArray>(from)).unwrap();
        return self;
    }

    static constexpr auto compare = compare_json_container<JsonArray, raw_list_value>;
};

void document_conversions(class_builder& c) {
    auto const [convert, from, parse, print] = define_conversions<JsonArray>(c);
    convert.example_cpp("const JsonArray arr;\nconst auto s = arr.tryConvertTo<String>();")
        .example_js("quor.JsonArray.tryConvertTo( [], quor.String )")
        .example_py("quor.JsonArray([]).tryConvertTo( quor.String )");
    from.example_cpp(R"(const auto arr = JsonArray::tryFrom( "[]"_string ).unwrap().unwrap();)")
        .example_js_py("quor.JsonArray.tryFrom( '[]' )");
    parse.doc("Returns 'JsonArray' instance if the string contains valid JSON document with array.")
        .example_cpp(R"(JsonArray::fromString( "[]"_string );)")
        .example_js_py("quor.JsonArray.fromString('[]')");
    print.doc("Converts an object to a JSON string.")
        .example_cpp("JsonArray().toString();")
        .example_js("quor.JsonArray.toString([])")
        .example_py("quor.JsonArray().toString()");
}

void define_list_members(class_builder& c) {
    c.method<&JsonArray::toString>(Any::$__display__).defaults(0).overrides<List_Generic>();
    c.method<&JsonArray::clone>(I_Cloneable::$clone, "self")
        .overrides<List_Generic>()
        .example_cpp("const JsonArray arr;\nconst auto c = arr.clone();")
        .example_js("quor.JsonArray.clone([])")
        .example_py("quor.JsonArray([]).clone()");
    c.method<&JsonArray::deepClone>(I_Cloneable::$deepClone, "self")
        .overrides<List_Generic>()
        .example_cpp("const JsonArray arr;\nconst auto c = arr.deepClone();")
        .example_js("quor.JsonArray.deepClone([])")
        .example_py("quor.JsonArray([]).deepClone()");
    c.method<&JsonArray::swap>(List_Generic::$swap, "self, other")
        .overrides<List_Generic>()
        .example_cpp("const JsonArray arr { 1, 2 };\narr.swap( JsonArray() );")
        .example_py("a = quor.JsonArray([])\na.swap([1, 2])\nreturn a");
}

void define_item_members(class_builder& c) {
    using Parent = List_Generic;
    c.method<&with_items<&list_editor::append>::call>("append", "( self, obj: JsonValue ) -> Error?")
        .overrides<Parent>();
    c.method<&with_items<&list_editor::append_at>::call>("appendAt",
                                                         "( self, index: Integer, obj: JsonValue ) -> Error?")
        .overrides<Parent>();
    c.method<&with_items<&list_editor::set>::call>("set", "( self, index: Integer, obj: JsonValue ) -> Error?")
        .overrides<Parent>();
    c.method<&with_items<&list_editor::remove_all>::call>("removeAll", "( self, obj: JsonValue ) -> Integer")
        .overrides<Parent>();
    c.method<&with_items<&list_editor::remove_one>::call>("removeOne", "( self, obj: JsonValue ) -> Boolean")
        .overrides<Parent>();
    c.method<&with_items<&Parent::contains>::call>("contains").overrides<Parent>();
    c.method<&with_items<&Parent::count>::call>("count").overrides<Parent>();
    c.method<&with_items<&Parent::indexOf>::call>("indexOf").overrides<Parent>().defaults(0);
    c.method<&with_items<&Parent::lastIndexOf>::call>("lastIndexOf").overrides<Parent>().defaults(-1);
}

void define_json_array(class_builder& c) {
    c.parent_module("quor").extends<List<JsonValue>>();
    c.doc("List of JSON values.")
        .example_cpp(R"(const auto s = JsonArray({ "A"_string, 1. }).toString();)")
        .example_js(R"(quor.JsonArray('["A", 123]').toString())")
        .example_py(R"(quor.JsonArray(["A", 123]).toString())");

    c.method<JsonArray_Impl::compare>(Any::$__compare__, "self, other");
    c.method<&JsonArray_Impl::init>(Any::$__init__, "self, from")
        .defaults(None())
        .example_cpp(R"(const JsonArray obj { "A"_string, 1. };)")
        .example_js(R"(quor.JsonArray('["A", 123]'))")
        .example_py(R"(quor.JsonArray(["A", 123]))");
    document_conversions(c);
    define_list_members(c);
    define_item_members(c);
}

}  // namespace

constinit native_class JsonArray::definition{
    kCast, {.name = "JsonArray", .define = define_json_array, .print_beginning = &print_json_beginning}};

}  // namespace quor
