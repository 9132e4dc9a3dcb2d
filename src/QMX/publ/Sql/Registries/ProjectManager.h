#pragma once

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Base/Singleton.h"
#include "QMX/publ/Base/UChar.h"
#include "qmx_engine_interfaces/ksql/I_KProject.h"

namespace qmx::ksql {

/// The projects that the engine has open, in the order of their registration. They are borrowed, and so
/// are the results. Positions count from 1. Callers on several threads must hold the engine lock.
class ProjectManager : public SingletonEternal<ProjectManager> {
public:
    static ProjectManager* get_ProjectManager();

    /// Does nothing for a project that is listed already.
    void RegisterProject(I_KProject* project);
    void UnRegisterProject(I_KProject* project) { mProjects.RemoveItem(project); }

    unsigned get_ProjectCount() const { return mProjects.get_Count(); }
    /// 0 for a project that is not listed.
    unsigned FindIndex(I_KProject* project) const { return mProjects.FindIndex(project); }
    /// Null for a position outside the list.
    I_KProject* get_Project(unsigned position) const;
    /// The project whose name, cut at its first ".", is `name` in any letter case.
    I_KProject* get_Project(UChar const* name) const;

    /// Closes the open projects whose `get_IsRemote` equals `remote`, then forgets all.
    /// What the projects throw is dropped.
    void Destroy_Projects(bool remote);

private:
    friend class Singleton<ProjectManager>;
    ProjectManager() = default;

    ArrayOfPtrs<I_KProject*> mProjects;
};

}  // namespace qmx::ksql
