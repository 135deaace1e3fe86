#include "framework/core/config_resolver.h"

#include <stdexcept>

#include "framework/core/debugger.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"
#include "stage/system/device.h"

namespace Foundation {

namespace {

std::shared_ptr<const stage::Asset> LoadConfig(const std::string& path, const stage::TypeInfo& type) {
    try {
        return stage::Get<stage::Assets>().Load(type, "config/" + path);
    } catch (...) {
        Debugger::LogError("Failed loading config: " + path);
        Debugger::LogException();
        return nullptr;
    }
}

}  // namespace

ConfigResolver::ConfigResolver() {
    _clientConfig = GetConfig<ClientConfig>();
    if (!_clientConfig) _clientConfig = std::make_shared<const ClientConfig>();
    _environmentConfig = GetConfig<EnvironmentConfig>();
    if (!_environmentConfig) throw std::runtime_error("there is no configuration EnvironmentConfig");

    // A damaged preference must not switch the whole client off.
    _environment = _environmentConfig->GetEnvironment().value_or(_environmentConfig->GetInitialEnvironment());
    _environmentName = stage::EnumName(_environment);
    _isDebug = stage::Device::IsDebugBuild() || _environmentConfig->GetInitialEnvironment() != Environment::production;
}

std::shared_ptr<const stage::Asset> ConfigResolver::Find(ConfigKind kind, const stage::TypeInfo& type) {
    if (const auto known = _configs.find(type.Type()); known != _configs.end()) return known->second;
    return _configs[type.Type()] = LoadConfig(PathOf(kind, type.Name()), type);
}

std::string ConfigResolver::PathOf(ConfigKind kind, const std::string& name) const {
    switch (kind) {
        case ConfigKind::Environment: return _environmentName + "/" + name;
        case ConfigKind::Common: return "Common/" + name;
        case ConfigKind::Feature: return "FeatureConfigs/" + name;
        case ConfigKind::Editor: return "EditorConfig/" + name;
        case ConfigKind::Domain: break;
    }
    return name;
}

}  // namespace Foundation
