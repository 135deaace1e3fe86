// The settings of services and features, stored as files below assets/config.
//
//     // assets/config/Common/ReloadServiceConfig.json
//     class ReloadServiceConfig final : public BaseCommonServiceConfig {
//     public:
//         int AfkTimeoutSeconds = 900;
//         STAGE_DESCRIBE(ReloadServiceConfig, (BaseCommonServiceConfig), AfkTimeoutSeconds)
//     };
//     STAGE_REGISTER(ReloadServiceConfig);      // in the source file
#pragma once

#include "framework/engine.h"
#include "stage/assets/asset.h"
#include "stage/core/describe.h"

namespace Foundation {

// Which folder a configuration comes from.
enum class ConfigKind { Domain, Environment, Common, Feature, Editor };

class BaseConfig : public stage::Asset {
public:
    bool KillSwitch = false;
    bool IsEnabled = true;
    bool IsDisabled() const { return !IsEnabled; }

    STAGE_DESCRIBE(BaseConfig, (), KillSwitch, IsEnabled)
};

// Settings that may differ between server environments. In the environment qa, for example, they are read from
// "qa/MonoConfig" or, if that file is missing, from "Common/MonoConfig".
class BaseServiceConfig : public BaseConfig {
public:
    static constexpr ConfigKind Kind = ConfigKind::Environment;
    STAGE_DESCRIBE(BaseServiceConfig, (BaseConfig))
};

// Settings that are the same in all environments, such as "Common/ReloadServiceConfig".
class BaseCommonServiceConfig : public BaseConfig {
public:
    static constexpr ConfigKind Kind = ConfigKind::Common;
    STAGE_DESCRIBE(BaseCommonServiceConfig, (BaseConfig))
};

// The settings of a feature, such as "FeatureConfigs/FriendsFeatureConfig".
class BaseFeatureConfig : public BaseConfig {
public:
    static constexpr ConfigKind Kind = ConfigKind::Feature;
    STAGE_DESCRIBE(BaseFeatureConfig, (BaseConfig))
};

// Settings below "EditorConfig/". There are none at the moment: the developer tools use the other kinds.
class EditorDomainConfig : public BaseConfig {
public:
    static constexpr ConfigKind Kind = ConfigKind::Editor;
    STAGE_DESCRIBE(EditorDomainConfig, (BaseConfig))
};

// Settings in the top folder, assets/config: ClientConfig and EnvironmentConfig.
class DomainConfig : public BaseConfig {
public:
    static constexpr ConfigKind Kind = ConfigKind::Domain;
    STAGE_DESCRIBE(DomainConfig, (BaseConfig))
};

}  // namespace Foundation

namespace stage {
STAGE_COMPILED_ONCE(Foundation::BaseConfig);
STAGE_COMPILED_ONCE(Foundation::BaseServiceConfig);
STAGE_COMPILED_ONCE(Foundation::BaseCommonServiceConfig);
STAGE_COMPILED_ONCE(Foundation::BaseFeatureConfig);
}  // namespace stage
