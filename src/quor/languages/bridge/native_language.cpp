#include "quor/languages/bridge/native_language.h"

#include "quor/builtins/collections/List.h"

namespace quor::internal {

KeywordSet make_keyword_set(std::string_view words) {
    HashSet<String> const keywords;
    for (String const& word : String(words).split(u' ')) keywords.insertUnsafe(word);
    return freeze(keywords);
}

}  // namespace quor::internal
