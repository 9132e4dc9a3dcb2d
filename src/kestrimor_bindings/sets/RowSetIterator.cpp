#include "kestrimor_bindings/sets/RowSetIterator.h"

#include "kestrimor_bindings/frame/turn.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor::kestrimor {
namespace {

/// Returns what was read ahead before.
Any look_ahead(RowSetIterator const& self, bool (qmx::I_SetIterator::*move)()) {
    in_turn const iterator(self.pointer());
    return RowSetIterator::$_next.store(self, (iterator.get()->*move)() ? Any(**iterator) : StopIteration());
}

/// With the result that the protocol declares.
Result<Integer> next(RowSetIterator const& self) { return {internal::unchecked, self.next()}; }

void define_class(internal::class_builder& c) {
    c.extends<I_Iterator<Integer>>().fields(RowSetIterator::$_iter, RowSetIterator::$_next);
    c.method<&next>("next").overrides<I_Iterator<Integer>>();
}

}  // namespace

constinit internal::native_class RowSetIterator::definition{kCast, {.name = "RowSetIterator", .define = define_class}};

RowSetIterator::RowSetIterator(qmx::I_RowSet const& rows) : engine_handle(rows.Clone(true)->MakeNewIterator()) {
    look_ahead(*this, &qmx::I_SetIterator::First);
}

Any RowSetIterator::next() const { return look_ahead(*this, &qmx::I_SetIterator::Next); }

}  // namespace quor::kestrimor
