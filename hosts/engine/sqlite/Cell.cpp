#include "hosts/engine/sqlite/Cell.h"

#include <sqlite3.h>

#include <array>
#include <charconv>
#include <cmath>

#include "hosts/engine/sqlite/Failures.h"

namespace kestrimor::engine {
namespace {

void AppendEnclosed(std::string& sql, std::string_view text, char mark) {
    sql += mark;
    for (std::size_t found; (found = text.find(mark)) != text.npos; text.remove_prefix(found + 1))
        sql.append(text, 0, found + 1) += mark;
    sql.append(text) += mark;
}

void AppendBlob(std::string& sql, std::string_view bytes) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    sql += "X'";
    for (unsigned char const byte : bytes) (sql += digits[byte >> 4]) += digits[byte & 15];
    sql += '\'';
}

void AppendReal(std::string& sql, double number) {
    if (std::isnan(number)) {
        sql += "NULL";
    } else if (std::isinf(number)) {
        sql += number > 0 ? "9e999" : "-9e999";
    } else if (number != 0 && std::abs(number) < 1e-280) {
        // SQLite misreads the smallest numbers in any form. A power of two moves them without a loss.
        constexpr double shift = 0x1p-537;
        AppendReal(sql, number / shift);
        sql += " * ";
        AppendReal(sql, shift);
    } else {
        // SQLite's reader can miss the shortest form by one bit, so spare digits are written.
        constexpr int decimals = 19;
        std::array<char, 32> text;
        sql.append(text.data(),
                   std::to_chars(text.begin(), text.end(), number, std::chars_format::scientific, decimals).ptr);
    }
}

// SQL text ends at a zero, and a blob that is cast to text is read in the encoding of the database. SQLite's shell,
// which reads dumps too, takes the CR off a line that ends in CR LF.
void AppendText(std::string& sql, std::string_view text) {
    if (text.find('\0') == text.npos && text.find("\r\n") == text.npos) return AppendEnclosed(sql, text, '\'');
    std::string escaped;
    for (char const c : text) {
        if (c == '\0')
            escaped += "~0";
        else if (c == '\r')
            escaped += "~2";
        else if (c == '~')
            escaped += "~1";
        else
            escaped += c;
    }
    sql += "replace(replace(replace(";
    AppendEnclosed(sql, escaped, '\'');
    sql += ", '~0', char(0)), '~2', char(13)), '~1', '~')";
}

}  // namespace

CellView ViewOf(Cell const& cell) {
    if (auto const* integer = std::get_if<std::int64_t>(&cell)) return *integer;
    if (auto const* real = std::get_if<double>(&cell)) return *real;
    if (auto const* text = std::get_if<std::string>(&cell)) return std::string_view(*text);
    if (auto const* blob = std::get_if<Blob>(&cell)) return BlobView{blob->bytes};
    return Null();
}

Cell CopyOf(CellView const& cell) {
    if (auto const* integer = std::get_if<std::int64_t>(&cell)) return *integer;
    if (auto const* real = std::get_if<double>(&cell)) return *real;
    if (auto const* text = std::get_if<std::string_view>(&cell)) return std::string(*text);
    if (auto const* blob = std::get_if<BlobView>(&cell)) return Blob{std::string(blob->bytes)};
    return Null();
}

std::int64_t IntegerOf(Cell const& cell) {
    auto const* integer = std::get_if<std::int64_t>(&cell);
    return integer ? *integer : 0;
}

std::string_view BytesOf(Cell const& cell) {
    if (auto const* text = std::get_if<std::string>(&cell)) return *text;
    if (auto const* blob = std::get_if<Blob>(&cell)) return blob->bytes;
    return {};
}

std::string Literal(Cell const& cell) {
    std::string sql;
    AppendLiteral(sql, ViewOf(cell));
    return sql;
}

void AppendLiteral(std::string& sql, CellView const& cell) {
    if (auto const* integer = std::get_if<std::int64_t>(&cell))
        sql += std::to_string(*integer);
    else if (auto const* real = std::get_if<double>(&cell))
        AppendReal(sql, *real);
    else if (auto const* text = std::get_if<std::string_view>(&cell))
        AppendText(sql, *text);
    else if (auto const* blob = std::get_if<BlobView>(&cell))
        AppendBlob(sql, blob->bytes);
    else
        sql += "NULL";
}

std::string Quoted(std::string_view name) {
    if (name.find('\0') != name.npos) Fail("a name cannot hold a zero character");
    std::string sql;
    AppendEnclosed(sql, name, '"');
    return sql;
}

bool SameName(std::string_view one, std::string_view other) {
    return one.size() == other.size() &&
           (one.empty() || sqlite3_strnicmp(one.data(), other.data(), static_cast<int>(one.size())) == 0);
}

bool NameOrder::operator()(std::string_view one, std::string_view other) const {
    if (one.size() != other.size()) return one.size() < other.size();
    return !one.empty() && sqlite3_strnicmp(one.data(), other.data(), static_cast<int>(one.size())) < 0;
}

}  // namespace kestrimor::engine
