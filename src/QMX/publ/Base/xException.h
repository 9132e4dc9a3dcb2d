#pragma once

#include <array>
#include <optional>
#include <string>

#include "QMX/publ/Base/ErrorCodes.h"
#include "QMX/publ/Base/smart_ptr.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

class I_Connection;

/// Turns an error code and its four parameters into a message. Set by the engine; may stay null.
extern String (*gpFormatErrorMessage)(unsigned code, UChar const* const* params);

/// A failure of the foundation: an error code and up to four texts. The message is made only when
/// somebody asks for it. The subclasses add nothing but a kind to catch.
class xException {
public:
    static constexpr unsigned kMaxParams = 4;

    explicit xException(unsigned code);
    /// A null text leaves its parameter absent.
    xException(unsigned code, UChar const* p1, UChar const* p2 = nullptr, UChar const* p3 = nullptr,
               UChar const* p4 = nullptr);
    xException(unsigned code, char const* p1, char const* p2 = nullptr, char const* p3 = nullptr,
               char const* p4 = nullptr);
    /// An empty text leaves its parameter absent.
    xException(unsigned code, std::string const& p1, std::string const& p2 = {}, std::string const& p3 = {},
               std::string const& p4 = {});
    /// A failure reported by a server. Without a message, the connection's last error is the message.
    xException(unsigned code, String const& message, I_Connection* connection);

    xException(xException const& other);
    xException& operator=(xException const& other);
    virtual ~xException();

    unsigned get_ErrorCode() const { return mCode; }
    /// The parameter at a position from 1 to 4; the shared empty string when there is none.
    String const& get_Param(unsigned position) const;
    /// The message: the engine's text for the code, else the first parameter, else "UNKNOWN".
    virtual String get_ErrorString() const;

    /// Replaces, as a whole, every parameter that contains `find`.
    void FindAndReplaceParams(String const& find, String const& replacement);
    /// Drops the parameters and the connection.
    void Clear() noexcept;

protected:
    /// The engine's text for the code; "UNKNOWN" when it installed no formatter.
    String FormattedMessage() const;
    /// The first parameter; "UNKNOWN" when it is absent.
    String FirstParamMessage() const;

private:
    unsigned mCode;
    std::array<std::optional<String>, kMaxParams> mParams;
    smart_ptr<I_Connection> mConnection;
};

// `DummyCall` does nothing. It anchors each class's type information in this library, so that a
// host catches the same type that was thrown.

/// A broken assumption; see `ThrowInternalError`.
class xInternalError : public xException {
public:
    using xException::xException;
    virtual void DummyCall() const;
};

/// A feature or type that is not supported.
class xFeatureError : public xException {
public:
    using xException::xException;
    virtual void DummyCall() const;
};

/// An enumeration value that its type cannot name.
class xTypeError : public xException {
public:
    using xException::xException;
    virtual void DummyCall() const;
};

/// A value that cannot be read, converted or stored.
class xValueError : public xException {
public:
    using xException::xException;
    virtual void DummyCall() const;
};

/// A failed file operation.
class xOSFileError : public xException {
public:
    using xException::xException;
    virtual void DummyCall() const;
};

/// An aspect slot that does not exist or is occupied.
class xAspectError : public xException {
public:
    using xException::xException;
    virtual void DummyCall() const;
};

/// A failure while compressing or expanding.
class xCompressorError : public xException {
public:
    using xException::xException;
    virtual void DummyCall() const;
};

/// A picture that cannot be converted.
class xPictureError : public xException {
public:
    using xException::xException;
    virtual void DummyCall() const;
};

/// Text from outside that cannot be read.
class xExternalError : public xException {
public:
    using xException::xException;
    virtual void DummyCall() const;
};

namespace ksql {

/// A failure of the SQL layer. Codes 0x50000 to 0x50FFF show their first parameter, others need `gpFormatErrorMessage`.
class xKSQLException : public xException {
public:
    using xException::xException;
    String get_ErrorString() const override;
    virtual void DummyCall() const;
};

/// An error that a script raised itself.
class xUserError : public xKSQLException {
public:
    using xKSQLException::xKSQLException;
    void DummyCall() const override;
};

}  // namespace ksql

/// Throws an `xInternalError` whose first parameter names the place and whose others are the texts.
[[noreturn]] void ThrowInternalError(unsigned code, char const* file, char const* function, unsigned line,
                                     char const* text = nullptr);
[[noreturn]] void ThrowInternalError(unsigned code, char const* file, char const* function, unsigned line,
                                     UChar const* text1, UChar const* text2 = nullptr, UChar const* text3 = nullptr);

}  // namespace qmx
