/*
 * Finds templates by name under "ui/", and logs the class of a view for which CreateFromResource
 * had no template or found no match.
 */
#include "framework/ui/resource_view.h"

#include "framework/logs/debugger.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"

namespace Foundation {

std::shared_ptr<const stage::Template> FindResource(const std::string& name) {
    return stage::Get<stage::Assets>().Load<stage::Template>("ui/" + name);
}

void LogMissingResource(const std::string& viewClass) {
    Debugger::LogError("[View][Resources] no template with this view was found in assets/ui", viewClass);
}

}  // namespace Foundation
