// The foundation's JSON: the in-place reader, documents, and the values that hold them.

#include <cstring>
#include <vector>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Util_classes/Json/Json.h"
#include "QMX/publ/Util_classes/Readers/json_parse.h"
#include "QMX/publ/Values/Conversion/LiteralText.h"
#include "QMX/publ/Values/Texts/Value_JSON.h"
#include "QMX/publ/Values/toValue.h"
#include "fuzz/support/target.h"

using namespace qmx;

namespace fuzz {
namespace {

/// The bytes of all strings and keys in the tree.
size_t text_size(JsonValue value) {
    size_t size = value.tag() == JsonTag::kString ? std::strlen(value.text()) : 0;
    if (value.tag() == JsonTag::kArray) {
        for (JsonNode const* element = value.elements(); element; element = element->next)
            size += text_size(element->value);
    }
    if (value.tag() == JsonTag::kObject) {
        for (JsonMember const* member = value.members(); member; member = member->NextMember())
            size += std::strlen(member->key) + text_size(member->value);
    }
    return size;
}

int read_in_place(std::string_view input) {
    std::vector<char> text(input.size() + 1);
    input.copy(text.data(), input.size());

    JsonAllocator allocator;
    JsonValue value;
    char* end = nullptr;
    int const status = json_parse(text.data(), &end, &value, allocator);
    require(end >= &text.front() && end <= &text.back());
    if (status != kJsonOk) return status;

    require(text_size(value) < input.size());
    String simple;
    GetSimpleValue(value, "key", simple);
    return status;
}

void read_document(Json const& document) {
    int const status = read_in_place(document.PrintUnformatted().getBufferA());
    require(status == kJsonOk || status == kJsonTooDeep);

    document.get_Matrix("key");
    document.get_Strings_Matrix("key");
    for (bool const variantItems : {false, true}) {
        if (I_Value_Ptr const value = document.get_Value(variantItems))
            require(Value_JSON_null::CheckIsValid(LiteralText(value->get_Type(), value.get(), kJsonForm)));
    }
}

/// No edit leaves a text that is not JSON.
void edit_value(String const& text) {
    auto const value = make_smart<Value_JSON_null>();
    if (!succeeds<xValueError>([&] { value->put_String(text); })) return;

    for (char const* const key : {"key", "1"}) {
        value->insert_ValueToArray(String(key), value->get_Value(String(key)));
        value->insert_Value(String(key), value->get_ValueFromArray(String(key), 0));
        value->set_Value(String(key), toValue_llong(1), true);
        value->remove_Value(String(key));
    }
    require(Value_JSON_null::CheckIsValid(value->get_String()));
}

}  // namespace

void run(std::string_view input) {
    read_in_place(input);
    if (Json const document(std::string(input).c_str()); document.isValid()) read_document(document);
    edit_value(String(input));
}

}  // namespace fuzz
