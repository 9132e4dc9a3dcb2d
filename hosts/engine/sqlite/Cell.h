#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace kestrimor::engine {

using Null = std::monostate;

struct Blob {
    std::string bytes;
    bool operator==(Blob const&) const = default;
};

/// A datum as SQLite keeps it. Texts are UTF-8.
using Cell = std::variant<Null, std::int64_t, double, std::string, Blob>;
using Row = std::vector<Cell>;

struct BlobView {
    std::string_view bytes;
};

/// A cell whose bytes lie elsewhere.
using CellView = std::variant<Null, std::int64_t, double, std::string_view, BlobView>;

CellView ViewOf(Cell const& cell);
Cell CopyOf(CellView const& cell);

inline bool HoldsNull(Cell const& cell) { return std::holds_alternative<Null>(cell); }

/// The cell's integer; 0 when it holds something else.
std::int64_t IntegerOf(Cell const& cell);

/// The bytes of a text or blob; none for the other kinds.
std::string_view BytesOf(Cell const& cell);
inline std::string TextOf(Cell const& cell) { return std::string(BytesOf(cell)); }

/// SQL text that gives exactly this cell.
std::string Literal(Cell const& cell);
void AppendLiteral(std::string& sql, CellView const& cell);

/// The name as an SQL identifier, whatever it holds.
std::string Quoted(std::string_view name);

/// Whether SQLite takes the two for one name.
bool SameName(std::string_view one, std::string_view other);

/// Sorts names, with those that SQLite takes for one as equals.
struct NameOrder {
    using is_transparent = void;
    bool operator()(std::string_view one, std::string_view other) const;
};

/// The texts that `spell` makes of the items, with `separator` between them.
template <class Items, class Spell>
std::string Joined(Items const& items, std::string_view separator, Spell spell) {
    std::string text;
    std::string_view before;
    for (auto const& item : items) {
        text.append(before).append(spell(item));
        before = separator;
    }
    return text;
}

}  // namespace kestrimor::engine
