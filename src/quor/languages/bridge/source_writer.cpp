#include "quor/languages/bridge/source_writer.h"

#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/container/object_value_sequence.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/support/recursion_guard.h"

namespace quor::internal {

Result<String> source_writer::render(Any const& value) && {
    write(value);
    return failure_ ? as_handle<Result<String>>(failure_) : String::fromUtf16(text_);
}

void source_writer::spell_endless() { fail(error_recursion()); }

void source_writer::write(Any const& value) {
    if (failure_) return;
    recursion_guard const guard(recursive_operation::rendering, value.get());
    if (guard.refused()) return spell_endless();
    spell(value);
}

void source_writer::write_items(std::span<Any const> items) {
    for (Any const& item : items) {
        if (&item != items.data()) put(", ");
        write(item);
    }
}

void source_writer::write_entries(value_pairs const& entries, entry_form const& form) {
    for (auto const& entry : entries) {
        put(&entry == entries.data() ? "" : ", ", form.before);
        write(entry.first);
        put(form.between);
        write(entry.second);
        put(form.after);
    }
}

void source_writer::write_literal(String const& text, escape_rule escape) {
    String const plain = text.toString();
    put("\"");
    for (char16_t const unit : plain.view()) {
        if (std::string const escaped = escape(unit); escaped.empty()) {
            text_ += unit;
        } else {
            put(std::string_view(escaped));
        }
    }
    put("\"");
}

std::string short_escape(char16_t unit) {
    constexpr std::u16string_view kUnits = u"\"\\\b\t\n\f\r";
    constexpr std::string_view kLetters = "\"\\btnfr";
    size_t const position = kUnits.find(unit);
    return position == kUnits.npos ? std::string() : std::string{'\\', kLetters[position]};
}

value_vector items_of(Any const& sequence_or_set) {
    if (auto const* set = sequence_or_set.object_if<object_value_hash_set>()) return set->to_list();
    return sequence_or_set.object<object_value_sequence>().copy_and_load_items();
}

value_pairs entries_of(Any const& map) { return map.object<object_value_hash_map>().copy_and_load_pairs(); }

Any target_of(Any const& weak_reference) noexcept { return weak_reference.object<object_value_weak_ref>().resolve(); }

}  // namespace quor::internal
