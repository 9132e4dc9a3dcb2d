#pragma once

#include "QMX/publ/Sql/Results/ExecutionResult.h"

namespace qmx {

/// The outcome of dumping a database or a table.
class DumpResult : public ExecutionResult {
public:
    explicit DumpResult(unsigned short options = 0) : ExecutionResult(options) {}

    unsigned get_SuccessfulCount() const { return mSuccessfulCount; }
    void put_SuccessfulCount(unsigned count) { mSuccessfulCount = count; }
    unsigned get_FailedCount() const { return mFailedCount; }
    void put_FailedCount(unsigned count) { mFailedCount = count; }

private:
    unsigned mSuccessfulCount = 0;
    unsigned mFailedCount = 0;
};

/// The outcome of importing records.
class ImportResult : public ExecutionResult {
public:
    explicit ImportResult(unsigned short options = 0) : ExecutionResult(options) {}

    /// The number of imported records.
    unsigned get_AsULong() const { return mImportedCount; }
    void put_AsULong(unsigned count) { mImportedCount = count; }

private:
    unsigned mImportedCount = 0;
};

}  // namespace qmx
