#include "kestrimor_bindings/sets/RowSetIterator.h"

#include "quor/core/class/builders/class_builder.h"

namespace quor::kestrimor {
namespace {

Any look_ahead(qmx::I_SetIterator const& iterator, bool has_moved) {
    return has_moved ? Any(*iterator) : StopIteration();
}

void define_class(internal::class_builder& c) {
    c.extends<I_Iterator<Integer>>().fields(RowSetIterator::$_iter, RowSetIterator::$_next);
    c.method<&RowSetIterator::next>("next").overrides<I_Iterator<Integer>>();
}

}  // namespace

constinit internal::native_class RowSetIterator::definition{kCast, {.name = "RowSetIterator", .define = define_class}};

RowSetIterator::RowSetIterator(qmx::I_RowSet const& rows) : engine_handle(rows.Clone(true)->MakeNewIterator()) {
    auto const iterator = pointer();
    $_next.store(*this, look_ahead(*iterator, iterator->First()));
}

Any RowSetIterator::next() const {
    auto const iterator = pointer();
    return $_next.store(*this, look_ahead(*iterator, iterator->Next()));
}

}  // namespace quor::kestrimor
