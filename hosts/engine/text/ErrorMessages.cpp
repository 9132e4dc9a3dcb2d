#include "hosts/engine/text/ErrorMessages.h"

#include <algorithm>
#include <iterator>

#include "QMX/publ/Base/ErrorCodes.h"

namespace kestrimor::engine {
namespace {

struct Message {
    unsigned code;
    char const* text;  ///< A digit stands for the parameter at that position.
};

constexpr Message kMessages[] = {
    {qmx::kErrEnumDefinitionSyntax, "The definition is wrong at position 1."},
    {qmx::kErrFileLocked, "The file is in use: 1"},
    {qmx::kErrFileNotFound, "There is no such file: 1"},
    {qmx::kErrFileIsOpen, "The file is open already: 1"},
    {qmx::kErrFileReadOnly, "The file is read-only: 1"},
    {qmx::kErrFileNameTooLong, "The file name is longer than 2 characters: 1"},
    {qmx::kErrReadPastPages, "The file ends before the data."},
    {qmx::kErrStreamNotANumber, "The text is no number."},
    {qmx::kErrDateSyntax, "Not a date of the form 3: 1"},
    {qmx::kErrDateRange, "There is no such date: 1"},
    {qmx::kErrTimeSyntax, "Not a time of the form 3: 1"},
    {qmx::kErrTimeRange, "There is no such time: 1"},
    {qmx::kErrDateTimeSyntax, "Not a date and time of the form 3: 1"},
    {qmx::kErrDateTimeRange, "There is no such date and time: 1"},
    {qmx::kErrUnknownEnumerator, "There is no value of that name: 1"},
    {qmx::kErrArrayIndex, "The array has only 2 items."},
    {qmx::kErrArrayBinaryForm, "The stored array is damaged."},
    {qmx::kErrNotJson, "Not JSON: 1"},
    {qmx::kErrPictureNotSupported, "Pictures of this kind are not supported."},
    {qmx::kErrPictureConversion, "The picture cannot be converted."},
    {qmx::kErrCompression, "The data cannot be compressed or expanded (1)."},
    {qmx::kErrUnnamedEnumerator, "The type has no name for the value 2."},
};

bool IsParameter(char character) { return character >= '1' && character <= '4'; }

}  // namespace

qmx::String FormatErrorMessage(unsigned code, qmx::UChar const* const* parameters) {
    auto const message = std::ranges::find(kMessages, code, &Message::code);
    if (message == std::end(kMessages)) return qmx::String(parameters[0]);

    qmx::UString text;
    for (char const* next = message->text; *next; ++next) {
        if (IsParameter(*next))
            text += parameters[*next - '1'];
        else
            text += static_cast<qmx::UChar>(*next);
    }
    return qmx::String(text);
}

}  // namespace kestrimor::engine
