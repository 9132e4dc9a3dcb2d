/*
 * Checks a JSON parser that works inside the caller's buffer and links its nodes through an
 * allocator. Parsed runs it and keeps the buffer, the allocator and the result together, since the
 * value refers to both. Shown() turns the resulting tree into a compact text for comparison. The
 * remaining tests cover the stopping positions, the lookup of one member as text, and the
 * allocator itself.
 */
#include "QMX/publ/Util_classes/Readers/json_parse.h"

#include <cstring>
#include <sstream>

#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

struct Parsed {
    // The range includes the terminating zero, which marks the end for the parser, as it gets no
    // length.
    explicit Parsed(std::string const& source) : text(source.c_str(), source.c_str() + source.size() + 1) {
        char* stop = nullptr;
        status = json_parse(text.data(), &stop, &value, allocator);
        // The stop position is stored as an offset, so it can be compared without knowing the
        // buffer's address.
        end = stop - text.data();
    }

    std::vector<char> text;
    JsonAllocator allocator;
    JsonValue value;
    int status;
    int end;
};

// Recurses through the tree, following the sibling links of arrays and objects in text order. Each
// entry ends with a semicolon, so [1 2] shows as [1;2;] and an empty array as [].
std::string Shown(JsonValue value) {
    std::ostringstream out;
    switch (value.tag()) {
        case JsonTag::kNumber: out << value.number(); break;
        case JsonTag::kString: out << '<' << value.text() << '>'; break;
        case JsonTag::kBoolean: out << (value.boolean() ? "yes" : "no"); break;
        case JsonTag::kNull: out << "null"; break;
        case JsonTag::kArray:
            out << '[';
            for (auto const* node = value.elements(); node; node = node->next) out << Shown(node->value) << ';';
            out << ']';
            break;
        case JsonTag::kObject:
            out << '{';
            for (auto const* member = value.members(); member; member = member->NextMember())
                out << member->key << '=' << Shown(member->value) << ';';
            out << '}';
            break;
    }
    return out.str();
}

TEST(JsonParse, ReadsValuesInPlace) {
    // The parser is lenient: commas and colons may be missing, and so may digits next to the point
    // or after the e. The exponent 4294967297 is 2^32 + 1 and would be 1 if it wrapped at 32 bits,
    // so infinity and zero prove that it does not. The pair D83D DE00 joins to U+1F600, while a
    // high half alone is written as three bytes of its own.
    for (auto [text, shown] : {
             std::pair{R"( {"a": [1, true, false, null, {}], "": {"b": []}})", "{a=[1;yes;no;null;{};];={b=[];};}"},
             {"[1 2,]", "[1;2;]"},
             {R"({"a" 1 "b"})", "{a=1;}"},
             {"[-.5, 1., 2e, 12.25E+2, 5e-1, -0]", "[-0.5;1;2;1225;0.5;-0;]"},
             {"[1e4294967297, -1e999, 1e-4294967297, 0e999]", "[inf;-inf;0;0;]"},
             {R"("a\"b\\\/\b\f\n\r\tc")", "<a\"b\\/\b\f\n\r\tc>"},
             {R"("\u0041\u00e9\u20AC é")", "<Aé€ é>"},
             {R"("\uD83D\uDE00!")", "<😀!>"},
             {R"("\uD83D\u0041")", "<\xED\xA0\xBD\x41>"},
         }) {
        Parsed const parsed(text);
        ASSERT_EQ(parsed.status, kJsonOk) << text;
        EXPECT_EQ(Shown(parsed.value), shown) << text;
        EXPECT_EQ(parsed.end, static_cast<int>(std::strlen(text))) << text;
    }
}

TEST(JsonParse, TellsWhereAndWhyItStopped) {
    struct Row {
        std::string text;
        JsonParseStatus status;
        int end;
    };
    // The offset names the offending character, or the end of the text if that came too early.
    // Thirty-two levels are allowed, so the 33rd bracket stops at offset 32. Parsing ends with the
    // first complete value, and what follows it is not examined, except directly after a number,
    // word or string.
    for (auto const& [text, status, end] : {
             Row{"[] rest", kJsonOk, 2},
             Row{std::string(32, '[') + std::string(32, ']'), kJsonOk, 64},
             Row{"-x", kJsonBadNumber, 1},
             Row{"12x", kJsonBadNumber, 2},
             Row{R"("\q")", kJsonBadString, 2},
             Row{R"("\u12)", kJsonBadString, 2},
             Row{R"("\)", kJsonBadString, 2},
             Row{R"("a"b)", kJsonBadString, 3},
             Row{"tru", kJsonBadWord, 3},
             Row{"nullx", kJsonBadWord, 4},
             Row{std::string(33, '['), kJsonTooDeep, 32},
             Row{"]", kJsonNothingOpen, 0},
             Row{"[}", kJsonWrongBracket, 1},
             Row{"+1", kJsonUnexpectedCharacter, 0},
             Row{",", kJsonUnexpectedCharacter, 0},
             Row{"[1,,2]", kJsonUnexpectedCharacter, 3},
             Row{"[1:2]", kJsonUnexpectedCharacter, 2},
             Row{R"({"a",1})", kJsonUnexpectedCharacter, 4},
             Row{"{1:2}", kJsonKeyNotString, 1},
             Row{"", kJsonUnexpectedEnd, 0},
             Row{"[1, ", kJsonUnexpectedEnd, 4},
             Row{R"("open)", kJsonUnexpectedEnd, 5},
         }) {
        Parsed const parsed(text);
        EXPECT_EQ(parsed.status, status) << text;
        EXPECT_EQ(parsed.end, end) << text;
    }
}

TEST(JsonParse, GetSimpleValueAppendsEveryMatchAndReportsTheLast) {
    struct Row {
        char const* text;
        bool found;
        char const* out;
    };
    // Keys match in any case and each simple match is appended, hence x followed by true. An array
    // adds nothing and makes the result false, yet the x found earlier stays in the output.
    for (auto [text, found, expected] : {
             Row{R"({"A": "x", "b": "y", "a": true})", true, ">xtrue"},
             Row{R"({"a": "x", "a": []})", false, ">x"},
             Row{R"({"b": 1})", false, ">"},
             Row{R"(["a", 1])", false, ">"},
         }) {
        String out(">");
        // The temporary Parsed lives until the call returns, which keeps the buffer and the nodes
        // behind the value valid.
        EXPECT_EQ(GetSimpleValue(Parsed(text).value, "A", out), found) << text;
        EXPECT_EQ(out, expected) << text;
    }
    String number;
    EXPECT_TRUE(GetSimpleValue(Parsed(R"({"a": 2.5})").value, "a", number));
    // The text is read back as a number because its exact spelling is not part of the check.
    EXPECT_EQ(number.parseDouble(), 2.5);
}

TEST(JsonAllocator, AlignsBlocksAndKeepsFillingItsZoneAfterALargeOne) {
    JsonAllocator allocator;
    auto* const first = static_cast<char*>(allocator.allocate(8));
    std::memset(allocator.allocate(10'000), 1, 10'000);
    // The large block does not replace the current zone, so the next small one follows directly
    // after the first 8 bytes.
    EXPECT_EQ(allocator.allocate(1), first + 8);
    for (int i = 0; i < 200; ++i) {
        // Writing each block in full touches its last byte too. At 64 bytes apart, 200 blocks need
        // over 12,000 bytes.
        void* const block = std::memset(allocator.allocate(50, 64), 1, 50);
        EXPECT_EQ(reinterpret_cast<uintptr_t>(block) % 64, 0u);
    }
    // Adding any overhead to this size would overflow; the answer is a null pointer and not a
    // small block.
    EXPECT_EQ(allocator.allocate(SIZE_MAX), nullptr);
}

}  // namespace
}  // namespace qmx::test
