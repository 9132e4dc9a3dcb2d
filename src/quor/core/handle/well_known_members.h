#pragma once

#include <cstddef>
#include <iterator>
#include <string_view>

namespace quor::internal {

/// The methods and property getters that every class caches in a slot, so that hot paths look up no name.
inline constexpr std::string_view kMethodSlots[] = {
    "annotationValue",
    "append",
    "appendAt",
    "at",
    "atOr",
    "call",
    "clear",
    "clone",
    "__compare__",
    "contains",
    "count",
    "deepClone",
    "extend",
    "__fieldValue__",
    "__freeze__",
    "get",
    "hasAnnotation",
    "indexOf",
    "__init__",
    "insert",
    "__insertMethod__",
    "__insertProperty__",
    "__isSame__",
    "lastIndexOf",
    "__loadField__",
    "loadObject",
    "loadedObject",
    "__method__",
    "next",
    "__notifyWatchers__",
    "__ownMethod__",
    "__ownMethods__",
    "__ownProperties__",
    "__ownProperty__",
    "pop",
    "__property__",
    "__propertyValue__",
    "__prototype__",
    "remove",
    "removeAll",
    "removeAnnotation",
    "removeAt",
    "removeIf",
    "__removeMethod__",
    "removeOne",
    "__removeProperty__",
    "set",
    "setAnnotation",
    "__setFieldValue__",
    "__setPropertyValue__",
    "__setPrototype__",
    "swapItemsAt",
    "toString",
    "__tryConvertTo__",
    "__tryFrom__",
};

inline constexpr std::string_view kPropertySlots[] = {
    "annotations", "__class__", "elementsType", "__hash__",       "hasVariadicParameters",  "isIndependent",
    "__isEmpty__", "__len__",   "name",         "parameterCount", "requiredParameterCount", "resultType",
};

inline constexpr int kNoSlot = -1;

template <size_t N>
constexpr int slot_of(std::string_view const (&names)[N], std::string_view name) noexcept {
    for (size_t i = 0; i < N; ++i)
        if (names[i] == name) return static_cast<int>(i);
    return kNoSlot;
}

}  // namespace quor::internal
