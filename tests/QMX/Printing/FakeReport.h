/*
 * Gives the printing tests a report whose getters return plain fields and whose Export writes its
 * arguments and the current zoom into the file as one line.
 */
#pragma once

#include <filesystem>
#include <fstream>

#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Files/I_Disk_Location.h"
#include "qmx_engine_interfaces/ksql/I_KReport.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {

/// A report whose PDF file tells how it was exported.
struct FakeReport : Implements<ksql::I_KReport> {
    explicit FakeReport(bool isLandscape = false, char const* paper = "A4") : isLandscape(isLandscape), paper(paper) {}

    String get_PaperName() const override { return paper; }
    unsigned get_Zoom() const override { return zoom; }
    void put_Zoom(unsigned percent) override { zoom = percent; }
    bool get_IsLandscape() const override { return isLandscape; }

    void Export(smart_ptr<I_Disk_Location> location, unsigned format, unsigned first, unsigned second) override {
        path = Utf8(location->get_Path());
        // Taken before the write, so these are the permissions of the file as the caller prepared
        // it.
        permissions = std::filesystem::status(path).permissions();
        std::ofstream(path) << "%PDF format " << format << ", " << first << " to " << second << " at " << zoom;
        // Thrown only once the file is written, so that a test can see whether the caller still
        // deletes it.
        if (fails) throw xException(kErrInternal);
    }

    bool isLandscape;
    String paper;
    unsigned zoom = 75;
    bool fails = false;
    std::string path;
    std::filesystem::perms permissions{};
};

}  // namespace qmx::test
