/*
 * Runs class definitions, extensions and property changes on several threads, and checks that
 * additions are kept, that readers see current values and that callbacks don't block definitions
 * elsewhere. The looping threads are std::jthread, so destroying one joins it, and the readers end
 * when that destruction requests a stop. The objects that these threads use are declared before
 * them and so outlive them.
 */
#include <future>
#include <thread>

#include "quor/builtins/logging/Logger.h"
#include "quor/builtins/logging/logging.h"
#include "tests/quor/core/class/definitions.h"

namespace quor::test {
namespace {

constexpr int kThreads = 4;
constexpr int kRounds = 50;

template <class Work>
void on_all_threads(Work const& work) {
    // Destroying this vector joins the threads, so `work` may refer to the caller's locals.
    std::vector<std::jthread> threads;
    for (int i = 0; i < kThreads; ++i) threads.emplace_back(work, i);
}

TEST(ConcurrentDefinition, ExtensionsAreAllKeptWhileTheClassIsUsed) {
    auto const cls = new_class({"A", list({E::fields, field("x", attributes().type(Type(new_class({"X"}))))}),
                                list({E::methods, method("m", 1)})});
    auto const child = new_class({"B", list({E::extends, cls})});
    on_all_threads([&](int thread) {
        for (int round = 0; round < kRounds; ++round) {
            // Unique across threads: thread 2 in round 7 uses 2 * 50 + 7 = 107, so no addition
            // replaces another.
            std::string const name = std::to_string(thread * kRounds + round);
            class_object(cls).add_class_property_unsafe(name.c_str(), &class_object(cls),
                                                        Property(method("p", round), String()));
            extend({cls, list({E::methods, method(name.c_str(), round)})}).unwrap();
            Any const instance = child();
            EXPECT_EQ(call(instance, "m"), 1);
            EXPECT_EQ(call(instance, name.c_str()), round);
            EXPECT_EQ(cls().propertyValue(name.c_str()), round);
        }
    });
    // The inherited `m` and one method from each of the 4 * 50 rounds make 201.
    EXPECT_EQ(class_object(child).members().methods.size(), kThreads * kRounds + 1U);
}

TEST(ConcurrentDefinition, PropertiesAreReadWhileTheyAreReplacedAddedAndSettled) {
    auto const cls = new_class({"A", list({E::properties, property("p")})});
    internal::object_value_class& object = class_object(cls);
    object.keep_for_ever();
    auto const giving = [](int answer) { return Property(method("p", answer), String()); };
    std::jthread const reader([&](std::stop_token const& stop) {
        for (int64_t last = 0; !stop.stop_requested();) {
            int64_t const next = Integer::cast(cls().propertyValue("p")).value();
            // `last` takes the new value while the old one is compared, so seeing an earlier `p`
            // after a later one fails.
            EXPECT_GE(next, std::exchange(last, next));
        }
    });
    for (int n = 1; n <= 500; ++n) {
        object.patch_property_unsafe("p", giving(n));
        object.add_class_property_unsafe("p{}"_string.arg(n), &object, giving(-n));
        // The rounds differ in what follows an addition: n = 4 and 5 settle the properties, 6
        // extends the class, and 7 does neither. The reads below must be right in each state.
        if (n % 4 < 2) object.settle_properties();
        if (n % 4 == 2) extend({cls, list({E::methods, method(("m" + std::to_string(n)).c_str())})}).unwrap();
        ASSERT_EQ(cls().propertyValue("p"), n);
        ASSERT_EQ(cls().propertyValue("p1"), -1);
    }
    // `p` comes first and `p1` to `p500` follow, so counting from one `p500` is number 501.
    EXPECT_EQ(object.properties().position_of("p500"), 501U);
}

TEST(ConcurrentDefinition, PropertiesAreReadWhileExtensionsAreRefused) {
    auto const cls = new_class({"A", list({E::properties, property("p")})});
    internal::object_value_class& object = class_object(cls);
    object.patch_property_unsafe("p", Property(method("p", 2), String()));
    object.add_class_property_unsafe("late", &object, Property(method("late", 3), String()));
    Any const refusal = closure([](Any const&) { return Error("refused"); });

    std::atomic<int> wrong = 0;
    std::vector<std::jthread> readers;
    for (int i = 0; i < kThreads; ++i) {
        readers.emplace_back([&](std::stop_token const& stop) {
            for (Any const instance = cls(); !stop.stop_requested();)
                wrong += instance.propertyValue("p") != 2 || instance.propertyValue("late") != 3;
        });
    }
    // The validator refuses each extension, and the two properties added beforehand must stay
    // readable throughout.
    for (int n = 0; n < 5000; ++n)
        EXPECT_TRUE(extend({cls, list({E::methods, method("m")}), list({E::validator, refusal})}).isError());
    // Stops and joins the readers, so `wrong` is final when it is read.
    readers.clear();
    EXPECT_EQ(wrong, 0);
}

TEST(ConcurrentDefinition, WatchersAndHandlersMayWaitForAThreadThatDefinesAClass) {
    std::vector<std::future<void>> definitions;
    int ready = 0;
    auto const define_elsewhere = [&] {
        // The future is stored because destroying one from std::async waits for its task. A
        // definition blocked by the calling thread then shows up as a timeout that leaves `ready`
        // unchanged.
        definitions.push_back(std::async(std::launch::async, [] { new_class({"B"}); }));
        ready += definitions.back().wait_for(std::chrono::seconds(10)) == std::future_status::ready;
    };
    auto const cls = new_class({"A"});
    cls.get()->watch(closure(define_elsewhere));
    (void)Error::installErrorHandler(I_Callable<None>(closure([&](Error const&) { define_elsewhere(); })));

    extend({cls}).unwrap();
    EXPECT_TRUE(extend({cls, list({E::fields})}).isError());
    (void)Error::installErrorHandler(None());
    // One definition finished inside the watcher and one inside the error handler.
    EXPECT_EQ(ready, 2);

    Logger::Handler const handler = closure([&](LogRecord const&) { define_elsewhere(); });
    get_logger().addHandler(handler);
    new_class({"C", list({E::validator, closure([](Any const&) { log_warning("Odd."); })})});
    get_logger().removeHandler(handler);
    EXPECT_EQ(ready, 3);
}

TEST(ConcurrentDefinition, AllThreadsGetTheSameInstantiations) {
    auto const generic = new_generic({"G<T>"});
    std::vector<Class_Generic> arguments;
    for (int round = 0; round < kRounds; ++round) arguments.push_back(new_class({"A"}));
    on_all_threads([&](int) {
        for (Class_Generic const& argument : arguments) EXPECT_TRUE(Class_Generic::cast(generic(argument)));
    });
    // Four threads ask for the same 50 arguments; a count of 50 shows that they share one
    // instantiation for each.
    EXPECT_EQ(class_object(generic).instantiations().size(), arguments.size());
}

}  // namespace
}  // namespace quor::test
