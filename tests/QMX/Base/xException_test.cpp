#include "QMX/publ/Base/xException.h"

#include "QMX/publ/Base/Implements.h"
#include "qmx_engine_interfaces/I_Connection.h"
#include "tests/support/qmx/ScopedHook.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

class Connection : public Implements<I_Connection> {
public:
    String get_LastErrorText() const override { return "from the server"; }
};

String ListParams(unsigned code, UChar const* const* params) {
    String text;
    text.setIntAsHex(static_cast<int>(code));
    for (unsigned i = 0; i < xException::kMaxParams; ++i) text.append(" ").append(params[i]);
    return text;
}

TEST(Exception, TakesItsMessageFromTheFormatterTheFirstParameterOrTheConnection) {
    auto const connection = make_smart<Connection>();
    struct Row {
        xException const& error;
        char const* plain;
        char const* formatted;
    };
    for (auto const& [error, plain, formatted] : {
             Row{xValueError(0x62501), "UNKNOWN", "62501 UNKNOWN UNKNOWN UNKNOWN UNKNOWN"},
             Row{xOSFileError(0x1C, "Disk full", nullptr, "c"), "Disk full", "1C Disk full UNKNOWN c UNKNOWN"},
             Row{xException(1, String("own"), connection.get()), "own", "own"},
             Row{xException(1, String(), connection.get()), "from the server", "from the server"},
             Row{ksql::xUserError(0x50FFF, "raised"_u), "raised", "raised"},
             Row{ksql::xKSQLException(0x50000), "UNKNOWN", "UNKNOWN"},
             Row{ksql::xKSQLException(0x51000, "a"_u), "UNKNOWN", "51000 a UNKNOWN UNKNOWN UNKNOWN"},
         }) {
        ScopedHook const none(gpFormatErrorMessage, nullptr);
        EXPECT_EQ(error.get_ErrorString(), plain);
        ScopedHook const formatter(gpFormatErrorMessage, ListParams);
        EXPECT_EQ(error.get_ErrorString(), formatted);
    }
}

TEST(Exception, KeepsAnEmptyTextButNotAnEmptyStandardString) {
    EXPECT_NE(&xException(1, ""_u).get_Param(1), &String::sEmpty());

    xException const error(1, std::string(), std::string("two"));
    EXPECT_EQ(error.get_Param(2), "two");
    for (unsigned const absent : {0, 1, 3, 5}) EXPECT_EQ(&error.get_Param(absent), &String::sEmpty()) << absent;
}

TEST(Exception, ReplacesWholeParametersThatContainAText) {
    xException error(1, "user", "key=secret;", "secret");
    error.FindAndReplaceParams("secret", "***");
    EXPECT_EQ(error.get_Param(1), "user");
    EXPECT_EQ(error.get_Param(2), "***");
    EXPECT_EQ(error.get_Param(3), "***");
}

TEST(Exception, CopiesShareTheConnectionAndSurviveSelfAssignment) {
    auto const connection = make_smart<Connection>();
    xException original(7, String("text"), connection.get());
    xException copy(8, "a", "b");
    copy = original;
    copy = *&copy;
    original.Clear();

    EXPECT_EQ(connection->get_RefsCount(), 2u);
    EXPECT_EQ(copy.get_ErrorCode(), 7u);
    EXPECT_EQ(copy.get_Param(1), "text");
    EXPECT_EQ(copy.get_Param(2), "");
    EXPECT_EQ(original.get_ErrorString(), "UNKNOWN");
}

TEST(Exception, AnInternalErrorNamesItsPlace) {
    try {
        ThrowInternalError(kErrInternal, "a.cpp", "Run", 12, "why");
    } catch (xInternalError const& error) {
        EXPECT_EQ(error.get_ErrorCode(), 0x99000u);
        EXPECT_EQ(error.get_Param(1), "FILE: a.cpp FUNCTION: Run LINE: 12");
        EXPECT_EQ(error.get_Param(2), "why");
    }
}

}  // namespace
}  // namespace qmx::test
