/*
 * Checks a text against the JSON grammar by recursive descent, without building a tree. `Value`
 * picks a rule by the first character, and lists and members call it again one level deeper. Rules
 * return false at the first mismatch and that ends the whole check, so text already taken never
 * has to be put back. A rule may stop early and leave characters over; whoever called it then
 * fails to find a comma, a closer or the end.
 */
#include "QMX/publ/Util_classes/Json/JsonSyntax.h"

#include <string_view>

namespace qmx {
namespace {

constexpr int kMaxDepth = 512;
constexpr std::string_view kDigits = "0123456789";

/// Each rule takes what it recognises off the front of the text.
class Recognizer {
public:
    explicit Recognizer(UStringView text) : mRest(text) {}

    bool Document() { return Value(0) && mRest.empty(); }

private:
    bool Value(int depth) {
        // The root has depth 0 and each enclosing list adds 1. The limit keeps deeply nested input
        // from exhausting the call stack.
        if (depth > kMaxDepth) return false;
        SkipBlanks();
        // The opening character is already taken when a rule starts. Numbers come last because
        // they have no single opening character.
        bool const valid = Take("{")    ? List("}", [&] { return Member(depth + 1); })
                           : Take("[")  ? List("]", [&] { return Value(depth + 1); })
                           : Take("\"") ? RestOfString()
                                        : Word("true"_u) || Word("false"_u) || Word("null"_u) || Number();
        SkipBlanks();
        return valid;
    }

    template <class Item>
    bool List(std::string_view closer, Item item) {
        SkipBlanks();
        // Only here may the closer come without an item before it. In "[1,]" the comma demands
        // another value, and "]" is none.
        if (Take(closer)) return true;
        do {
            if (!item()) return false;
        } while (Take(","));
        return Take(closer);
    }

    bool Member(int depth) {
        SkipBlanks();
        if (!Take("\"") || !RestOfString()) return false;
        SkipBlanks();
        return Take(":") && Value(depth);
    }

    bool RestOfString() {
        while (!Take("\"")) {
            // Ends the loop on an unterminated string and refuses control characters, which JSON
            // allows only as escapes.
            if (mRest.empty() || mRest.front() < ' ') return false;
            if (!Take("\\"))
                mRest.remove_prefix(1);
            else if (!RestOfEscape())
                return false;
        }
        return true;
    }

    bool RestOfEscape() {
        constexpr std::string_view kHex = "0123456789abcdefABCDEF";
        return Take("\"\\/bfnrt") || (Take("u") && Take(kHex) && Take(kHex) && Take(kHex) && Take(kHex));
    }

    bool Number() {
        Take("-");
        // A leading zero stands alone: of "01" only the 0 is taken, and the 1 left over makes the
        // document invalid.
        if (!Take("0") && !TakeAll(kDigits)) return false;
        if (Take(".") && !TakeAll(kDigits)) return false;
        if (!Take("eE")) return true;
        Take("+-");
        return TakeAll(kDigits);
    }

    bool Word(UStringView word) {
        if (!mRest.starts_with(word)) return false;
        mRest.remove_prefix(word.size());
        return true;
    }

    /// Takes one character of the ASCII set.
    bool Take(std::string_view set) {
        // The range test must precede the cast, which would cut U+0122 down to 0x22 and take it
        // for a quotation mark.
        if (mRest.empty() || mRest.front() > 0x7F || set.find(static_cast<char>(mRest.front())) == set.npos)
            return false;
        mRest.remove_prefix(1);
        return true;
    }

    bool TakeAll(std::string_view set) {
        bool any = false;
        while (Take(set)) any = true;
        return any;
    }

    void SkipBlanks() { TakeAll(" \t\r\n"); }

    UStringView mRest;
};

}  // namespace

bool IsOneJsonValue(UStringView text) { return Recognizer(text).Document(); }

}  // namespace qmx
