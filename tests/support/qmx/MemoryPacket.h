#pragma once

#include <deque>
#include <string>
#include <variant>

#include "QMX/publ/Util_classes/Strings/String.h"
#include "tests/support/qmx/NumberPacket.h"

namespace qmx::test {

/// Both ends of a link: a queue of typed items. Taking an item of another type than was put in, or
/// more than there is, throws `std::runtime_error`.
class MemoryPacket final : public NumberPacket<MemoryPacket> {
public:
    /// `std::string` holds raw data.
    using Item = std::variant<bool, unsigned char, short, unsigned short, int, unsigned, long long, unsigned long long,
                              float, double, std::string, String>;

    /// What was put in and not yet taken out. Tests may inspect and damage it.
    std::deque<Item> items;
    I_Converter* converter = nullptr;
    bool isSingleByte = false;

    I_Converter* get_Converter() const override { return converter; }
    bool get_IsSingleByte() const override { return isSingleByte; }
    void put_ValueCount(unsigned short count) override { mValueCount = count; }
    unsigned get_ValueCount() const override { return mValueCount; }

    /// No bytes make no item.
    void PutData(void const* data, unsigned size) override;
    void PutString(String const& value) override { Put(value); }

    /// Data may be taken in other portions than it was put in.
    void GetData(void* data, unsigned size) override;
    void GetString(String& value) override { value = Take<String>(); }

private:
    friend NumberPacket;

    /// Each item counts as a value, unless its writer sets the count afterwards.
    template <class T>
    void Put(T value) {
        items.emplace_back(std::in_place_type<T>, std::move(value));
        ++mValueCount;
    }

    template <class T>
    T Take() {
        if (items.empty() || !std::holds_alternative<T>(items.front())) RefuseItem();
        T value = std::get<T>(std::move(items.front()));
        items.pop_front();
        return value;
    }

    [[noreturn]] void RefuseItem() const;

    unsigned short mValueCount = 0;
};

}  // namespace qmx::test
