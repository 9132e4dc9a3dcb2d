#pragma once

#include <memory>
#include <string>

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Values/I_Value.h"

struct cJSON;

namespace qmx {

/// A JSON document, or none. Bad JSON never throws: it leaves the document empty, and every getter of an empty
/// document answers empty. Whatever is added to a document or taken from it is a deep copy.
///
/// A path has one key a level: a member name or an array index from 0 in decimal. A name in another ASCII letter case
/// serves where none is exact. No path, like one without keys, names the root.
///
/// What is not edited keeps its value, also where a double would not hold it. In the tree, such a number is a raw item
/// with both its text and the nearest double.
class Json {
public:
    enum Kind : unsigned int {
        kFalse = 0,  ///< Also the kind of an empty document.
        kTrue = 1,
        kNull = 2,
        kNumber = 3,
        kString = 4,
        kArray = 5,
        kObject = 6,
        kReference = 7,
        kConstantName = 8,
    };

    using Path = smart_ptr<ArrayOfStrings>;
    using Values = ArrayOfSmartPtrs<I_Value_Ptr>;
    using ValueRows = ArrayOfSmartPtrs<smart_ptr<Values>>;
    using StringRows = ArrayOfSmartPtrs<smart_ptr<ArrayOfStrings>>;

    Json() = default;
    /// Parses UTF-8 text, all of which must be one document.
    explicit Json(char const* text);
    /// Whether a document made of the text would be valid; faster than making it.
    static bool IsDocument(char const* text);

    /// Start anew with an empty object or array.
    void CreateObject();
    void CreateArray();

    bool isValid() const { return mRoot != nullptr; }
    /// The text from where parsing failed; empty when it did not.
    String get_ErrorStr() const;
    Kind get_Type() const;
    /// The number of the root's elements or members.
    int get_ArraySize() const;

    /// At most `maxChars` bytes of the text, with or without indentation; all when the limit is negative.
    String Print(int maxChars = -1) const;
    String PrintUnformatted(int maxChars = -1) const;

    // Parts of the document; null when there is no such item.

    std::unique_ptr<Json> get_Object(Path path) const;
    std::unique_ptr<Json> get_ArrayItem(int index) const;
    std::unique_ptr<Json> get_ObjectItem(String const& key) const;
    /// The item itself, borrowed; with `parentOnly`, the one to which the last key applies.
    cJSON* get_ObjectByPath_cJSON(Path path, bool parentOnly) const;

    // Editing. A path whose parent is missing, or is neither array nor object, changes nothing.

    /// Inserts an element, at the end when the index is past it, or adds a member that is missing. An empty
    /// document becomes the item.
    void InsertValue(Json const* item, Path path);
    /// Replaces an element or a member. An empty document, like one that the path names, becomes the item.
    void SetValue(Json const* item, Path path, bool addMissing);
    void RemoveValue(Path path);

    /// Add to the root. No item, or an empty one, is added as the empty string.
    void AddItemToObject(char const* key, Json const* item);
    void AddNullToObject(char const* key);
    void AddItemToArray(Json const* item);
    void AddNullItemToArray();

    // The document as values

    /// The text of a member of the root; empty unless it is a string.
    String get_JsonValue(char const* key) const;
    I_Value_Ptr get_Value(bool variantItems) const;
    /// The rows of a member of the root that is an array of arrays; a flat array is the only row.
    smart_ptr<ValueRows> get_Matrix(char const* key) const;
    smart_ptr<StringRows> get_Strings_Matrix(char const* key) const;

    /// The elements as values or as their texts; empty unless the item is an array that has elements.
    static smart_ptr<Values> get_Array(cJSON const* item);
    static smart_ptr<ArrayOfStrings> get_Strings_Array(cJSON const* item);

    /// A Boolean (NULL for null), an LLong for an integer of 32 bits, a Double, a String, a JSON value for an object,
    /// or an array value, whose items are variants or of the elements' common type. An array inside an array gives
    /// none.
    static I_Value_Ptr GetValueFrom(cJSON const* item, bool variantItems, bool insideArray);
    /// String when any element is a string, else Double when any is a number, else Boolean.
    static unsigned int GetMostCommonValueTypeFrom(cJSON const* array);
    /// The text of a boolean, a number or a string; empty for any other item.
    static String GetStringValueFrom(cJSON const* item);

private:
    struct Delete {
        void operator()(cJSON* tree) const;
    };
    using Tree = std::unique_ptr<cJSON, Delete>;

    /// Null for bad JSON; `stop` may be null.
    static Tree Parse(char const* text, char const** stop);
    /// Takes over what the parser's library has just made; throws `std::bad_alloc` for null.
    static Tree Own(cJSON* tree);
    static Tree CopyOf(cJSON const* item);
    static Tree CopyOf(Json const* document);
    static std::unique_ptr<Json> DocumentOf(cJSON const* item);
    static String PrintItem(cJSON const* item, bool indented, int maxChars);

    /// The text of a string item.
    static String TextOf(cJSON const& string);
    /// A member's name as it stands in the tree.
    static std::string NameOf(String const& key);
    static bool IsNumber(cJSON const* item);
    static cJSON* MemberOf(cJSON const* object, char const* name);
    static cJSON* ChildOf(cJSON const* parent, String const& key);
    static void AddMember(cJSON* object, char const* key, Tree item);
    static void AddElement(cJSON* array, Tree item);

    Tree mRoot;
    std::string mErrorText;
};

}  // namespace qmx
