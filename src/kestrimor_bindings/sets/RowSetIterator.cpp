#include "kestrimor_bindings/sets/RowSetIterator.h"

#include <typeinfo>

#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/BitSet.h"
#include "QMX/publ/Sets/RowSet.h"
#include "kestrimor_bindings/frame/turn.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor::kestrimor {
namespace {

/// Returns what was read ahead before.
Any look_ahead(RowSetIterator const& self, bool (qmx::I_SetIterator::*move)()) {
    in_turn const iterator(self.pointer());
    return RowSetIterator::$_next.store(self, (iterator.get()->*move)() ? Any(**iterator) : StopIteration());
}

/// The bits of a selection, unless a class of the host's may give them in an order of its own.
qmx::smart_ptr<qmx::BitSet const> bits_of(qmx::I_RowSet const& rows) {
    if (typeid(rows) != typeid(qmx::RowSet)) return nullptr;
    auto const set = rows.get_Set();
    qmx::I_Set const* const held = set.get();
    return held && typeid(*held) == typeid(qmx::BitSet) ? static_cast<qmx::BitSet const*>(held) : nullptr;
}

/// Of a copy. For a few records of a large table that is a list: a bit set would be as large as the table.
qmx::smart_ptr<qmx::I_SetIterator> iterator_of_copy(qmx::I_RowSet const& rows) {
    auto const bits = bits_of(rows);
    if (!bits || bits->get_Count() > bits->get_MaxValue() / 4096) return rows.Clone(true)->MakeNewIterator();
    auto const list = qmx::make_smart<qmx::ArraySet>(bits->get_Count());
    qmx::BitsIterator_RO bit(bits->get_Bits());
    for (bool more = bit.FirstBit_1(); more; more = bit.NextBit_1()) list->Append(bit.get_Position());
    return list->MakeNewIterator();
}

/// With the result that the protocol declares.
Result<Integer> next(RowSetIterator const& self) { return {internal::unchecked, self.next()}; }

void define_class(internal::class_builder& c) {
    c.extends<I_Iterator<Integer>>().fields(RowSetIterator::$_iter, RowSetIterator::$_next);
    c.method<&next>("next").overrides<I_Iterator<Integer>>();
}

}  // namespace

constinit internal::native_class RowSetIterator::definition{kCast, {.name = "RowSetIterator", .define = define_class}};

RowSetIterator::RowSetIterator(qmx::I_RowSet const& rows) : engine_handle(iterator_of_copy(rows)) {
    look_ahead(*this, &qmx::I_SetIterator::First);
}

Any RowSetIterator::next() const { return look_ahead(*this, &qmx::I_SetIterator::Next); }

}  // namespace quor::kestrimor
