/*
 * Keeps features in the order of their registration and takes them through their life: Register
 * stores them, InitFeatures starts them, and DisposeAllFeatures ends them. A failure in one
 * feature is logged and doesn't stop the others.
 */
#include "framework/core/feature_resolver.h"

#include <stdexcept>

#include "framework/core/config_resolver.h"
#include "framework/logs/debugger.h"
#include "framework/logs/type_name.h"
#include "stage/core/log.h"

namespace Foundation {

namespace {

// Call this only from a catch block, since it describes the current exception. Register may pass
// null.
void LogFailure(const IFeatureService* feature) {
    Debugger::LogError("Exception trying to add feature: " + (feature ? SimpleName(typeid(*feature)) : "nothing") +
                       "\nMessage: " + stage::DescribeCurrentException());
    Debugger::LogException();
}

}  // namespace

void FeatureResolver::Init(ServiceResolver& serviceResolver, ConfigResolver& configResolver) {
    // Both registries must already be held by a std::shared_ptr, or shared_from_this throws.
    _serviceResolver = serviceResolver.shared_from_this();
    _configResolver = configResolver.shared_from_this();
}

void FeatureResolver::Register(std::type_index type, Entry entry) {
    // Copied first, because `entry` may have been moved from by the time the catch block needs the
    // feature.
    const auto feature = entry.Feature;
    try {
        if (!feature) throw std::invalid_argument("the feature to add is null");
        if (!_features.Add(type, std::move(entry)))
            throw std::logic_error("another feature is already registered as " + FullName(type));
    } catch (...) {
        LogFailure(feature.get());
    }
}

void FeatureResolver::InitFeatures() {
    // Loop over a copy: a feature may register others as it starts.
    const auto features = _features;
    for (const auto& [type, entry] : features) {
        try {
            // A feature that throws here stays registered: Find still returns it, and it is
            // disposed with the others.
            entry.Feature->Init(*_serviceResolver, *this, *_configResolver);
        } catch (...) {
            LogFailure(entry.Feature.get());
        }
    }
}

std::shared_ptr<void> FeatureResolver::Find(std::type_index type) const {
    // Returns `Registered` rather than `Feature`, because Resolve casts from void back to T. This
    // pointer was made from a T, so the address is right even if IFeatureService isn't T's first
    // base.
    if (const Entry* entry = _features.Find(type)) return entry->Registered;
    Debugger::LogError("Failed resolving feature: " + FullName(type));
    return nullptr;
}

std::shared_ptr<void> FindFeature(const FeatureResolver& features, const std::type_info& type) {
    return features.Find(type);
}

std::shared_ptr<FeatureResolver> FeaturesOf(const ServiceResolver& services) {
    return services.Resolve<FeatureResolver>();
}

void FeatureResolver::ThrowMissing(std::type_index type) {
    throw std::runtime_error("the feature " + FullName(type) + " is required, but was never registered, or has ended");
}

void FeatureResolver::DisposeAllFeatures() {
    const auto features = _features;
    // Dispose all of them even if one throws: the client may restart in this process, and no old feature may stay
    // active.
    for (const auto& [type, entry] : features) DisposeAndLog(*entry.Feature);
    // Cleared only after the loop, so features can still find each other while they are being
    // disposed.
    _features.Clear();
}

}  // namespace Foundation
