#include "hosts/engine/sqlite/TableText.h"

#include <algorithm>

#include "hosts/engine/sqlite/Cell.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/sqlite/SqlText.h"

namespace kestrimor::engine {
namespace {

std::string Unquoted(std::string_view name) {
    if (name.size() < 2 || IsWordPart(name.front())) return std::string(name);
    std::string result;
    for (std::size_t i = 1; i + 1 < name.size(); i += name[i] == name.back() ? 2 : 1) result += name[i];
    return result;
}

}  // namespace

TableText::TableText(std::string sql) : mSql(std::move(sql)) {
    int depth = 0;
    std::string_view rest = mSql;
    for (std::string_view token = TakeToken(rest); !token.empty(); token = TakeToken(rest)) {
        std::size_t const end = mSql.size() - rest.size();
        depth -= token == ")";
        mTokens.push_back({end - token.size(), end, depth});
        depth += token == "(";
    }
}

std::string TableText::ExpressionOf(std::size_t column) const {
    std::size_t current = 0;
    for (std::size_t i = 0; i < mTokens.size(); ++i) {
        if (mTokens[i].depth != 1) continue;
        current += Is(i, ",");
        if (current == column && Is(i, "AS") && Is(i + 1, "(")) {
            std::size_t const begin = mTokens[i + 1].end;
            return mSql.substr(begin, mTokens[AfterGroup(i + 1) - 1].begin - begin);
        }
    }
    return {};
}

std::string TableText::WithoutColumn(std::string_view name) const {
    std::size_t first = 1;
    while (first < mTokens.size() && !(mTokens[first].depth == 1 && SameName(Unquoted(Spelling(first)), name) &&
                                       (Is(first - 1, "(") || Is(first - 1, ","))))
        ++first;
    std::size_t last = first;
    while (last < mTokens.size() && mTokens[last].depth > 0 && !(mTokens[last].depth == 1 && Is(last, ","))) ++last;
    if (last >= mTokens.size()) Fail("the table's definition has no such column");
    // One of the commas beside it goes too.
    Is(last, ",") ? ++last : --first;
    return mSql.substr(0, mTokens[first].begin) + mSql.substr(mTokens[last].begin);
}

std::string TableText::ForeignKeyName(std::size_t key) const {
    std::size_t const first = ForeignKey(key).first;
    return Is(first, "CONSTRAINT") ? Unquoted(Spelling(first + 1)) : std::string();
}

std::string TableText::WithoutForeignKey(std::size_t key) const {
    auto [first, last] = ForeignKey(key);
    // A clause that is a whole item of the list takes its comma along.
    if (Is(first - 1, ",") && (Is(last, ",") || Is(last, ")"))) --first;
    return mSql.substr(0, mTokens[first].begin) + mSql.substr(mTokens[last - 1].end);
}

TableText::Clause TableText::ForeignKey(std::size_t key) const {
    std::size_t foreign = 0;
    for (std::size_t i = 0; i < mTokens.size(); ++i) {
        if (Is(i, "FOREIGN")) foreign = i;
        if (!Is(i, "REFERENCES")) continue;
        if (key-- == 0) {
            std::size_t const first = foreign ? foreign : i;
            return {Is(first - 2, "CONSTRAINT") ? first - 2 : first, EndOfReferences(i)};
        }
        foreign = 0;
    }
    Fail("the table's definition has no such foreign key");
}

std::size_t TableText::EndOfReferences(std::size_t references) const {
    std::size_t i = references + 2;
    if (Is(i, "(")) i = AfterGroup(i);
    while (Is(i, "ON") || Is(i, "MATCH")) {
        if (Is(i, "MATCH"))
            i += 2;
        else
            i += Is(i + 2, "SET") || Is(i + 2, "NO") ? 4 : 3;
    }
    if (Is(i, "NOT") && Is(i + 1, "DEFERRABLE")) ++i;
    if (Is(i, "DEFERRABLE")) i += Is(i + 1, "INITIALLY") ? 3 : 1;
    return std::min(i, mTokens.size());
}

std::size_t TableText::AfterGroup(std::size_t open) const {
    std::size_t i = open + 1;
    while (i < mTokens.size() && mTokens[i].depth > mTokens[open].depth) ++i;
    return std::min(i + 1, mTokens.size());
}

std::string_view TableText::Spelling(std::size_t token) const {
    if (token >= mTokens.size()) return {};
    return std::string_view(mSql).substr(mTokens[token].begin, mTokens[token].end - mTokens[token].begin);
}

bool TableText::Is(std::size_t token, std::string_view word) const { return SameName(Spelling(token), word); }

std::optional<std::string> TextOfBareWord(std::string_view expression) {
    if (expression.empty() || TokenLength(expression) != expression.size()) return std::nullopt;
    if (expression.front() >= '0' && expression.front() <= '9') return std::nullopt;
    for (char const* keyword : {"NULL", "TRUE", "FALSE", "CURRENT_DATE", "CURRENT_TIME", "CURRENT_TIMESTAMP"}) {
        if (SameName(expression, keyword)) return std::nullopt;
    }
    return Unquoted(expression);
}

}  // namespace kestrimor::engine
