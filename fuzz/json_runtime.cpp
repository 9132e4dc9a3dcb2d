// The runtime's JSON reader. What it has read prints as strict JSON, which reads back and prints the same.

#include "QMX/publ/Util_classes/Json/Json.h"
#include "fuzz/support/target.h"
#include "quor/builtins/enums/JsonFormat.h"
#include "quor/core/text/encoding/utf.h"
#include "quor/documents/json/JsonDocument.h"

using namespace quor;

void fuzz::run(std::string_view input) {
    Result<JsonDocument> const result = JsonDocument::fromString(input);
    if (result.isError()) return;
    JsonDocument const document = result.unwrap();

    // The reader takes a deeper nesting than the printer.
    String compact;
    if (!succeeds<Error>([&] { compact = document.toString(JsonFormat::COMPACT); })) return;
    String const sorted = document.toString(JsonFormat::SORT_KEYS_NATURAL);
    require(qmx::Json(compact.c_str()).isValid() && qmx::Json(sorted.c_str()).isValid());

    // Invalid text converts to nothing, which is no key.
    if (!internal::validate_utf8(input)) return;
    require(JsonDocument::fromString(compact).unwrap().toString(JsonFormat::COMPACT) == compact);
    require(JsonDocument::fromString(sorted).unwrap().toString(JsonFormat::SORT_KEYS) ==
            document.toString(JsonFormat::SORT_KEYS));
}
