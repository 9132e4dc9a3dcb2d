#include <latch>
#include <thread>

#include "quor/builtins/logging/logging.h"
#include "quor/builtins/logging/warnings.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/class/Generic.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/lookup.h"
#include "quor/core/module/main_thread.h"
#include "quor/core/module/modules.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

constexpr int kThreads = 8;

/// What `body` gives on each of several threads that start together.
std::vector<Any> race(std::function<Any(int)> const& body) {
    std::vector<Any> results(kThreads);
    std::latch start(kThreads);
    std::vector<std::thread> threads;
    for (int i = 0; i < kThreads; ++i)
        threads.emplace_back([&, i] {
            start.arrive_and_wait();
            results[i] = body(i);
        });
    for (std::thread& thread : threads) thread.join();
    return results;
}

void expect_one_object(std::vector<Any> const& results) {
    for (Any const& result : results) EXPECT_TRUE(result && result.get() == results.front().get()) << result;
}

TEST(ConcurrentModules, AreMadeOnceAndLoseNoMember) {
    expect_one_object(race([](int i) {
        Module const module = get_module("shared.by.all").unwrap();
        String const name = "C{}"_string.arg(i);
        module.addClass(internal::class_builder(name).unwrap()).unwrap();
        module.setAnnotation(name, i);
        EXPECT_TRUE(find_class(name));
        return module;
    }));
    Module const module = find_module("shared.by.all").unwrap();
    for (int i = 0; i < kThreads; ++i) {
        String const name = "C{}"_string.arg(i);
        EXPECT_TRUE(Class_Generic::cast(module.propertyValue(name))) << i;
        EXPECT_EQ(module.annotationValue(name), i);
    }
}

TEST(ConcurrentGenerics, GiveOneClassWhileTheirDefaultsChange) {
    auto const pair = Generic_Generic::cast(internal::class_builder(String("Pair<A, B>")).unwrap());
    expect_one_object(race([&](int) {
        EXPECT_TRUE(is_none(pair.setPropertyValue("parameterDefaults", list({Any::getType(), String::getType()}))));
        return pair(Integer::getType());
    }));
}

TEST(ConcurrentBoxes, ShareOneClassAndSwapInBothDirections) {
    int a = 0, b = 0;
    Boxed<int*> const boxes[] = {Boxed(&a), Boxed(&b)};
    expect_one_object(race([&](int i) {
        for (int round = 0; round < 1000; ++round) boxes[i % 2].swap(boxes[1 - i % 2]).unwrap();
        return Boxed<int*>::getClass();
    }));
    EXPECT_EQ(boxes[0].value(), &a);
    EXPECT_EQ(boxes[1].value(), &b);
}

TEST(ConcurrentSettings, AreChangedWhileOthersReadThem) {
    constexpr WarningID kIds[] = {WarningID::CLASS_MISSING_DOC, WarningID::CLASS_NAME_FIRST_NOT_UPPER};
    race([&](int thread) {
        for (int round = 0; round < 1000; ++round) {
            yield();
            if (std::cmp_greater_equal(thread, std::size(kIds))) continue;
            internal::g_yield = internal::g_yield.load();
            bool const on = !is_warning_enabled(kIds[thread]);
            set_warning_enabled(kIds[thread], on);
            EXPECT_EQ(is_warning_enabled(kIds[thread]), on);
        }
        return Any();
    });
}

TEST(ImplicitConstruction, MutesTheErrorsOfItsOwnThreadOnly) {
    internal::class_builder noisy(String("Noisy"));
    noisy.method(Any::$__init__, closure([](Any const&, Integer const&) {
                     log_error("mine");
                     std::thread([] { log_error("another thread's"); }).join();
                 }));
    Class_Generic const cls = noisy.unwrap();

    testing::internal::CaptureStderr();
    EXPECT_FALSE(cls.coerce(1).isError());
    log_error("afterwards");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "another thread's\nafterwards\n");
}

}  // namespace
}  // namespace quor::test
