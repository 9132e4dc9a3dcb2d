#include "QMX/publ/Util_classes/Json/Json.h"

#include <cJSON.h>

#include <cerrno>
#include <charconv>
#include <new>
#include <optional>
#include <string_view>
#include <utility>

namespace qmx {
namespace {

constexpr std::pair<int, Json::Kind> kKinds[] = {
    {cJSON_True, Json::kTrue},
    {cJSON_NULL, Json::kNull},
    {cJSON_Number, Json::kNumber},
    {cJSON_String, Json::kString},
    {cJSON_Array, Json::kArray},
    {cJSON_Object, Json::kObject},
    {cJSON_IsReference, Json::kReference},
    {cJSON_StringIsConst, Json::kConstantName},
};

unsigned int KeyCount(Json::Path const& inPath) { return inPath ? inPath->get_Count() : 0; }

String const& LastKey(Json::Path const& inPath) { return inPath->ItemAt(inPath->get_Count()); }

std::optional<int> IndexIn(String const& inKey) {
    std::string_view const digits = inKey.getBufferA();
    int index = 0;
    auto const [last, error] = std::from_chars(digits.data(), digits.data() + digits.size(), index);
    if (error != std::errc{} || last != digits.data() + digits.size() || index < 0) return std::nullopt;
    return index;
}

cJSON* ChildOf(cJSON const* inParent, String const& inKey) {
    if (cJSON_IsObject(inParent)) return cJSON_GetObjectItem(inParent, inKey.getBufferA());
    std::optional<int> const index = cJSON_IsArray(inParent) ? IndexIn(inKey) : std::nullopt;
    return index ? cJSON_GetArrayItem(inParent, *index) : nullptr;
}

/// Moves an array's last element to `inIndex`, unless that is past it.
///
/// `cJSON_InsertItemInArray` cannot be used: some releases refuse every position but the two ends.
void MoveLastElementTo(cJSON* ioArray, int inIndex) {
    cJSON* element = cJSON_GetArrayItem(ioArray, inIndex);
    for (int displaced = cJSON_GetArraySize(ioArray) - 1 - inIndex; displaced > 0; --displaced)
        cJSON_AddItemToArray(ioArray, cJSON_DetachItemViaPointer(ioArray, std::exchange(element, element->next)));
}

/// Lets go of a tree once `inWasTaken` says that another tree has taken it.
void HandOver(auto& ioTree, cJSON_bool inWasTaken) {
    if (inWasTaken) static_cast<void>(ioTree.release());
}

}  // namespace

// Trees

void Json::Delete::operator()(cJSON* inTree) const { cJSON_Delete(inTree); }

Json::Tree Json::Own(cJSON* inTree) {
    if (!inTree) throw std::bad_alloc();
    return Tree(inTree);
}

Json::Tree Json::CopyOf(cJSON const* inItem) { return inItem ? Own(cJSON_Duplicate(inItem, true)) : nullptr; }

Json::Tree Json::CopyOf(Json const* inDocument) { return inDocument ? CopyOf(inDocument->mRoot.get()) : nullptr; }

std::unique_ptr<Json> Json::DocumentOf(cJSON const* inItem) {
    if (!inItem) return nullptr;
    auto document = std::make_unique<Json>();
    document->mRoot = CopyOf(inItem);
    return document;
}

// Parsing and printing

Json::Json(char const* inText) {
    char const* stop = nullptr;
    errno = 0;  // The parser reports a lack of memory as an error in the text.
    mRoot.reset(cJSON_ParseWithOpts(inText, &stop, true));
    if (!mRoot && errno == ENOMEM) throw std::bad_alloc();
    if (!mRoot && stop) mErrorText = stop;
}

void Json::CreateObject() { mRoot = Own(cJSON_CreateObject()); }

void Json::CreateArray() { mRoot = Own(cJSON_CreateArray()); }

String Json::get_ErrorStr() const { return mErrorText.c_str(); }

String Json::PrintItem(cJSON const* inItem, bool inIndented, int inMaxChars) {
    if (!inItem) return {};
    std::unique_ptr<char, void (*)(void*)> const printed(
        inIndented ? cJSON_Print(inItem) : cJSON_PrintUnformatted(inItem), cJSON_free);
    if (!printed) throw std::bad_alloc();
    std::string_view const text = printed.get();
    return String(inMaxChars < 0 ? text : text.substr(0, static_cast<std::size_t>(inMaxChars)));
}

String Json::Print(int inMaxChars) const { return PrintItem(mRoot.get(), true, inMaxChars); }

String Json::PrintUnformatted(int inMaxChars) const { return PrintItem(mRoot.get(), false, inMaxChars); }

// Parts of the document

Json::Kind Json::get_Type() const {
    for (auto const& [type, kind] : kKinds) {
        if (mRoot && mRoot->type == type) return kind;
    }
    return kFalse;
}

int Json::get_ArraySize() const { return cJSON_GetArraySize(mRoot.get()); }

cJSON* Json::get_ObjectByPath_cJSON(Path inPath, bool inParentOnly) const {
    cJSON* item = mRoot.get();
    for (unsigned int slot = 0; item && slot + inParentOnly < KeyCount(inPath); ++slot)
        item = ChildOf(item, (*inPath)[slot]);
    return item;
}

std::unique_ptr<Json> Json::get_Object(Path inPath) const { return DocumentOf(get_ObjectByPath_cJSON(inPath, false)); }

std::unique_ptr<Json> Json::get_ArrayItem(int inIndex) const {
    return DocumentOf(cJSON_GetArrayItem(mRoot.get(), inIndex));
}

std::unique_ptr<Json> Json::get_ObjectItem(String const& inKey) const {
    return DocumentOf(cJSON_GetObjectItem(mRoot.get(), inKey.getBufferA()));
}

// Editing

void Json::AddMember(cJSON* ioObject, char const* inKey, Tree inItem) {
    if (!inItem) inItem = Own(cJSON_CreateString(""));
    HandOver(inItem, cJSON_IsObject(ioObject) && cJSON_AddItemToObject(ioObject, inKey, inItem.get()));
}

void Json::AddElement(cJSON* ioArray, Tree inItem) {
    if (!inItem) inItem = Own(cJSON_CreateString(""));
    HandOver(inItem, cJSON_IsArray(ioArray) && cJSON_AddItemToArray(ioArray, inItem.get()));
}

void Json::AddItemToObject(char const* inKey, Json const* inItem) { AddMember(mRoot.get(), inKey, CopyOf(inItem)); }

void Json::AddNullToObject(char const* inKey) { AddMember(mRoot.get(), inKey, Own(cJSON_CreateNull())); }

void Json::AddItemToArray(Json const* inItem) { AddElement(mRoot.get(), CopyOf(inItem)); }

void Json::AddNullItemToArray() { AddElement(mRoot.get(), Own(cJSON_CreateNull())); }

void Json::InsertValue(Json const* inItem, Path inPath) {
    Tree item = CopyOf(inItem);
    if (!mRoot) {
        mRoot = std::move(item);
        return;
    }
    if (!item || KeyCount(inPath) == 0) return;

    cJSON* const parent = get_ObjectByPath_cJSON(inPath, true);
    String const& key = LastKey(inPath);
    if (cJSON_IsArray(parent)) {
        std::optional<int> const index = IndexIn(key);
        if (!index) return;
        AddElement(parent, std::move(item));
        MoveLastElementTo(parent, *index);
    } else if (!ChildOf(parent, key)) {
        AddMember(parent, key.getBufferA(), std::move(item));
    }
}

void Json::SetValue(Json const* inItem, Path inPath, bool inAddMissing) {
    Tree item = CopyOf(inItem);
    if (!mRoot || KeyCount(inPath) == 0) {
        mRoot = std::move(item);
        return;
    }
    if (!item) return;

    cJSON* const parent = get_ObjectByPath_cJSON(inPath, true);
    String const& key = LastKey(inPath);
    cJSON* const present = ChildOf(parent, key);
    if (!present) {
        if (inAddMissing) AddMember(parent, key.getBufferA(), std::move(item));
    } else if (cJSON_IsObject(parent)) {
        HandOver(item, cJSON_ReplaceItemInObject(parent, key.getBufferA(), item.get()));
    } else {
        HandOver(item, cJSON_ReplaceItemViaPointer(parent, present, item.get()));
    }
}

void Json::RemoveValue(Path inPath) {
    if (KeyCount(inPath) == 0) return mRoot.reset();
    cJSON* const parent = get_ObjectByPath_cJSON(inPath, true);
    cJSON_Delete(cJSON_DetachItemViaPointer(parent, ChildOf(parent, LastKey(inPath))));
}

}  // namespace qmx
