// What the registry of features knows of each. Features derive from BaseFeature.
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
