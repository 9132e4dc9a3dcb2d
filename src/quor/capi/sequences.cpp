/*
 * Reads sequences for C code, one item at a time or many through tagged out-pointers, and builds
 * lists. Single reads meet in `item_of`, where the presence of a fallback chooses between `at` and
 * `atOr`, and end as a handle or a converted value. A binding walks tags, items and pointers in
 * step, notes failures on the way and compares the length last. Texts it lends that the sequence
 * does not keep are handed to the thread when it is destroyed.
 */
#include <cstdarg>
#include <cstring>
#include <type_traits>
#include <utility>

#include "quor/builtins/collections/List.h"
#include "quor/capi/boundary.h"
#include "quor/core/text/plain_string.h"

using namespace quor;
using namespace quor::capi;

namespace {

Any item_of(argument const& sequence, int index) {
    return sequence.as<I_Sequence_Generic>("[Quor_Sequence_At] Not a sequence: {}.").at(index);
}

Any item_of(argument const& sequence, int index, Any const& fallback) {
    return sequence.as<I_Sequence_Generic>("[Quor_Sequence_AtOr] Not a sequence: {}.").atOr(index, fallback);
}

Quor_Object* item_handle(Quor_Object* handle, int index, auto const&... fallback) noexcept {
    return reporting([&] {
        argument const sequence(handle);
        // Nothing is thrown for a sequence that is an Error: `report_error` deals with the slot,
        // and the handle itself goes back as a new reference.
        return new_reference(sequence.report_error() ? sequence.given() : item_of(sequence, index, fallback...));
    });
}

template <class T>
T item_as(Quor_Object* sequence, int index, auto... fallback) noexcept {
    // The fallback passes through the same conversion as an item: for index 9 of three items and
    // fallback 7, `atOr` gives 7 and `to` reads it back.
    return reporting([&] { return argument(item_of(argument(sequence), index, fallback...)).template to<T>(); });
}

int length_of(argument const& sequence) {
    return report_length(sequence.as<I_Sequence_Generic>("Not an 'I_Sequence': {}.").length().unwrap().value());
}

/// One run of `Quor_Sequence_Bind_Variadic`. It judges by its own failures, whatever the slot held before.
class binding {
public:
    binding(Quor_Object* sequence, va_list& targets) : sequence_(sequence), targets_(targets) {}
    binding(binding const&) = delete;
    // Runs however `run` ends, so text pointers written before a failure stay valid too.
    ~binding() { keep_bound_texts(std::move(text_owners_)); }

    bool run() {
        while (int const tag = va_arg(targets_, int))
            if (!bind(tag)) return false;
        // `index_` now equals the number of known tags. Tags 'i', 'i', 0 over three items write
        // both targets and still fail, as 3 is not 2. A failure noted earlier keeps its own Error
        // instead of the mismatch.
        int const length = length_of(sequence_);
        if (!failed_ && length != index_) throw Error("Arguments count mismatch.");
        return !failed_;
    }

private:
    /// Returns whether to go on: only a number stops the binding, so that the handles before it are all written.
    bool bind(int tag) {
        switch (tag) {
            case 'b': return bind_number<bool, bool>();
            case 'c':
            // Both cases of the letter share a signed type because only the bits are copied: 200
            // is written as the byte 0xC8, which an unsigned target reads as 200.
            case 'C': return bind_number<int8_t, int64_t>();
            case 't':
            case 'T': return bind_number<int16_t, int64_t>();
            case 'i':
            case 'I': return bind_number<int32_t, int64_t>();
            case 'h':
            case 'H':
            case 'l':
            case 'L': return bind_number<int64_t, int64_t>();
            // The double is rounded to a float and not refused, since `fitting` judges integers
            // only.
            case 'f': return bind_number<float, double>();
            case 'd': return bind_number<double, double>();
            case 'o': bind_object(); break;
            case 's': write(attempt([&] { return text(kNotUtf8).c_str(); })); break;
            case 'u': write(attempt([&] { return terminated_units(text(kNotUtf16)); })); break;
            default: break;
        }
        return true;
    }

    template <class Target, class Read>
    bool bind_number() {
        // After an earlier failure, say of a text, the item is not read: this target gets zero and
        // the binding stops.
        write(static_cast<Target>(failed_ ? Read()
                                          : attempt([&] { return fitting<Target>(argument(item()).to<Read>()); })));
        return !failed_;
    }

    /// Refuses an integer that would become another one. Bytes are cut, as callers rely on it.
    template <class Target, class Read>
    static Read fitting(Read number) {
        // The tag does not tell whether the target is signed, so either range will do. For 16 bits
        // that is -32768 to 65535: 40000 passes, and 70000 throws.
        if constexpr (std::is_same_v<Read, int64_t> && sizeof(Target) > 1)
            if (!std::in_range<Target>(number) && !std::in_range<std::make_unsigned_t<Target>>(number))
                throw Error("{} needs more than {} bits."_string.arg(number, 8 * static_cast<int>(sizeof(Target))));
        return number;
    }

    void bind_object() {
        Any object = attempt([&] { return item(); });
        // Gives the host the Error itself where the failed read left an empty handle.
        if (sequence_.report_error()) object = sequence_.given();
        // The reference passes to the host only if a target took the pointer; otherwise `object`
        // drops it here.
        if (write(handle_of(object.get()))) static_cast<void>(object.detach());
    }

    Any item() const { return item_of(sequence_, index_); }

    String text(char const* refusal) {
        argument const source(item());
        String const text = internal::plain_string(source.as<String>(refusal)).handle();
        bool const stored =
            sequence_.given().is(internal::object_kind::list) || sequence_.given().is(internal::object_kind::tuple);
        // A list or tuple keeps its items alive, so a text that is the very item needs no other
        // owner. One made for this read, or derived from the item, would go with the locals and
        // leave the lent pointer dangling. The owning list is made only when first needed.
        if (!stored || text.get() != source.given().get()) {
            if (!text_owners_) text_owners_ = List_Generic();
            text_owners_.appendUnsafe(text);
        }
        return text;
    }

    // An out-pointer carries no length, so the host can find the end only by a terminator.
    static char16_t const* terminated_units(String const& text) {
        return text.object<internal::object_value_string>().u16_form().terminated_units();
    }

    /// What `read` gives; zero, with the failure noted and stored, when it throws.
    template <class Read>
    auto attempt(Read const& read) noexcept -> decltype(read()) {
        decltype(read()) value{};
        // The lambda's true turns into false when `read` throws, and `|=` keeps a failure noted
        // for an earlier item.
        failed_ |= !reporting([&] {
            value = read();
            return true;
        });
        return value;
    }

    /// Goes on to the next item, and returns whether this one had a target.
    bool write(auto value) noexcept {
        // Index and list also advance for a failed or discarded item, or later tags would meet the
        // wrong items and pointers.
        ++index_;
        void* const target = va_arg(targets_, void*);
        // Copies as many bytes as `value` has, so its type must be exactly that of the target;
        // hence the cast in `bind_number`.
        if (target) std::memcpy(target, &value, sizeof value);
        return target != nullptr;
    }

    argument const sequence_;
    va_list& targets_;
    List_Generic text_owners_ = internal::empty_handle<List_Generic>();
    int index_ = 0;
    bool failed_ = false;
};

}  // namespace

int Quor_Sequence_Length(Quor_Object* sequence) {
    return reporting([&] { return length_of(argument(sequence)); });
}

Quor_Object* Quor_Sequence_At(Quor_Object* sequence, int index) { return item_handle(sequence, index); }
bool Quor_Sequence_At_Bool(Quor_Object* sequence, int index) { return item_as<bool>(sequence, index); }
double Quor_Sequence_At_Double(Quor_Object* sequence, int index) { return item_as<double>(sequence, index); }
int64_t Quor_Sequence_At_Int64(Quor_Object* sequence, int index) { return item_as<int64_t>(sequence, index); }

Quor_Object* Quor_Sequence_AtOr(Quor_Object* sequence, int index, Quor_Object* fallback) {
    // A NULL fallback still counts as one: it stands for None and selects `atOr`.
    return item_handle(sequence, index, shared(fallback));
}

bool Quor_Sequence_AtOr_Bool(Quor_Object* sequence, int index, bool fallback) {
    return item_as<bool>(sequence, index, fallback);
}

double Quor_Sequence_AtOr_Double(Quor_Object* sequence, int index, double fallback) {
    return item_as<double>(sequence, index, fallback);
}

int64_t Quor_Sequence_AtOr_Int64(Quor_Object* sequence, int index, int64_t fallback) {
    return item_as<int64_t>(sequence, index, fallback);
}

bool Quor_Sequence_Bind_Variadic(Quor_Object* sequence, ...) {
    va_list targets;
    va_start(targets, sequence);
    // The binding is a temporary that ends inside the lambda, so its texts have been handed to the
    // thread before the host sees the result.
    bool const bound = reporting([&] { return binding(sequence, targets).run(); });
    va_end(targets);
    return bound;
}

Quor_Object* Quor_List_New() {
    return quietly([] { return new_reference(List_Generic()); });
}

Quor_Object* Quor_List_Append(Quor_Object* list, Quor_Object* item) {
    return returning_failure([&] {
        Any const appended = shared(item);
        // An Error that `append` returns passes on as an ordinary result and leaves the slot
        // alone, while a wrong `list` throws and is stored.
        Any result = argument(list).as<List_Generic>("Not a 'List': {}.").append(appended);
        return result ? result : None();
    });
}
