#include "kestrimor_bindings/sets/RowSetArray.h"

#include <algorithm>

#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/RowSet.h"
#include "kestrimor_bindings/frame/engine_member.h"
#include "kestrimor_bindings/frame/sequences.h"
#include "quor/builtins/iteration/SequenceIterator.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor::kestrimor {
namespace {

using Sequence = I_Sequence<Integer>;

template <auto Member>
constexpr auto engine = engine_member<&RowSet::inTurn, Member>;

SequenceIterator<Integer> iterate(RowSetArray const& self) {
    return SequenceIterator<Integer>(internal::as_handle<Sequence>(self));
}

void define_class(internal::class_builder& c) {
    c.extends<RowSet, Sequence>();

    c.method<&RowSet::clone>("clone").overrides<RowSet>();
    c.method<&RowSet::deepClone>("deepClone").overrides<RowSet>();
    c.method<&RowSetArray::at>("at").overrides<Sequence>();
    c.method<&RowSetArray::atOr>("atOr").overrides<Sequence>();
    c.method<&iterate>("iter").overrides<Sequence>();
    c.method<&RowSetArray::sliced>("sliced").overrides<Sequence>().defaults(None());

    c.property<engine<&qmx::I_RowSet::get_IsEmpty>>("__isEmpty__").overrides<Sequence>();
    c.property<engine<&qmx::I_RowSet::get_Count>>("__len__").overrides<Sequence>();
}

}  // namespace

constinit internal::native_class RowSetArray::definition{kCast, {.name = "RowSetArray", .define = define_class}};

Result<Integer> RowSetArray::at(int64_t index) const {
    auto rows = inTurn();
    script_index const item(index, rows->get_Count());
    if (item) return Integer((*rows)(item.position()));
    rows.end();
    return item.outOfRange(*this, "at");
}

Integer RowSetArray::atOr(int64_t index, Integer const& def) const {
    auto const rows = inTurn();
    script_index const item(index, rows->get_Count());
    return item ? Integer((*rows)(item.position())) : def;
}

RowSetArray RowSetArray::sliced(int64_t start, Option<Integer> const& stop) const {
    auto const rows = inTurn();
    uint32_t const count = rows->get_Count();
    script_index const first(start, count);
    int64_t const end = stop ? std::min<int64_t>(script_index(stop.unwrap().value(), count).value(), count) : count;

    qmx::smart_ptr<qmx::I_Set> slice;
    if (first && end > first.value()) slice = rows->Subset(first.position(), static_cast<uint32_t>(end));
    return internal::as_handle<RowSetArray>(RowSet(qmx::MakeNewRowSet(slice)));
}

}  // namespace quor::kestrimor
