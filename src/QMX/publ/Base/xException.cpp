#include "QMX/publ/Base/xException.h"

#include "qmx_engine_interfaces/I_Connection.h"

namespace qmx {
namespace {

constexpr UChar const* kUnknown = "UNKNOWN"_u;

template <class Char>
std::optional<String> Param(Char const* text) {
    if (!text) return std::nullopt;
    return String(text);
}

std::optional<String> Param(std::string const& text) {
    if (text.empty()) return std::nullopt;
    return String(text.data(), static_cast<int>(text.size()));
}

String PlaceText(char const* file, char const* function, unsigned line) {
    String place("FILE: ");
    place.append(file).append(" FUNCTION: ").append(function).append(" LINE: ").addUInt(line);
    return place;
}

}  // namespace

String (*gpFormatErrorMessage)(unsigned, UChar const* const*) = nullptr;

xException::xException(unsigned code) : mCode(code) {}

xException::xException(unsigned code, UChar const* p1, UChar const* p2, UChar const* p3, UChar const* p4)
    : mCode(code), mParams{Param(p1), Param(p2), Param(p3), Param(p4)} {}

xException::xException(unsigned code, char const* p1, char const* p2, char const* p3, char const* p4)
    : mCode(code), mParams{Param(p1), Param(p2), Param(p3), Param(p4)} {}

xException::xException(unsigned code, std::string const& p1, std::string const& p2, std::string const& p3,
                       std::string const& p4)
    : mCode(code), mParams{Param(p1), Param(p2), Param(p3), Param(p4)} {}

xException::xException(unsigned code, String const& message, I_Connection* connection)
    : mCode(code), mConnection(connection) {
    if (!message.isEmpty()) mParams[0] = message;
}

xException::xException(xException const&) = default;
xException& xException::operator=(xException const&) = default;
xException::~xException() = default;

String const& xException::get_Param(unsigned position) const {
    bool const present = position >= 1 && position <= kMaxParams && mParams[position - 1];
    return present ? *mParams[position - 1] : String::sEmpty();
}

String xException::get_ErrorString() const {
    if (!mConnection && gpFormatErrorMessage) return FormattedMessage();
    if (mConnection && !mParams[0]) return mConnection->get_LastErrorText();
    return FirstParamMessage();
}

void xException::FindAndReplaceParams(String const& find, String const& replacement) {
    for (auto& param : mParams) {
        if (param && param->indexOf(find) >= 0) *param = replacement;
    }
}

void xException::Clear() noexcept {
    for (auto& param : mParams) param.reset();
    mConnection.reset();
}

String xException::FormattedMessage() const {
    if (!gpFormatErrorMessage) return kUnknown;
    std::array<UChar const*, kMaxParams> texts;
    for (unsigned i = 0; i < kMaxParams; ++i) texts[i] = mParams[i] ? mParams[i]->c_str() : kUnknown;
    return gpFormatErrorMessage(mCode, texts.data());
}

String xException::FirstParamMessage() const { return mParams[0].value_or(kUnknown); }

String ksql::xKSQLException::get_ErrorString() const {
    constexpr unsigned kGroupMask = ~0xFFFu;
    return (get_ErrorCode() & kGroupMask) == kErrSql ? FirstParamMessage() : FormattedMessage();
}

void xInternalError::DummyCall() const {}
void xFeatureError::DummyCall() const {}
void xTypeError::DummyCall() const {}
void xValueError::DummyCall() const {}
void xOSFileError::DummyCall() const {}
void xAspectError::DummyCall() const {}
void xCompressorError::DummyCall() const {}
void xPictureError::DummyCall() const {}
void xExternalError::DummyCall() const {}
void ksql::xKSQLException::DummyCall() const {}
void ksql::xUserError::DummyCall() const {}

void ThrowInternalError(unsigned code, char const* file, char const* function, unsigned line, char const* text) {
    auto const wide = Param(text);
    ThrowInternalError(code, file, function, line, wide ? wide->c_str() : nullptr);
}

void ThrowInternalError(unsigned code, char const* file, char const* function, unsigned line, UChar const* text1,
                        UChar const* text2, UChar const* text3) {
    throw xInternalError(code, PlaceText(file, function, line).c_str(), text1, text2, text3);
}

}  // namespace qmx
