// Views that must be there before any asset was delivered: they come with the program.
#pragma once

#include <memory>
#include <string>

#include "framework/ui/controller_factory.h"
#include "framework/ui/view_controller.h"
#include "stage/assets/template.h"

namespace Foundation {

// "ui/<name>", or nothing.
std::shared_ptr<const stage::Template> FindResource(const std::string& name);
void LogMissingResource(const std::string& viewClass);

// A controller around a copy of the template, which ends with it. Nothing, and a line in the log, without template or
// where it has no such view.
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
