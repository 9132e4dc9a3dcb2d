#include "kestrimor_bindings/sets/RowSet.h"

#include "QMX/publ/Sets/RowSet.h"
#include "kestrimor_bindings/frame/engine_member.h"
#include "kestrimor_bindings/sets/RowSetArray.h"
#include "kestrimor_bindings/sets/RowSetIterator.h"
#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using qmx::I_RowSet;
using Operand = Union<Integer, RowSet>;
using BoxedSet = Boxed<qmx::smart_ptr<qmx::I_Set const>>;

template <auto Member>
constexpr auto engine = engine_member<&RowSet::inTurn, Member>;

/// Whether there is a set to change: a row set may wrap nothing.
bool wraps_set(qmx::smart_ptr<I_RowSet> const& rows) { return rows && rows->get_Set(); }

struct RowSet_Impl {
    static RowSet init() { return RowSet(nullptr); }

    /// Not bound as a member function, which `RowSetArray` could not override.
    static RowSet clone(RowSet const& self) { return self.clone(); }

    template <auto Change>
    static bool change(RowSet const& self, uint32_t id) {
        refuse_frozen(self);
        (self.inTurn().get()->*Change)(id);
        return true;
    }

    /// What changes a set as a whole gives the set: None would mean all records to a table.
    template <auto Change>
    static RowSet changeAll(RowSet const& self) {
        refuse_frozen(self);
        (self.inTurn().get()->*Change)();
        return self;
    }

    static RowSet extend(RowSet const& self, I_Iterable<I_Immutable> const& items) {
        internal::for_each_item(items.cursor(I_Immutable::getType()), [&](Any const& item) {
            return self.insert(item);
        }).unwrap();
        return self;
    }

    template <auto Operation>
    static qmx::smart_ptr<I_RowSet> combine(RowSet const& self, RowSet const& other) {
        qmx::smart_ptr<I_RowSet> const left = self.pointer();
        qmx::smart_ptr<I_RowSet> const right = other.pointer();
        turn const both = take_turn<I_RowSet>();
        return (left.get()->*Operation)(right);
    }

    template <auto Operation>
    static RowSet combineInPlace(RowSet const& self, RowSet const& other) {
        refuse_frozen(self);
        qmx::smart_ptr<I_RowSet> const left = self.pointer();
        qmx::smart_ptr<I_RowSet> const right = other.pointer();
        turn const both = take_turn<I_RowSet>();
        (left.get()->*Operation)(right);
        return self;
    }

    template <auto ChangeOne, auto Operation>
    static RowSet calculate(RowSet const& self, Operand const& operand) {
        if (RowSet const other = RowSet::cast(operand)) return RowSet(combine<Operation>(self, other));
        uint32_t const id = identifier(operand);
        RowSet copy = self.clone();
        change<ChangeOne>(copy, id);
        return copy;
    }

    template <auto ChangeOne, auto Operation>
    static RowSet calculateInPlace(RowSet const& self, Operand const& operand) {
        if (RowSet const other = RowSet::cast(operand)) return combineInPlace<Operation>(self, other);
        change<ChangeOne>(self, identifier(operand));
        return self;
    }

    static bool isEqual(RowSet const& self, Union<RowSet, BoxedSet> const& other) {
        RowSet const set = RowSet::cast(other);
        qmx::smart_ptr<I_RowSet> const left = self.pointer();
        qmx::smart_ptr<I_RowSet> const right = set ? set.pointer() : nullptr;
        turn const both = take_turn<I_RowSet>();
        return left->IsEqual(right ? right->get_Set() : BoxedSet::cast(other).value());
    }

    static RowSetIterator iter(RowSet const& self) { return RowSetIterator(*self.inTurn()); }
    static uint32_t kind(RowSet const& self) { return self.inTurn()->get_Kind(); }

private:
    static uint32_t identifier(Any const& number) {
        return static_cast<uint32_t>(convert_to<UInt32>(number).unwrap().value());
    }
};

void define_class(internal::class_builder& c) {
    using Impl = RowSet_Impl;
    using MutableSet = I_MutableSet<Integer>;
    using Set = I_Set<Integer>;
    c.parent_module(kModule).extends<I_Cloneable, I_RuntimeOnly, MutableSet>().fields(RowSet::$_set);

    c.method<&Impl::init>(Any::$__init__)
        .independent()
        .doc("Constructs an empty set, which takes a list of RecIDs by extend().");
    c.method<&Impl::clone>("clone").overrides<I_Cloneable>();
    c.method<&Impl::clone>("deepClone").overrides<I_Cloneable>();
    c.method<&Impl::changeAll<&I_RowSet::Clear>>("clear").overrides<MutableSet>();
    c.method<&Impl::extend>("extend", "self, items").overrides<MutableSet>();
    c.method<&Impl::change<&I_RowSet::Append>>("insert").overrides<MutableSet>();
    c.method<&Impl::change<&I_RowSet::Remove>>("remove").overrides<MutableSet>();
    c.method<engine<&I_RowSet::Include>>("contains").overrides<Set>();
    c.method<&Impl::iter>("iter").overrides<Set>();

    c.method<&Impl::calculate<&I_RowSet::Append, &I_RowSet::Union>>(Any::$__add__);
    c.method<&Impl::calculateInPlace<&I_RowSet::Append, &I_RowSet::UnionInPlace>>(Any::$__iadd__);
    c.method<&Impl::calculateInPlace<&I_RowSet::Remove, &I_RowSet::DifferenceInPlace>>(Any::$__isub__);
    c.method<&Impl::calculate<&I_RowSet::Remove, &I_RowSet::Difference>>(Any::$__sub__);
    c.method<&Impl::isEqual>("isEqual", "self, other")
        .doc(
            "Compares this Set to another one. Returns TRUE if they have the same set of items even if sets are of "
            "different kind.");
    c.method<&Impl::changeAll<&I_RowSet::Sort>>("sort").doc("Sort items by values.");

    constexpr auto& kNewSetDoc = "Returns the result as a new set.";
    constexpr auto& kInPlaceDoc = "Changes and returns this set.";
    c.method<&Impl::combine<&I_RowSet::Union>>("union").doc(kNewSetDoc);
    c.method<&Impl::combine<&I_RowSet::Intersection>>("intersection").doc(kNewSetDoc);
    c.method<&Impl::combine<&I_RowSet::Difference>>("difference").doc(kNewSetDoc);
    c.method<&Impl::combine<&I_RowSet::SymmetricDifference>>("symmetricDifference").doc(kNewSetDoc);
    c.method<&Impl::combineInPlace<&I_RowSet::UnionInPlace>>("unionInPlace").doc(kInPlaceDoc);
    c.method<&Impl::combineInPlace<&I_RowSet::IntersectionInPlace>>("intersectionInPlace").doc(kInPlaceDoc);
    c.method<&Impl::combineInPlace<&I_RowSet::DifferenceInPlace>>("differenceInPlace").doc(kInPlaceDoc);
    c.method<&Impl::combineInPlace<&I_RowSet::SymmetricDifferenceInPlace>>("symmetricDifferenceInPlace")
        .doc(kInPlaceDoc);

    c.property<engine<&I_RowSet::get_IsEmpty>>("__isEmpty__").overrides<Set>();
    c.property<engine<&I_RowSet::get_Count>>("__len__").overrides<Set>();
    c.property<engine<&I_RowSet::get_IsSorted>>("isSorted").doc("TRUE if set now is in sorted state.");
    c.property<&Impl::kind>("kind").doc("SET_KIND as a number.");
}

internal::class_registration const registrations[] = {
    internal::class_registration(SET_KIND::definition), internal::class_registration(RowSet::definition),
    internal::class_registration(RowSetArray::definition), internal::class_registration(RowSetIterator::definition)};

}  // namespace

constinit internal::native_class RowSet::definition{kCast, {.name = "RowSet", .define = define_class}};

RowSet::RowSet(qmx::smart_ptr<qmx::I_RowSet> rows)
    : engine_handle(!wraps_set(rows) || rows->get_Kind() == qmx::kArraySet ? RowSetArray::definition : definition,
                    wraps_set(rows) ? rows : qmx::MakeNewRowSet(nullptr)) {}

}  // namespace quor::kestrimor
