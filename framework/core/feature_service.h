// The interface through which the registry starts and ends features. Derive a feature from BaseFeature.
#pragma once

#include "stage/core/disposable.h"

namespace Foundation {

class ConfigResolver;
class FeatureResolver;
class ServiceResolver;

class IFeatureService : public stage::Disposable {
public:
    virtual void Init(
        ServiceResolver& serviceResolver, FeatureResolver& featureResolver, ConfigResolver& configResolver) = 0;
};

}  // namespace Foundation
