#include "quor/core/error/EvaluationError.h"

#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

struct EvaluationError_Impl {
    static void init(EvaluationError const& self, String const& message, Option<Integer> const& position,
                     Option<Integer> const& line, Option<Integer> const& column, Option<Integer> const& length) {
        self.setMessage(message);
        self.setPosition(position);
        self.setLine(line);
        self.setColumn(column);
        self.setLength(length);
    }
};

void define_evaluation_error(internal::class_builder& c) {
    using Self = EvaluationError;
    c.extends<Error>().doc("An error produced while evaluating code, with optional source position information.");
    c.fields(Self::$_position, Self::$_line, Self::$_column, Self::$_length);

    c.method<&EvaluationError_Impl::init>(Any::$__init__, "self, message, position, line, column, length")
        .overrides<Error>()
        .defaults(None(), None(), None(), None())
        .example_cpp(R"(const auto err = EvaluationError( "Message"_string, 10, 2, 5, 4 );)");

    c.property(Self::$$position)
        .get_set(Self::$_position)
        .doc("Zero-based character offset in the evaluated code, if available.");
    c.property(Self::$$line).get_set(Self::$_line).doc("One-based line number in the evaluated code, if available.");
    c.property(Self::$$column)
        .get_set(Self::$_column)
        .doc("One-based column number in the evaluated code, if available.");
    c.property(Self::$$length)
        .get_set(Self::$_length)
        .doc("Character length of the highlighted source range, if available.");
}

}  // namespace

constinit internal::native_class EvaluationError::definition{
    kCast, {.name = "EvaluationError", .define = define_evaluation_error}};

EvaluationError::EvaluationError(String message, Option<Integer> position, Option<Integer> line, Option<Integer> column,
                                 Option<Integer> length)
    : handle(internal::unchecked, getClass()(message, position, line, column, length)) {}

}  // namespace quor
