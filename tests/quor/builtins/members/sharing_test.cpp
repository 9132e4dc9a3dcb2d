#include <atomic>
#include <thread>

#include "quor/builtins/members/methods.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/objects/instance_annotations.h"
#include "quor/builtins/objects/watching.h"
#include "quor/core/signature/Signature.h"
#include "tests/quor/builtins/members/fixtures.h"

namespace quor::test {
namespace {

constexpr int kThreads = 4;
constexpr int kRounds = 50;

template <class Work>
void run_on_threads(Work const& work) {
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < kThreads; ++thread) {
        threads.emplace_back([&work, thread] {
            for (int round = 0; round < kRounds; ++round) work(thread * kRounds + round);
        });
    }
}

TEST(SharedMembers, AMultimethodGrowsWhileItIsCalled) {
    Multimethod<Any> const f("f", closure([](Integer const& n) { return n; }));
    run_on_threads([&](int n) {
        f.addOverloadChecked(closure([](String const& text) { return text; }));
        EXPECT_EQ(f(n), n);
        EXPECT_EQ(f("text"), "text");
    });
    EXPECT_EQ(f.object<internal::object_value_multimethod>().functions().size(), 1U + kThreads * kRounds);
}

TEST(SharedMembers, AMultimethodIsBoundWhileItGrows) {
    for (int round = 0; round < 100; ++round) {
        I_Callable_Generic const overload = closure([](Any const& self) { return self; });
        Multimethod<Any> const f("f", overload);
        std::jthread const other([&](std::stop_token const& stop) {
            while (!stop.stop_requested()) EXPECT_EQ(f.bindInstance(5)(), 5);
        });
        for (int i = 0; i < 50; ++i) f.addOverloadChecked(overload);
    }
}

TEST(SharedMembers, DefaultsHoldHoweverTheFirstCallAndTheFirstSignatureMeetThem) {
    for (int round = 0; round < 200; ++round) {
        I_Callable_Generic const add = closure([](Integer const& a, int b) { return a.value() + b; });
        add.object<internal::object_value_callable>().set_signature("a, b"_string);
        Multimethod<Any> const overloaded("f", closure([](Integer const& a, int b) { return a.value() + b; }));
        std::atomic<bool> has_started = false;
        std::jthread other([&] {
            has_started = true;
            (void)add.signature();
            (void)overloaded(1, 1);
        });
        while (!has_started) std::this_thread::yield();
        for (Any const& function : {Any(add), Any(overloaded)})
            function.object<internal::object_value_callable>().set_defaults({5});
        other.join();
        ASSERT_EQ(add.signature().default_vector().size(), 1U) << round;
        ASSERT_EQ(overloaded(2), 7) << round;
    }
}

TEST(SharedMembers, AMethodIsCalledWhileItsDefaultChangesAndItsClassBecomesLasting) {
    for (int round = 0; round < 10; ++round) {
        class_builder c("Sample");
        auto const echo = closure([](Any const&, String const& text) { return text; });
        c.method("m", echo).signature("self, text = 'text 0'");
        Class_Generic const cls = c.unwrap();
        std::jthread const other([&](std::stop_token const& stop) {
            Any const object = cls();
            while (!stop.stop_requested()) EXPECT_TRUE(String::cast(call(object, "m")).startsWith("text"));
        });

        auto& described = echo.object<internal::object_value_callable>();
        Any const object = cls();
        for (int n = 0; n < 400; ++n) {
            if (n == 200) (void)Type(cls);
            String const text = "text {}"_string.arg(n);
            described.set_defaults({text});
            ASSERT_EQ(shown(call(object, "m")), shown(text));
        }
    }
}

TEST(SharedMembers, AnOverloadThatIsAddedWhileDefaultsAreSetHasThem) {
    for (int round = 0; round < 500; ++round) {
        Multimethod<Any> const f("f");
        std::atomic<bool> has_started = false;
        std::jthread other([&] {
            I_Callable_Generic const add = closure([](Integer const& a, int b) { return a.value() + b; });
            has_started = true;
            f.addOverloadChecked(add);
        });
        while (!has_started) continue;
        f.object<internal::object_value_callable>().set_defaults({5});
        other.join();
        ASSERT_EQ(f(2), 7) << round;
    }
}

TEST(SharedMembers, OverloadsThatAreAddedAtOnceAgreeWhetherOneNeedsAnInstance) {
    for (int round = 0; round < 500; ++round) {
        Multimethod<Any> const f("f");
        I_Callable_Generic const independent = closure([] { return 1; });
        independent.setIndependent(true);
        std::atomic<bool> has_started = false;
        std::jthread other([&, dependent = closure([](Any const&) { return 2; })] {
            has_started = true;
            f.addOverloadChecked(dependent);
        });
        while (!has_started) continue;
        f.addOverloadChecked(independent);
        other.join();
        ASSERT_FALSE(f.isIndependent()) << round;
    }
}

TEST(SharedMembers, FieldsMethodsWatchersAndAnnotationsOfOneObjectChangeTogether) {
    Any const object = instance_of([](class_builder& c) { c.fields("annotations", "value"); });
    internal::instance_annotations const annotations(object, 0);

    run_on_threads([&](int n) {
        auto const heard = std::make_shared<std::atomic<int>>();
        Any const subscription = subscribe(object, closure([heard] { ++*heard; }));
        String const name = "m{}"_string.arg(n);

        annotations.set(name, n);
        EXPECT_FALSE(object.setFieldValue("value", name));
        EXPECT_FALSE(insert_method(object, name, make_constant_callable(n)).isError());
        EXPECT_EQ(call(object, name.c_str()), n);
        EXPECT_GE(*heard, 3);
    });
    EXPECT_FALSE(object.get()->has_watchers());
    for (int n = 0; n < kThreads * kRounds; ++n) EXPECT_EQ(annotations.value("m{}"_string.arg(n)), n);
}

TEST(SharedMembers, ADescriptionAndAPrototypeAreReadWhileTheyChange) {
    constexpr int kChanges = 5000;
    auto const function = make_constant_callable(0);
    auto& described = function.object<internal::object_value_callable>();
    auto const describe = [&](int n) {
        described.rename("name"_string);
        described.set_doc("doc"_string);
        described.set_defaults({n});
        described.set_prototype(n);
    };
    describe(0);
    std::jthread const writer([&] {
        for (int n = 0; n < kChanges; ++n) describe(n);
    });
    for (int n = 0; n < kChanges; ++n) {
        EXPECT_EQ(described.name(), "name");
        EXPECT_EQ(described.doc(), "doc");
        EXPECT_EQ(described.defaults().size(), 1U);
        EXPECT_TRUE(Integer::cast(described.prototype()));
    }
}

}  // namespace
}  // namespace quor::test
