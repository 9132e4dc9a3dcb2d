#include <sstream>

#include "tests/quor/documents/json_fixtures.h"
#include "tests/support/qmx/ChildProcess.h"

namespace quor::test {
namespace {

// Prints each tree three times, a record separator after each: unsorted and escaped to ASCII, indented, compact.
// Numbers keep to what both sides write alike: at most six decimals, no exponent and no ".0".
constexpr char kRandomTrees[] = R"(
import json, random, sys

random.seed(1)
UNITS = 'aAbB019 /"\\\b\f\n\r\t\0\x1f\x7f\xe9\u20ac\u2028\uff5e\U0001f600'

def text(shortest):
    return ''.join(random.choices(UNITS, k=random.randint(shortest, 6)))

def fraction():
    number = random.randint(-10**9, 10**9) / 10**random.randint(1, 6)
    return int(number) if number.is_integer() or abs(number) < 1e-4 else number

def value(depth):
    if depth > 0 and random.random() < 0.4:
        return container(depth - 1)
    return random.choice([None, True, False, random.randint(-2**53, 2**53), fraction(), text(0)])

def container(depth):
    items = [value(depth) for _ in range(random.randint(0, 6))]
    return random.choice([items, {text(1): item for item in items}])

for _ in range(int(sys.argv[1])):
    tree = container(4)
    for form in (json.dumps(tree),
                 json.dumps(tree, sort_keys=True, ensure_ascii=False, indent='\t'),
                 json.dumps(tree, sort_keys=True, ensure_ascii=False, separators=(',', ':'))):
        sys.stdout.buffer.write(form.encode() + b'\x1e')
)";

TEST(JsonPrinter, WritesRandomTreesAsPythonDoes) {
    constexpr int kTreeCount = 300;
    std::istringstream peer(qmx::test::OutputOf(qmx::test::Python(kRandomTrees, {std::to_string(kTreeCount)})));
    auto const next_form = [&] {
        std::string form;
        std::getline(peer, form, '\x1e');
        return form;
    };

    for (int i = 0; i < kTreeCount; ++i) {
        std::string const source = next_form();
        JsonDocument const tree = JsonDocument::fromString(source).unwrap();
        ASSERT_EQ(tree.toString(JsonFormat::SORT_KEYS).toStdString(), next_form()) << source;
        ASSERT_EQ(json_of(tree), next_form()) << source;
    }
}

}  // namespace
}  // namespace quor::test
