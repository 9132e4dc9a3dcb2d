#include "hosts/engine/sqlite/SqlText.h"

#include <algorithm>

#include "hosts/engine/sqlite/Cell.h"

namespace kestrimor::engine {
namespace {

// Called for every token of a dump.
bool IsQuote(char c) { return c == '"' || c == '\'' || c == '`'; }
bool IsBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

std::size_t Past(std::string_view text, std::string_view mark, std::size_t from) {
    std::size_t const found = text.find(mark, from);
    return found == text.npos ? text.size() : found + mark.size();
}

/// The length of the blank or comment that `text` starts with; 0 for a token.
std::size_t GapLength(std::string_view text) {
    // Files of SQL may begin with this mark, which SQLite takes for a blank.
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    if (text.starts_with(kByteOrderMark)) return kByteOrderMark.size();
    if (text.starts_with("--")) return Past(text, "\n", 2);
    if (text.starts_with("/*")) return Past(text, "*/", 2);
    return !text.empty() && IsBlank(text.front()) ? 1 : 0;
}

}  // namespace

bool IsWordPart(char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_' || c == '$' ||
           (c & 0x80) != 0;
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

std::string_view TakeToken(std::string_view& text) {
    while (std::size_t const gap = GapLength(text)) text.remove_prefix(gap);
    std::string_view const token = text.substr(0, text.empty() ? 0 : TokenLength(text));
    text.remove_prefix(token.size());
    return token;
}

std::size_t CommandLength(std::string_view script) {
    // Only CREATE [TEMP] TRIGGER holds semicolons. "; END ;" closes it.
    bool isTrigger = false;
    std::string_view last;
    std::string_view lastButOne;
    for (std::string_view rest = script; !rest.empty();) {
        std::string_view const token = TakeToken(rest);
        if (token == ";" && (!isTrigger || (SameName(last, "END") && lastButOne == ";")))
            return script.size() - rest.size();
        if (SameName(token, "TRIGGER")) {
            bool const isTemporary = SameName(last, "TEMP") || SameName(last, "TEMPORARY");
            isTrigger |= SameName(isTemporary ? lastButOne : last, "CREATE");
        }
        lastButOne = last;
        last = token;
    }
    return script.npos;
}

bool HoldsSeveralCommands(std::string_view script) {
    // Most texts show it at a glance.
    if (script.substr(0, script.size() - 1).find(';') == script.npos) return false;
    for (int commands = 0; !script.empty();) {
        std::string_view command = script.substr(0, CommandLength(script));
        script.remove_prefix(command.size());
        std::string_view const first = TakeToken(command);
        if (!first.empty() && first != ";" && ++commands > 1) return true;
    }
    return false;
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
