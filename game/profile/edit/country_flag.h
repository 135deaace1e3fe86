#pragma once

#include <string>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "stage/screen/image.h"

namespace Engine {

struct GameContentCountry;

// An image that shows where somebody is from.
class CountryFlag final : public BaseEngineBehaviour {
public:
    // Without a country, and until the flag has come, a globe.
    void Show(const std::string& code);
    void Show(int countryId);

    // Nothing for an id that the catalogue does not know.
    static const GameContentCountry* FindCountry(int countryId);

private:
    void ShowPicture(const std::shared_ptr<const stage::Sprite>& picture);

    std::string _code;
    std::shared_ptr<const stage::Sprite> _defaultSprite;
    // A white flag would vanish on white paper.
    stage::Ref<stage::Object> _edge;

    STAGE_DESCRIBE(CountryFlag, (BaseEngineBehaviour), _defaultSprite, _edge)
};

}  // namespace Engine
