/*
 * Hands a feature its three registries, then starts it.
 */
#include "framework/core/base_feature.h"

#include "framework/core/feature_resolver.h"

namespace Foundation {

void BaseFeature::Init(
    ServiceResolver& serviceResolver, FeatureResolver& featureResolver, ConfigResolver& configResolver) {
    _serviceResolver = serviceResolver.shared_from_this();
    _featureResolver = std::static_pointer_cast<FeatureResolver>(featureResolver.shared_from_this());
    _configResolver = configResolver.shared_from_this();
    // Must come last: Initialize may already use the registries, for example through GetConfig.
    Initialize();
}

}  // namespace Foundation
