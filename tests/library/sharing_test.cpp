// Eight threads use the same lists, maps, signals, lazy values and classes at once, each of them by way of the others.

#include <gmock/gmock.h>

#include <array>
#include <atomic>
#include <latch>
#include <thread>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/logging/Logger.h"
#include "quor/builtins/objects/watching.h"
#include "quor/builtins/signals/Signal.h"
#include "quor/core/object/MessageId.h"
#include "quor/documents/json/JsonDocument.h"
#include "quor/documents/xml/XmlNode.h"
#include "tests/quor/core/class/definitions.h"
#include "tests/support/bindings.h"

namespace quor::test {
namespace {

constexpr int kThreads = 8;
constexpr int kRounds = 40;
constexpr int kEntries = kThreads * kRounds;

void on_threads(int count, std::function<void(int thread)> const& work) {
    std::latch start(count);
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < count; ++thread) {
        threads.emplace_back([&, thread] {
            start.arrive_and_wait();
            EXPECT_NO_THROW(work(thread));
        });
    }
}

int number(Any const& value) { return static_cast<int>(Result<Integer>::from(value).unwrap().value()); }

/// In each round a thread makes an entry, an instance of that round's class, and emits it. One slot appends it to a
/// list, whose length is a cached value, and another files it in a map. The class is a lazy value that the quickest
/// thread defines.
class Sharing : public testing::Test {
protected:
    Sharing() {
        for (int round = 0; round < kRounds; ++round)
            classes.emplace_back(closure([this, round] { return define_class(round); }));
        posted.connect(closure([this](Any const& entry) { return entries.append(entry); })).unwrap();
        watch(entries, closure([this](MessageId message) { insertions += message == MessageId::SEQUENCE_INSERTED; }))
            .unwrap();
        posted.connect(closure([this](Any const& entry) { return by_key.set(key_of(entry), entry); })).unwrap();
    }

    Any define_class(int round) {
        ++definitions;
        return try_class({"Round{}"_string.arg(round), list({E::extends, base}), list({E::parent_module, module}),
                          list({E::properties, property("round", round)})});
    }

    static int thread_of(Any const& entry) { return number(entry.fieldValue("thread")); }
    static int round_of(Any const& entry) { return number(entry.propertyValue("round")); }
    static String key_of(int thread, int round) { return "{}/{}"_string.arg(thread, round); }
    static String key_of(Any const& entry) { return key_of(thread_of(entry), round_of(entry)); }

    Any make_entry(int thread, int round) {
        classes[(round + 1) % kRounds].evaluateAsync();
        auto const cls = Class_Generic::cast(classes[round].evaluate());
        EXPECT_EQ(module.findClass("Round{}"_string.arg(round)).get(), cls.get());
        list_classes[thread].push_back(List_Generic::getClass()(cls));

        Any const entry = cls();
        EXPECT_FALSE(Error::cast(entry.setFieldValue("thread", thread)));
        return entry;
    }

    /// A slot of the thread's own hears its entry once, however the other slots come and go.
    void post(Any const& entry) {
        auto const heard = std::make_shared<std::atomic<int>>();
        I_Callable<None> const slot =
            closure([heard, entry](Any const& other) { *heard += other.get() == entry.get(); });
        posted.connect(slot).unwrap();
        posted(entry).unwrap();
        EXPECT_TRUE(posted.disconnect(slot));
        EXPECT_EQ(*heard, 1);
    }

    /// The method reaches every class, whether that is defined before, meanwhile or later.
    void extend_base(Any const& entry) {
        std::string const name = key_of(entry).toStdString();
        extend({base, list({E::methods, method(name.c_str(), round_of(entry))})}).unwrap();
        EXPECT_EQ(call(entry, name.c_str()), round_of(entry));
    }

    /// Puts something into a list and a map whose other content is changing, and takes it out again.
    void borrow_room(String const& key) {
        scratch.appendAt(0, key).unwrap();
        by_key.set("busy " + key.toStdString(), key).unwrap();
        EXPECT_TRUE(scratch.contains(key));
        EXPECT_EQ(scratch.removeAll(key), 1);
        EXPECT_EQ(by_key.remove(String("busy " + key.toStdString())).get(), key.get());
    }

    /// At any moment the list has each thread's entries in order, without a gap. Returns how many each has.
    std::array<int, kThreads> count_entries() {
        std::array<int, kThreads> counts{};
        for (Any const& entry : entries) EXPECT_EQ(round_of(entry), counts.at(thread_of(entry))++);
        return counts;
    }

    Module const module = internal::create_module("shared");
    Class_Generic const base =
        new_class({"Entry", list({E::fields, field("thread", attributes().type(Integer::getType()))})});
    std::vector<Computed<Any>> classes;
    std::array<std::vector<Any>, kThreads> list_classes;

    Signal const posted;
    List<Any> const entries;
    List<Any> const scratch;
    HashMap<String, Any> const by_key;
    Computed_Generic const length = Computed_Generic::createInstance(
        Computed_Generic::Policy::CACHED, closure([](List_Generic const& items) { return items.length(); }), {entries});

    std::atomic<int> definitions = 0;
    std::atomic<int> insertions = 0;
};

TEST_F(Sharing, NothingIsLostOrDoneTwice) {
    on_threads(kThreads, [this](int thread) {
        for (int round = 0; round < kRounds; ++round) {
            Any const entry = make_entry(thread, round);
            post(entry);
            if (round % kThreads == thread) extend_base(entry);
            borrow_room(key_of(entry));

            EXPECT_EQ(by_key.get(key_of(entry), None()).get(), entry.get());
            EXPECT_GT(number(length.evaluate()), round);
            EXPECT_EQ(count_entries()[thread], round + 1);
        }
    });

    for (int const count : count_entries()) EXPECT_EQ(count, kRounds);
    EXPECT_EQ(length.evaluate(), kEntries);
    EXPECT_EQ(insertions, kEntries);
    EXPECT_EQ(by_key.length(), kEntries);
    EXPECT_TRUE(scratch.isEmpty());
    EXPECT_EQ(posted.connectedSlots().length(), 2);

    EXPECT_EQ(definitions, kRounds);
    EXPECT_EQ(base.childClasses().length(), kRounds);
    for (int round = 0; round < kRounds; ++round) {
        EXPECT_EQ(Class_Generic::cast(classes[round]).definedMethods().length(), kRounds);
        for (auto const& seen : list_classes) EXPECT_EQ(seen[round].get(), list_classes[0][round].get());
    }
}

/// An object of a class of texts keeps only its latest ones, so the other threads soon free what one has borrowed.
TEST(ChangingText, IsReadWholeWhileOtherThreadsReadIt) {
    std::atomic<size_t> calls = 0;
    internal::class_builder c("Changing");
    c.extends<String>()
        .method("toString", closure([&](Any const&) { return String(50 + ++calls % 10, u'x'); }))
        .overrides<String>();
    String const text = String::cast(c.unwrap().allocateInstance().unwrap());

    std::function<std::string()> const uses[]{
        [&] { return JsonDocument(JsonArray{text}).toString(); },
        [&] { return XmlNode(text, "", text).toString(); },
        [&] { return get_logger(text).name(); },
        [&] { return shown(call(call_kestrimor("Value", text), "asString")); },
    };
    on_threads(kThreads, [&](int thread) {
        for (int i = 0; i < 1000; ++i) {
            std::string const seen = uses[(thread + i) % std::size(uses)]();
            ASSERT_THAT(seen, testing::ContainsRegex("x{50}"));
            ASSERT_EQ(seen.find_first_not_of("x<>/[]\"'\n\t"), seen.npos) << seen;
        }
    });
}

/// Two threads exchange the contents again and again, each naming the two in its own order.
template <class Container>
void swap_in_opposite_orders(Container const& one, Container const& other, auto const& swap) {
    constexpr int kSwaps = 5000;
    std::string const first = shown(one), second = shown(other);
    on_threads(2, [&](int thread) {
        for (int i = 0; i < kSwaps; ++i) {
            (thread ? std::invoke(swap, one, other) : std::invoke(swap, other, one)).unwrap();
            if (i % 50 == 0) {
                EXPECT_THAT(shown(one), testing::AnyOf(first, second));
            }
        }
    });
    EXPECT_EQ(shown(one), first);
    EXPECT_EQ(shown(other), second);
}

TEST(OppositeSwaps, NeitherDeadlockNorMixTheContents) {
    swap_in_opposite_orders(JsonArray{1, 1}, JsonArray{2}, &JsonArray::swap);
    swap_in_opposite_orders(JsonObject{{"a", 1}, {"b", 1}}, JsonObject{{"c", 2}}, &JsonObject::swap);
    swap_in_opposite_orders(List<Integer>{1, 1}, List<Integer>{2}, &List_Generic::swapChecked);
    using Map = HashMap<String, Integer>;
    swap_in_opposite_orders(Map{{"a", 1}, {"b", 1}}, Map{{"c", 2}}, &Map::swapChecked);
}

}  // namespace
}  // namespace quor::test
