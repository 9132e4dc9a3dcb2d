#pragma once

#include <thread>
#include <utility>

#include "QMX/publ/Base/smart_ptr.h"
#include "qmx_engine_interfaces/I_Field.h"
#include "qmx_engine_interfaces/I_Table.h"
#include "quor/core/support/single_threaded.h"

namespace quor::kestrimor {

/// One thread's turn at the current record of a table or a cursor, which all its script objects share. Nobody else can
/// move or change that while a value is read from it. In such a turn, too, call only the engine.
///
/// Each table has turns of its own: who has one may wait for the engine, and so for a thread that uses another table.
class record_turn {
public:
    /// Null for no turn.
    explicit record_turn(qmx::I_Table const* table) : table_(table) {
        if (table) take();
    }
    record_turn(record_turn const&) = delete;
    ~record_turn() { end(); }

    void end() noexcept {
        if (table_) leave();
    }

private:
    struct place;

    void take();
    void leave() noexcept;

    qmx::I_Table const* table_;
    std::thread::id thread_;
    record_turn* next_ = nullptr;  // At the same place.
};

// A field keeps its table alive.
inline qmx::I_Table const* table_of(qmx::I_Table const& table) { return &table; }
inline qmx::I_Table const* table_of(qmx::I_Field const& field) { return field.get_Table().get(); }

/// A table, a cursor or a field, and a turn at its record for as long as this lives or until `end`.
template <class Interface>
class at_record : public qmx::smart_ptr<Interface> {
public:
    explicit at_record(qmx::smart_ptr<Interface> object)
        : qmx::smart_ptr<Interface>(std::move(object)),
          turn_(internal::is_single_threaded() ? nullptr : table_of(**this)) {}

    void end() noexcept { turn_.end(); }

private:
    record_turn turn_;
};

}  // namespace quor::kestrimor
