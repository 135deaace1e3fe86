// Creates alerts, the loading screen and other screens that don't use the asset service.
#pragma once

#include <memory>
#include <string>

#include "framework/ui/controller_factory.h"
#include "framework/ui/view_controller.h"
#include "stage/assets/template.h"

namespace Foundation {

// Loads the template "ui/<name>". Null if there is none.
std::shared_ptr<const stage::Template> FindResource(const std::string& name);
void LogMissingResource(const std::string& viewClass);

// Creates a controller with a view from the template. The view is destroyed with the controller. Returns null and logs
// an error if there is no template, or no such view in it.
template <class TController>
std::shared_ptr<TController> CreateFromResource(
    IControllerFactory& factory, const std::shared_ptr<const stage::Template>& resource) {
    using View = typename TController::ViewClass;
    if (!resource || !resource->Root().FindInChildren<View>()) {
        LogMissingResource(stage::TypeInfo::Of<View>().Name());
        return nullptr;
    }
    auto controller = factory.Create<TController>();
    controller->Initialize(*resource->Instantiate().FindInChildren<View>());
    return controller;
}

}  // namespace Foundation
