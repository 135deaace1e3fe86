#pragma once

#include <string>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "stage/screen/image.h"

namespace Engine {

struct GameContentCountry;

// Shows the flag of a player's country.
class CountryFlag final : public BaseEngineBehaviour {
public:
    // Shows a globe if there is no country, and until the flag is loaded.
    void Show(const std::string& code);
    void Show(int countryId);

    // Returns null if the catalogue doesn't contain this id.
    static const GameContentCountry* FindCountry(int countryId);

private:
    void ShowPicture(const std::shared_ptr<const stage::Sprite>& picture);

    std::string _code;
    std::shared_ptr<const stage::Sprite> _defaultSprite;
    // An outline around the flag. Without it, a white flag would be invisible on a white background.
    stage::Ref<stage::Object> _edge;

    STAGE_DESCRIBE(CountryFlag, (BaseEngineBehaviour), _defaultSprite, _edge)
};

}  // namespace Engine
