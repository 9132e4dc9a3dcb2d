#include <gmock/gmock.h>

#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/error/EvaluationError.h"
#include "quor/core/error/access_errors.h"
#include "quor/core/error/error_hooks.h"
#include "quor/core/type/Type.h"
#include "tests/support/runtime.h"

namespace quor {
namespace {

using namespace test;
using testing::HasSubstr;

template <class Exception>
Error thrown(Exception const& exception) {
    return Error::cast(closure([exception] { throw exception; })());
}

TEST(Error, ANativeExceptionBecomesAnErrorThatKeepsItAsItsCause) {
    Error const error = thrown(std::runtime_error("x"));
    EXPECT_STREQ(error.what(), "x");
    EXPECT_THROW(std::rethrow_exception(thrown(error).cause()), std::runtime_error);
    EXPECT_STREQ(thrown(7).what(), "Unhandled exception.");
    EXPECT_STREQ(Error::fromException(nullptr).what(), "Unhandled exception.");

    error.setCause(std::logic_error("y"));
    EXPECT_STREQ(Error::fromException(error.cause()).what(), "y");
}

TEST(Error, KeepsTheTextThatItLends) {
    Error const changed(String(100, u'x'));
    char const* const before = changed.what();
    changed.setMessage("y");
    EXPECT_EQ(before, std::string(100, 'x'));

    auto const text = std::make_shared<String>("first");
    Error const error("");
    Error::$_message.store(error, Computed<String>(closure([text] { return *text; })));

    internal::weak_hold const first(text->get());
    char const* const lent = error.what();
    *text = "second";
    Error::$_message.store(error, *text);
    EXPECT_STREQ(error.what(), "second");
    ASSERT_TRUE(first.resolve());
    EXPECT_STREQ(lent, "first");
}

TEST(Error, AThrownErrorComesBackAsItselfAndDoesNotKeepItselfAlive) {
    internal::weak_hold weak;
    {
        BadArgument const error("Bad.");
        weak = internal::weak_hold(error.get());
        EXPECT_EQ(thrown(error).get(), error.get());
        EXPECT_THROW(std::rethrow_exception(error.cause()), BadArgument);
        EXPECT_THROW(std::rethrow_exception(thrown(EvaluationError("Bad.")).cause()), EvaluationError);
    }
    EXPECT_FALSE(weak.resolve());
}

TEST(Error, TranslatorsRunNewestFirstRoundTheOlderOnes) {
    struct Own {};
    register_exception_handler([](auto const& rethrow) {
        try {
            rethrow();
        } catch (Own) {
            throw std::domain_error("older");
        }
    });
    register_exception_handler([](auto const& rethrow) {
        try {
            rethrow();
        } catch (std::domain_error const& caught) {
            throw Error("newer after {}"_string.arg(caught.what()));
        }
    });
    Error const error = thrown(Own());
    EXPECT_STREQ(error.what(), "newer after older");
    EXPECT_THROW(std::rethrow_exception(error.cause()), Own);
}

TEST(Error, TheSharedErrorsCannotBeChanged) {
    for (Error const& shared : {Error::frozen(), Error(StopIteration())}) {
        std::string const message = shared.what();
        EXPECT_EQ(thrown(shared).get(), shared.get());
        shared.setMessage("changed");
        (void)shared.setPropertyValue("value", 1);
        EXPECT_EQ(shared.what(), message);
        EXPECT_EQ(shared.value(), "");
    }
    EXPECT_EQ(StopIteration().propertyValue("message"), "StopIteration");
    EXPECT_THAT(error_of(StopIteration::getClass()()), HasSubstr("abstract class"));
    EXPECT_FALSE(StopIteration::cast(Error("Stop iteration")));
}

TEST(Error, TheHandlerSeesEachNewErrorOnceButNotItsOwn) {
    std::vector<std::string> seen;
    (void)Error::installErrorHandler(I_Callable<None>(closure([&](Error const& error) {
        seen.push_back(error.what());
        Error const inner("inner");
    })));
    Error const native("native");
    (void)call_quor("BadArgument", "script");
    (void)Error::frozen();
    EXPECT_TRUE(Error::installErrorHandler(None()));
    EXPECT_THAT(seen, testing::ElementsAre("native", "script"));
}

TEST(Error, HasAStackOnlyOnceItIsGiven) {
    Error const error("");
    EXPECT_FALSE(Error::$$stack(error).unwrap());
    error.setStack("here");
    EXPECT_EQ(Error::$$stack(error), "here");
}

TEST(Error, AScriptMayLeaveTheMessageOut) {
    EXPECT_EQ(error_of(call_quor("Error")), "");
    EXPECT_EQ(shown(call_quor("BadArgument")), "<BadArgument >");
}

TEST(Error, AnEvaluationErrorHasThePlacesItWasGiven) {
    EvaluationError const error("Unexpected token.", 10, 2);
    EXPECT_EQ(error.propertyValue("line"), 2);
    EXPECT_EQ(error.position().unwrap().value(), 10);
    EXPECT_FALSE(error.column());
    EXPECT_EQ(shown(error), "<EvaluationError Unexpected token.>");
}

TEST(Result, ClassifiesWhatAnUntypedCallGave) {
    EXPECT_EQ(Result<Integer>::from(3).unwrap().value(), 3);
    EXPECT_THAT(error_of(Result<Integer>::from("3")),
                testing::StartsWith("[Result<quor::Integer>] Unable to cast the source object: '3'.\n"));
    Result<Integer> const failed = Error::unknown();
    EXPECT_THROW(failed.unwrap(), Error);
    EXPECT_EQ(failed.unwrapOr(4).value(), 4);
    EXPECT_FALSE(failed.toOption());
    EXPECT_THROW(Option<Integer>().unwrap(), internal::bad_option_access);
}

}  // namespace
}  // namespace quor
