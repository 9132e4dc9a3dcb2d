#pragma once

#include <memory>

#include "QMX/publ/Values/Texts/I_ValueJson.h"
#include "QMX/publ/Values/Texts/Value_Text.h"

namespace qmx {

class Json;

/// A text value that holds a JSON document. `put_String` refuses any other text with `xValueError` and changes
/// nothing. Only the text is kept: every operation on a path parses it, and every edit prints it anew.
class Value_JSON_null : public Extends<Value_text_null, I_ValueJson> {
public:
    using Extends::Extends;
    Value_JSON_null() = default;
    Value_JSON_null(Value_JSON_null const& other);

    I_Value_Ptr Clone(bool copyData) const override;
    unsigned int get_Type() const override;

    using Value_text_null::put_String;
    void put_String(UChar const* begin, UChar const* end = nullptr) override;
    void put_String(char const* begin, char const* end, I_Converter* converter) override;

    bool isValid() const override;
    String get_JsonValue(String key) const override;
    String get_JsonValue(Path path) const override;
    void set_Value(String key, I_Value_Ptr value, bool add) override;
    void set_Value(Path path, I_Value_Ptr value, bool add) override;
    void insert_Value(String key, I_Value_Ptr value) override;
    void insert_Value(Path path, I_Value_Ptr value) override;
    I_Value_Ptr get_Value(String key) const override;
    I_Value_Ptr get_Value(Path path) const override;
    unsigned int get_Type(String key) const override;
    unsigned int get_Type(Path path) const override;
    void remove_Value(String key) override;
    void remove_Value(Path path) override;
    int get_ArraySize(String key) const override;
    int get_ArraySize(Path path) const override;
    I_Value_Ptr get_ValueFromArray(String key, int index) const override;
    I_Value_Ptr get_ValueFromArray(Path path, int index) const override;
    void insert_ValueToArray(String key, I_Value_Ptr value) override;
    void insert_ValueToArray(Path path, I_Value_Ptr value) override;

    /// Whether the whole text is one JSON document.
    static bool CheckIsValid(String const& text);
    /// The path that a single key stands for.
    static Path KeyToArray(String const& key);
    /// A JSON value's own text; the JSON form of any other value, and null for none.
    static String Value2JsonString(I_Value_Ptr value);

protected:
    /// The empty text is no document: it is what a NULL value sends.
    void StoreEmptyText() override;

private:
    std::unique_ptr<Json> ReadInternalBufferToJson() const;
    void SetInternalBufferViaJson(std::unique_ptr<Json>&& document);
    /// A copy of the item at the path; an empty document when there is none.
    std::unique_ptr<Json> ItemAt(Path path) const;
};

}  // namespace qmx
