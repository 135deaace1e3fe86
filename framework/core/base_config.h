// The settings of services and features, as files below assets/config.
//
//     // assets/config/Common/ReloadServiceConfig.json
//     class ReloadServiceConfig final : public BaseCommonServiceConfig {
//     public:
//         int AfkTimeoutSeconds = 900;
//         BOOST_DESCRIBE_CLASS(ReloadServiceConfig, (BaseCommonServiceConfig), (AfkTimeoutSeconds), (), ())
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

    BOOST_DESCRIBE_CLASS(BaseConfig, (), (KillSwitch, IsEnabled), (), ())
};

// May differ between server environments: "qa/MonoConfig", or else "Common/MonoConfig".
class BaseServiceConfig : public BaseConfig {
public:
    static constexpr ConfigKind Kind = ConfigKind::Environment;
    BOOST_DESCRIBE_CLASS(BaseServiceConfig, (BaseConfig), (), (), ())
};

// "Common/ReloadServiceConfig"
class BaseCommonServiceConfig : public BaseConfig {
public:
    static constexpr ConfigKind Kind = ConfigKind::Common;
    BOOST_DESCRIBE_CLASS(BaseCommonServiceConfig, (BaseConfig), (), (), ())
};

// "FeatureConfigs/InboxFeatureConfig"
class BaseFeatureConfig : public BaseConfig {
public:
    static constexpr ConfigKind Kind = ConfigKind::Feature;
    BOOST_DESCRIBE_CLASS(BaseFeatureConfig, (BaseConfig), (), (), ())
};

// "EditorConfig/…": the tools' own settings.
class EditorDomainConfig : public BaseConfig {
public:
    static constexpr ConfigKind Kind = ConfigKind::Editor;
    BOOST_DESCRIBE_CLASS(EditorDomainConfig, (BaseConfig), (), (), ())
};

// At the root: ClientConfig and EnvironmentConfig.
class DomainConfig : public BaseConfig {
public:
    static constexpr ConfigKind Kind = ConfigKind::Domain;
    BOOST_DESCRIBE_CLASS(DomainConfig, (BaseConfig), (), (), ())
};

}  // namespace Foundation
