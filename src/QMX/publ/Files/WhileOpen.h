#pragma once

#include "QMX/publ/Files/I_File.h"

namespace qmx {

/// Opens the file, returns what `work` makes of it, and closes it on every path. A failure to close is thrown too.
template <class Work>
auto WhileOpen(I_File& file, Work work) {
    file.Open();
    try {
        auto result = work();
        file.Close();
        return result;
    } catch (...) {
        file.Close();
        throw;
    }
}

}  // namespace qmx
