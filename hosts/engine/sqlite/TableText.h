#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kestrimor::engine {

/// A CREATE TABLE command as SQLite has stored it, read for what no PRAGMA tells.
class TableText {
public:
    explicit TableText(std::string sql);

    /// The expression of a generated column, counted from 0; empty for a stored column.
    std::string ExpressionOf(std::size_t column) const;

    /// For a column that no other part of the definition names.
    std::string WithoutColumn(std::string_view name) const;

    /// Foreign keys count from 0 in the order of the text. The name is empty where the text gives none.
    std::string ForeignKeyName(std::size_t key) const;
    std::string WithoutForeignKey(std::size_t key) const;

private:
    struct Token {
        std::size_t begin;
        std::size_t end;
        /// The number of parentheses around the token; a parenthesis lies outside its pair.
        int depth;
    };
    /// A run of tokens, `last` not included.
    struct Clause {
        std::size_t first;
        std::size_t last;
    };

    Clause ForeignKey(std::size_t key) const;
    std::size_t EndOfReferences(std::size_t references) const;
    /// The token after the pair of parentheses that opens at `open`.
    std::size_t AfterGroup(std::size_t open) const;
    /// Empty outside the text.
    std::string_view Spelling(std::size_t token) const;
    bool Is(std::size_t token, std::string_view word) const;

    std::string mSql;
    std::vector<Token> mTokens;
};

/// SQLite takes a default that is just a name for a text. Gives that text; nothing for other defaults.
std::optional<std::string> TextOfBareWord(std::string_view expression);

}  // namespace kestrimor::engine
