// The code that the pages for C++ and C developers show.

#include "Motor.cpp"
#include "QMX/publ/Base/xException.h"
#include "hosts/python/kestrimor_python.h"
#include "quor/builtins/collections/Interval.h"
#include "quor/capi/quor.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

class Pages : public testing::Test {
protected:
    static void SetUpTestSuite() { ASSERT_TRUE(kestrimor_python_start()); }
};

TEST_F(Pages, ShowClassesThatServeNativeCodeAndScripts) {
    Interval const interval = Result<Interval>::from(Interval::getClass()(1, 5)).unwrap();
    EXPECT_EQ(interval.high(), 5);
    Any const inside = PythonLanguage::evaluate("return [n for n in range(9) if span.contains(n) and n > span.low]",
                                                EvaluationScope("span", interval));
    EXPECT_EQ(shown(inside), shown(list({2, 3, 4})));

    auto const motor = std::make_shared<host::Motor>("left");
    EXPECT_EQ(host::choose("if motor.name == 'left': motor.run(50)\nreturn motor", motor), motor);
    EXPECT_EQ(motor->speed, 50);

    EXPECT_THROW(host::choose("return motor", nullptr), Error);
    for (auto const& [script, failure] : {
             std::pair("return motor.name", "There is no motor."),
             std::pair("motor.run(50)", "There is no motor."),
             std::pair("import host\nhost.Motor()",
                       "[Motor] Unable to create instance of the abstract class, "
                       "unimplemented methods:\n - __init__\nThe host gives its motors."),
             std::pair("import host\ndef __init__(self): pass\n"
                       "quor.defclass(['Other', [9, host.Motor], [23, host.Motor, __init__]])",
                       "[Other] Unable to use finalized class 'Motor' as parent."),
         })
        EXPECT_EQ(error_of(PythonLanguage::evaluate(script, EvaluationScope("motor", host::MotorHandle(nullptr)))),
                  failure);
}

TEST_F(Pages, ShowHowACProgramRunsAScript) {
#include "evaluate.c"
    EXPECT_EQ(Quor_Integer_Value(six), 6);
    for (Quor_Object* object : {six, scope, scopes}) Quor_DecRef(object);
}

TEST_F(Pages, ShowHowToTellTheCodeOfAnEngineError) {
    Result<Any> const failed = PythonLanguage::evaluate(
        "db = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM); db.create(); db.sqlExecute('typo')");
    ASSERT_TRUE(failed.isError());
    Error const error = failed.error();
    int reported = 0;
    auto const report = [&](int code) { reported = code; };
#include "cause.cpp"
    EXPECT_EQ(reported, 0x50001) << error.what();
}

}  // namespace
}  // namespace quor::test
