#include <algorithm>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "quor/builtins/collections/globals.h"
#include "quor/core/module/Module.h"
#include "quor/core/module/modules.h"
#include "tests/quor/builtins/collections/fixtures.h"

namespace quor::test {
namespace {

TEST(HashMap, FollowsAListOfPairsThroughRandomChanges) {
    Any const pairs = construct("HashMap<Integer, Integer>");
    std::vector<std::pair<int, int>> model;
    std::mt19937 random(3);
    for (int step = 0; step < 1000; ++step) {
        int const key = static_cast<int>(random() % 40);
        auto const place = std::ranges::find(model, key, &std::pair<int, int>::first);
        bool const has_key = place != model.end();
        ASSERT_EQ(call(pairs, "get", key, -1), has_key ? place->second : -1) << step;
        if (random() % 3 != 0) {
            ASSERT_TRUE(succeeds(call(pairs, "set", key, step)));
            if (!has_key)
                model.emplace_back(key, step);
            else
                place->second = step;
        } else {
            ASSERT_EQ(is_none(call(pairs, "remove", key)), !has_key) << step;
            if (has_key) model.erase(place);
        }
        std::string text;
        for (auto const& [name, value] : model) text += std::to_string(name) + ":" + std::to_string(value) + ",";
        if (!text.empty()) text.pop_back();
        ASSERT_EQ(plain(pairs), "{" + text + "}") << step;
    }
}

TEST(HashMap, IsMadeOfWholePairsOfItsTypesAndKeepsTheFirstOfAKey) {
    struct Row {
        Any source;
        char const* outcome;
    };
    for (auto const& [source, outcome] : {
             Row{list({list({0, "a"}), tuple({0, "c"})}), "{0:a}"},
             Row{map({{1, "b"}}), "{1:b}"},
             Row{list({list({"x", "a"})}), "[HashMap<Integer, String>] The key type is incompatible: x."},
             Row{list({list({0, 1})}), "[HashMap<Integer, String>] The value type is incompatible: 1."},
             Row{list({list({0})}), "Index out of range: 1."},
             Row{list({"k"}), "Index out of range: 1."},
         })
        EXPECT_EQ(plain(construct("HashMap<Integer, String>", source)), outcome);

    EXPECT_TRUE(error_of(construct("HashMap<Integer, String>", list({1}))).starts_with("[Option<I_Sequence"));
    EXPECT_EQ(error_of(call_quor("HashMap", Any::getType())),
              "[<class HashMap<Any, Any>>] Only immutable objects must be used as keys.");
    EXPECT_TRUE((HashMap<String, Type>::getClass().isAncestor(I_RuntimeOnly::getClass())));
}

TEST(HashMap, RefusesPairsOfOtherTypesAndStaysAsItWas) {
    HashMap<String, Integer> const pairs{{"a", 1}};
    I_MutableMap_Generic const& protocol = pairs;
    struct Row {
        Any result;
        char const* message;
    };
    for (auto const& [result, message] : {
             Row{call(pairs, "set", 1, 1), "An invalid key: 1."},
             Row{call(pairs, "set", "b", "x"), "An invalid value: x."},
             Row{call(pairs, "__add__", map({{1, 1}})), "An invalid key: 1."},
             Row{call(pairs, "extend", map({{"b", 2}, {"c", "x"}})),
                 "[HashMap<String, Integer>::extend] Invalid value: x."},
             Row{call(pairs, "swap", HashMap<String, Float>()), "Types mismatch."},
             Row{protocol.set(1, 1), "[HashMap<String, Integer>::set] Invalid key: 1."},
             Row{protocol.set("b", "x"), "[HashMap<String, Integer>::set] Invalid value: x."},
             Row{protocol.setChecked(None(), 1), "[HashMap<String, Integer>::set] Invalid key: ."},
         })
        EXPECT_EQ(error_of(result), message);
    EXPECT_EQ(plain(call(pairs, "__add__", map({{"a", 5}, {"b", 6}}))), "{a:5,b:6}");
    EXPECT_EQ(plain(pairs), "{a:1}");
}

TEST(HashMap, TellsItsWatchersOnlyOfRealChanges) {
    HashMap<String, Integer> const pairs{{"a", 1}, {"b", 2}};
    recorder const heard(pairs);
    EXPECT_TRUE(succeeds(call(pairs, "extend", pairs)));
    EXPECT_TRUE(succeeds(pairs.extend(HashMap<String, Integer>{{"a", 1}, {"b", 3}, {"c", 4}})));
    EXPECT_EQ(pairs.remove("a"), 1);
    EXPECT_TRUE(succeeds(pairs.swapChecked(pairs)));
    EXPECT_EQ(heard.take(), (messages{"9 b", "9 c", "10 a"}));
    EXPECT_EQ(shown(pairs.keys()) + shown(pairs.values()), "<List<String> ['b','c']><List<Integer> [3,4]>");
}

TEST(HashMap, AFrozenMapAcceptsOnlyWhatChangesNothing) {
    auto const pairs = frozen(HashMap<String, Integer>{{"a", 1}});
    EXPECT_TRUE(succeeds(pairs.set("a", 1)));
    EXPECT_TRUE(is_none(pairs.remove("a")) && is_none(call(pairs, "remove", "b")));
    for (Any const& result :
         std::initializer_list<Any>{pairs.set("a", 2), pairs.clear(), call(pairs, "remove", "a"),
                                    pairs.extend(HashMap<String, Integer>()), pairs.swapChecked(pairs)})
        EXPECT_EQ(error_of(result), kFrozen);

    auto const copy = pairs.toHashMap<I_Immutable, Any>();
    EXPECT_TRUE(succeeds(copy.set(1, "x")));
    pairs.replaceUnsafe({{"z", 26}});
    EXPECT_EQ(shown(copy) + plain(pairs), "<HashMap<I_Immutable, Any> {'a':1,1:'x'}>{z:26}");
}

TEST(Globals, ScriptsAndHostsShareOneTable) {
    Any const table = get_module("quor").unwrap().propertyValue("globals");
    EXPECT_TRUE(globals().isEmpty());
    EXPECT_TRUE(succeeds(call(table, "set", "answer", 42)));
    EXPECT_EQ(globals().remove("answer"), 42);
}

}  // namespace
}  // namespace quor::test
