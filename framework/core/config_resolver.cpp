/*
 * Finds a configuration by its class, loads it at most once and shares it from a cache. The
 * constructor first reads EnvironmentConfig and settles the environment, because FoldersOf builds
 * the folder for the Environment kind from `_environmentName`. From then on, Find goes through the
 * folders in order and keeps the first file that LoadConfig can read.
 */
#include "framework/core/config_resolver.h"

#include <stdexcept>

#include "framework/core/chosen_environment.h"
#include "framework/logs/debugger.h"
#include "framework/logs/type_name.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"
#include "stage/system/device.h"

namespace Foundation {

STAGE_REGISTER(ClientConfig);

namespace {

// Turns a failed load into null, so that Find can go on to the next folder.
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
    if (!_environmentConfig)
        throw std::runtime_error("the game can't start: the configuration EnvironmentConfig is missing");

    // If the preference names an unknown environment, use the build's own, so that the client can start anyway.
    _environment = _environmentConfig->GetEnvironment().value_or(_environmentConfig->GetInitialEnvironment());
    _environmentName = stage::EnumName(_environment);
    // The saved preference has no influence here: a release build made for production stays
    // non-debug even if the player's preference selects staging.
    _isDebug = stage::Device::IsDebugBuild() || _environmentConfig->GetInitialEnvironment() != Environment::production;
    if (!ChosenEnvironment) return;
    _environment = *ChosenEnvironment;
    _environmentName = stage::EnumName(_environment);
    _isDebug = _environment != Environment::production;
}

std::shared_ptr<const stage::Asset> ConfigResolver::Find(ConfigKind kind, std::type_index type) {
    if (const auto known = _configs.find(type); known != _configs.end()) return known->second;
    // The entry exists, as null, before anything is loaded. A failed search is therefore
    // remembered too: later calls return null without reading files or logging again.
    auto& config = _configs[type];
    const stage::TypeInfo* info = stage::TypeInfo::Find(type);
    if (!info) {
        Debugger::LogError(FullName(type) + " can't be read: its source file has no STAGE_REGISTER for it");
        return nullptr;
    }
    // In staging, an Environment configuration is looked for in "config/staging/" and then in
    // "config/Common/". A damaged file in the first folder also leads to the second.
    for (const std::string& folder : FoldersOf(kind))
        if (!config) config = LoadConfig(folder + info->Name(), *info);
    return config;
}

std::vector<std::string> ConfigResolver::FoldersOf(ConfigKind kind) const {
    switch (kind) {
        case ConfigKind::Environment: return {_environmentName + "/", "Common/"};
        case ConfigKind::Common: return {"Common/"};
        case ConfigKind::Feature: return {"FeatureConfigs/"};
        case ConfigKind::Editor: return {"EditorConfig/"};
        case ConfigKind::Domain: break;
    }
    return {""};
}

}  // namespace Foundation

namespace stage {
STAGE_COMPILE(Foundation::BaseConfig);
STAGE_COMPILE(Foundation::BaseServiceConfig);
STAGE_COMPILE(Foundation::BaseCommonServiceConfig);
STAGE_COMPILE(Foundation::BaseFeatureConfig);
}  // namespace stage
