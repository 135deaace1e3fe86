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

// A controller around a copy of the template, which ends with it. Nothing, and a line in the log, without template or
// where it has no such view.
template <class TController>
std::shared_ptr<TController> CreateFromResource(IControllerFactory& factory, const std::shared_ptr<const stage::Template>& resource,
                                                std::shared_ptr<TController> controller = std::make_shared<TController>());

void LogMissingResource(const std::string& viewClass);

template <class TController>
std::shared_ptr<TController> CreateFromResource(IControllerFactory& factory, const std::shared_ptr<const stage::Template>& resource,
                                                std::shared_ptr<TController> controller) {
    using View = typename TController::ViewClass;
    if (!resource || !resource->Root().FindInChildren<View>()) {
        LogMissingResource(stage::TypeInfo::Of<View>().Name());
        return nullptr;
    }
    factory.Create(controller);
    controller->Initialize(*resource->Instantiate().FindInChildren<View>());
    return controller;
}

}  // namespace Foundation
