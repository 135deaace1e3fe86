#include "game/daubers/dauber_feature.h"

#include "stage/screen/theme.h"

namespace Engine {

std::shared_ptr<const stage::Sprite> DauberFeature::GetCurrentDaub() const {
    return stage::Theme::Current().Shape("daub");
}

stage::Color DauberFeature::GetCurrentDaubColor() const { return stage::Theme::Current().ColorOf("red-light"); }

}  // namespace Engine
