#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "QMX/publ/Base/ReferenceCount.h"

namespace qmx {
namespace details {

/// `part` when its interface has the identifier `id`, else null. An interface that derives from
/// another one with an identifier names it as `BaseInterface` and answers for both.
template <class Part>
void* MatchInterface(Part const* part, unsigned id) {
    if constexpr (requires { Part::kID; }) {
        if (id == Part::kID) return const_cast<Part*>(part);
    }
    if constexpr (requires { typename Part::BaseInterface; }) {
        if (id == Part::BaseInterface::kID) return const_cast<Part*>(part);
    }
    return nullptr;
}

/// The first of `parts` that matches `id`, or null.
template <class... Parts>
void* FindInterface([[maybe_unused]] unsigned id, Parts const*... parts) {
    void* found = nullptr;
    ((found = found ? found : MatchInterface(parts, id)), ...);
    return found;
}

}  // namespace details

/// The base of every implementation class: one reference count and one `QueryInterface` for all
/// the listed bases.
///
/// A listed base is an interface, or a mix-in that derives from exactly one (`ForeignPlugin_imp`).
/// The first is the primary one, which answers `kIID_Unknown`. A mix-in's constructors are inherited.
///
///     class RowSet : public Implements<I_RowSet, I_Serializable, ForeignPlugin_imp> { ... };
template <class Primary = I_Unknown, class... Others>
class Implements : public Primary, public Others... {
public:
    using Primary::Primary;
    using Others::Others...;

    unsigned AddRef() const override { return mRefs.Increment(); }

    // Inlined, the deletion makes compilers warn about uses that the count rules out.
    [[gnu::noinline]] unsigned Release() const override {
        unsigned const remaining = mRefs.Decrement();
        if (remaining == 0) delete this;
        return remaining;
    }

    void* QueryInterface(unsigned id) const override {
        Primary const* primary = this;
        if (id == kIID_Unknown) return const_cast<Primary*>(primary);
        return details::FindInterface(id, primary, static_cast<Others const*>(this)...);
    }

    unsigned get_RefsCount() const override { return mRefs.Value(); }

private:
    mutable ReferenceCount mRefs;
};

/// Adds interfaces to a class that already derives from `Implements`, keeping its count, its
/// primary interface and its constructors.
///
///     class Value_date_imp : public Extends<ValueBase, I_ValueDate> { ... };
template <class Base, class... Others>
class Extends : public Base, public Others... {
public:
    using Base::Base;

    unsigned AddRef() const override { return Base::AddRef(); }
    unsigned Release() const override { return Base::Release(); }
    unsigned get_RefsCount() const override { return Base::get_RefsCount(); }

    void* QueryInterface(unsigned id) const override {
        if (void* inherited = Base::QueryInterface(id)) return inherited;
        return details::FindInterface(id, static_cast<Others const*>(this)...);
    }
};

}  // namespace qmx
