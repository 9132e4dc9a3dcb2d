#pragma once

#include <string_view>

#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/objects/freezing.h"
#include "quor/core/class/Class.h"
#include "quor/languages/I_Language.h"

namespace quor {

/// The reserved words of a language.
using KeywordSet = Intersection<HashSet<String>, Frozen>;

namespace internal {

/// `words` are separated by single spaces.
KeywordSet make_keyword_set(std::string_view words);

/// The base of a language that the runtime itself describes. All its operations are static. `Self` provides
/// `toCode`, `nativeTypeName` and the text `kKeywords`.
template <class Self>
class native_language : public handle<Self, I_Language> {
public:
    using handle<Self, I_Language>::handle;

    /// The one object that stands for the language.
    static Self const& instance() {
        static constinit once<Self> cell;
        return cell.get(Self::definition.name(),
                        [] { return as_handle<Self>(Self::getClass().allocateInstance().unwrap()); });
    }

    /// The same set every time.
    static KeywordSet keywords() {
        static constinit once<KeywordSet> cell;
        return cell.get(Self::definition.name(), [] { return make_keyword_set(Self::kKeywords); });
    }
};

}  // namespace internal
}  // namespace quor
