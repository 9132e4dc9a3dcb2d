#include "hosts/engine/sqlite/SqlText.h"

#include <algorithm>

#include "hosts/engine/sqlite/Cell.h"

namespace kestrimor::engine {
namespace {

// Called for every token of a dump.
bool IsQuote(char c) { return c == '"' || c == '\'' || c == '`'; }
bool IsBlank(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\f' || c == '\r'; }

std::size_t Past(std::string_view text, std::string_view mark, std::size_t from) {
    std::size_t const found = text.find(mark, from);
    return found == text.npos ? text.size() : found + mark.size();
}

}  // namespace

bool IsWordPart(char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_' || c == '$' ||
           (c & 0x80) != 0;
}

std::size_t GapLength(std::string_view text) {
    if (text.starts_with("--")) return Past(text, "\n", 2);
    if (text.starts_with("/*")) return Past(text, "*/", 2);
    return IsBlank(text.front()) ? 1 : 0;
}

bool IsGap(std::string_view text) {
    while (!text.empty()) {
        std::size_t const gap = GapLength(text);
        if (gap == 0) return false;
        text.remove_prefix(gap);
    }
    return true;
}

std::size_t TokenLength(std::string_view text) {
    if (text.front() == '[') return Past(text, "]", 1);
    if (IsQuote(text.front())) {
        std::string_view const quote = text.substr(0, 1);
        std::size_t length = 0;
        while (text.substr(length).starts_with(quote)) length = Past(text, quote, length + 1);
        return length;
    }
    return std::max<std::size_t>(1, std::ranges::find_if_not(text, IsWordPart) - text.begin());
}

std::size_t CommandLength(std::string_view script) {
    // Only CREATE [TEMP] TRIGGER holds semicolons. "; END ;" closes it.
    bool isTrigger = false;
    std::string_view last;
    std::string_view lastButOne;
    for (std::size_t at = 0; at < script.size();) {
        std::string_view const rest = script.substr(at);
        if (std::size_t const gap = GapLength(rest)) {
            at += gap;
            continue;
        }
        std::string_view const token = rest.substr(0, TokenLength(rest));
        at += token.size();
        if (token == ";" && (!isTrigger || (SameName(last, "END") && lastButOne == ";"))) return at;
        if (SameName(token, "TRIGGER")) {
            bool const isTemporary = SameName(last, "TEMP") || SameName(last, "TEMPORARY");
            isTrigger |= SameName(isTemporary ? lastButOne : last, "CREATE");
        }
        lastButOne = last;
        last = token;
    }
    return script.npos;
}

std::string InSchema(std::string_view schema, std::string_view command) {
    for (std::string_view const head : {"INSERT INTO ", "CREATE TABLE ", "CREATE INDEX ", "CREATE UNIQUE INDEX ",
                                        "CREATE TRIGGER ", "CREATE VIEW "}) {
        if (!command.starts_with(head)) continue;
        std::size_t name = head.size();
        if (command.substr(name).starts_with(kUnlessExisting)) name += kUnlessExisting.size();
        std::string result;
        result.reserve(command.size() + schema.size() + 1);
        return result.append(command, 0, name).append(schema).append(1, '.').append(command, name);
    }
    return std::string(command);
}

}  // namespace kestrimor::engine
