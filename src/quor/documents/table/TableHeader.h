#pragma once

#include "quor/builtins/collections/List.h"
#include "quor/documents/table/Column.h"

namespace quor {

/// The columns of a table on their own.
class TableHeader : public internal::handle<TableHeader, List<Column>> {
public:
    using handle::handle;

    TableHeader();

    static internal::native_class definition;
};

}  // namespace quor
