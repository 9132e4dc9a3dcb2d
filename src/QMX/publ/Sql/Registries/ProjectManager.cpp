#include "QMX/publ/Sql/Registries/ProjectManager.h"

#include "QMX/publ/Sql/Registries/Registry.h"

namespace qmx::ksql {

ProjectManager* ProjectManager::get_ProjectManager() { return &Instance(); }

void ProjectManager::RegisterProject(I_KProject* project) { registry::AddOnce(mProjects, project); }

I_KProject* ProjectManager::get_Project(unsigned position) const { return registry::At(mProjects, position); }

I_KProject* ProjectManager::get_Project(UChar const* name) const {
    return registry::FindFirst(mProjects,
                               [name](I_KProject& project) { return registry::NameMatches(project.get_Name(), name); });
}

void ProjectManager::Destroy_Projects(bool remote) {
    registry::Drain(mProjects, [remote](I_KProject& project) {
        if (project.get_IsRemote() == remote && project.get_IsOpen()) project.Close();
    });
}

}  // namespace qmx::ksql
