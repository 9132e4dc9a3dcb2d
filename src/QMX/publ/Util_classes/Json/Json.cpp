/*
 * Builds, searches and edits JSON documents on top of cJSON trees. Items that go in or come out as
 * documents are copied, and a copy stays in a `Tree` until `HandOver` sees that another tree has
 * taken it, so a refused item is freed. Editing by path looks up the parent of the last key first
 * and then treats that key as an index or a name, depending on the parent. Results of cJSON's
 * creating functions pass through `Own`, which turns a lack of memory into an exception.
 */
#include "QMX/publ/Util_classes/Json/Json.h"

#include <cJSON.h>

#include <charconv>
#include <new>
#include <optional>
#include <string_view>
#include <utility>

namespace qmx {
namespace {

// False is missing because `get_Type` falls back to it. Raw items count as numbers, since that is
// how numbers are kept whose text must survive.
constexpr std::pair<int, Json::Kind> kKinds[] = {
    {cJSON_True, Json::kTrue},
    {cJSON_NULL, Json::kNull},
    {cJSON_Number, Json::kNumber},
    {cJSON_Raw, Json::kNumber},
    {cJSON_String, Json::kString},
    {cJSON_Array, Json::kArray},
    {cJSON_Object, Json::kObject},
    {cJSON_IsReference, Json::kReference},
    {cJSON_StringIsConst, Json::kConstantName},
};

unsigned int KeyCount(Json::Path const& path) { return path ? path->get_Count() : 0; }

// `ItemAt` counts from 1, unlike the operator used in `get_ObjectByPath_cJSON`. The path must have
// a key, so callers test `KeyCount` first.
String const& LastKey(Json::Path const& path) { return path->ItemAt(path->get_Count()); }

std::optional<int> IndexIn(String const& key) {
    std::string_view const digits = key.getBufferA();
    int index = 0;
    auto const [last, error] = std::from_chars(digits.data(), digits.data() + digits.size(), index);
    // The whole key must be a number: "12" gives 12, while "", "1x", "-1" and a number too large
    // for an `int` give nothing.
    if (error != std::errc{} || last != digits.data() + digits.size() || index < 0) return std::nullopt;
    return index;
}

/// Moves an array's last element to `index`, unless that is past it.
///
/// `cJSON_InsertItemInArray` cannot be used: some releases refuse every position but the two ends.
void MoveLastElementTo(cJSON* array, int index) {
    cJSON* element = cJSON_GetArrayItem(array, index);
    // Each element from `index` up to the new one goes to the end in turn. With X added to A B C
    // and index 1, moving B and then C gives A X B C. The next element is read before the
    // detaching, which clears that link. For an index past the end the count is not positive and
    // nothing moves.
    for (int displaced = cJSON_GetArraySize(array) - 1 - index; displaced > 0; --displaced)
        cJSON_AddItemToArray(array, cJSON_DetachItemViaPointer(array, std::exchange(element, element->next)));
}

/// Lets go of a tree once `wasTaken` says that another tree has taken it.
void HandOver(auto& tree, cJSON_bool wasTaken) {
    // Without the release, both trees would free the item.
    if (wasTaken) static_cast<void>(tree.release());
}

}  // namespace

// Trees

void Json::Delete::operator()(cJSON* tree) const { cJSON_Delete(tree); }

Json::Tree Json::Own(cJSON* tree) {
    if (!tree) throw std::bad_alloc();
    return Tree(tree);
}

// Null in gives null out, so a null result means that there was nothing to copy; a failed copy
// throws.
Json::Tree Json::CopyOf(cJSON const* item) { return item ? Own(cJSON_Duplicate(item, true)) : nullptr; }

Json::Tree Json::CopyOf(Json const* document) { return document ? CopyOf(document->mRoot.get()) : nullptr; }

std::unique_ptr<Json> Json::DocumentOf(cJSON const* item) {
    if (!item) return nullptr;
    auto document = std::make_unique<Json>();
    document->mRoot = CopyOf(item);
    return document;
}

// The whole document

void Json::CreateObject() { mRoot = Own(cJSON_CreateObject()); }

void Json::CreateArray() { mRoot = Own(cJSON_CreateArray()); }

String Json::get_ErrorStr() const { return mErrorText.c_str(); }

String Json::Print(int maxChars) const { return PrintItem(mRoot.get(), true, maxChars); }

String Json::PrintUnformatted(int maxChars) const { return PrintItem(mRoot.get(), false, maxChars); }

// Parts of the document

cJSON* Json::MemberOf(cJSON const* object, char const* name) {
    // The exact name goes first because the other search takes the first match in any case: for
    // "A" in {"a":1,"A":2} it would find 1.
    cJSON* const exact = cJSON_GetObjectItemCaseSensitive(object, name);
    return exact ? exact : cJSON_GetObjectItem(object, name);
}

cJSON* Json::ChildOf(cJSON const* parent, String const& key) {
    // The kind of the parent decides what a key means, so "0" is a name in an object and an index
    // in an array.
    if (cJSON_IsObject(parent)) return MemberOf(parent, NameOf(key).c_str());
    std::optional<int> const index = cJSON_IsArray(parent) ? IndexIn(key) : std::nullopt;
    return index ? cJSON_GetArrayItem(parent, *index) : nullptr;
}

Json::Kind Json::get_Type() const {
    for (auto const& [type, kind] : kKinds) {
        if (mRoot && mRoot->type == type) return kind;
    }
    return kFalse;
}

int Json::get_ArraySize() const { return cJSON_GetArraySize(mRoot.get()); }

cJSON* Json::get_ObjectByPath_cJSON(Path path, bool parentOnly) const {
    cJSON* item = mRoot.get();
    // `parentOnly` counts as 1 and stops the walk one key early: three keys lead through two
    // levels. Adding it to the slot, rather than subtracting it from the count, avoids wrapping
    // below zero for an empty path.
    for (unsigned int slot = 0; item && slot + parentOnly < KeyCount(path); ++slot) item = ChildOf(item, (*path)[slot]);
    return item;
}

std::unique_ptr<Json> Json::get_Object(Path path) const { return DocumentOf(get_ObjectByPath_cJSON(path, false)); }

std::unique_ptr<Json> Json::get_ArrayItem(int index) const {
    return DocumentOf(cJSON_GetArrayItem(mRoot.get(), index));
}

std::unique_ptr<Json> Json::get_ObjectItem(String const& key) const {
    return DocumentOf(MemberOf(mRoot.get(), NameOf(key).c_str()));
}

// Editing

void Json::AddMember(cJSON* object, char const* key, Tree item) {
    if (!cJSON_IsObject(object) || !key) return;
    if (!item) item = Own(cJSON_CreateString(""));
    HandOver(item, cJSON_AddItemToObject(object, key, item.get()));
    if (item) throw std::bad_alloc();  // Nothing but copying the name can fail.
}

void Json::AddElement(cJSON* array, Tree item) {
    if (!item) item = Own(cJSON_CreateString(""));
    HandOver(item, cJSON_IsArray(array) && cJSON_AddItemToArray(array, item.get()));
}

void Json::AddItemToObject(char const* key, Json const* item) { AddMember(mRoot.get(), key, CopyOf(item)); }

void Json::AddNullToObject(char const* key) { AddMember(mRoot.get(), key, Own(cJSON_CreateNull())); }

void Json::AddItemToArray(Json const* item) { AddElement(mRoot.get(), CopyOf(item)); }

void Json::AddNullItemToArray() { AddElement(mRoot.get(), Own(cJSON_CreateNull())); }

void Json::InsertValue(Json const* item, Path path) {
    // The copy is made before the tree changes, so the item may be this very document.
    Tree copy = CopyOf(item);
    if (!mRoot) {
        mRoot = std::move(copy);
        return;
    }
    if (!copy || KeyCount(path) == 0) return;

    cJSON* const parent = get_ObjectByPath_cJSON(path, true);
    String const& key = LastKey(path);
    if (cJSON_IsArray(parent)) {
        std::optional<int> const index = IndexIn(key);
        // An unusable index must leave before the element is appended, or it would stay at the
        // end.
        if (!index) return;
        AddElement(parent, std::move(copy));
        MoveLastElementTo(parent, *index);
    } else if (!ChildOf(parent, key)) {
        AddMember(parent, NameOf(key).c_str(), std::move(copy));
    }
}

void Json::SetValue(Json const* item, Path path, bool addMissing) {
    Tree copy = CopyOf(item);
    // Here a missing item empties the document, whereas below it changes nothing.
    if (!mRoot || KeyCount(path) == 0) {
        mRoot = std::move(copy);
        return;
    }
    if (!copy) return;

    cJSON* const parent = get_ObjectByPath_cJSON(path, true);
    String const& key = LastKey(path);
    cJSON* const present = ChildOf(parent, key);
    if (!present) {
        // Only objects gain something here: `AddMember` ignores an array, so an index past its end
        // adds nothing.
        if (addMissing) AddMember(parent, NameOf(key).c_str(), std::move(copy));
        return;
    }
    // A member keeps its name, even if the key differs in case.
    std::swap(copy->string, present->string);
    // The call frees the replaced item, so `present` must not be used afterwards.
    HandOver(copy, cJSON_ReplaceItemViaPointer(parent, present, copy.get()));
}

void Json::RemoveValue(Path path) {
    if (KeyCount(path) == 0) return mRoot.reset();
    cJSON* const parent = get_ObjectByPath_cJSON(path, true);
    // cJSON passes null through both calls, so a path that leads nowhere needs no test.
    cJSON_Delete(cJSON_DetachItemViaPointer(parent, ChildOf(parent, LastKey(path))));
}

}  // namespace qmx
