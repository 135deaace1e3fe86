/*
 * Finds a country in the catalogue and shows its flag, which is loaded in the background while the
 * default picture stands in. An id is first turned into a code; an unknown id becomes an empty
 * code, which leaves the default picture in place.
 */
#include "game/profile/edit/country_flag.h"

#include <algorithm>

#include "framework/core/feature_resolver.h"
#include "framework/ui/shown.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/profile.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"

namespace Engine {

STAGE_REGISTER(CountryFlag);

const GameContentCountry* CountryFlag::FindCountry(int countryId) {
    const auto services = GetServiceResolver();
    const auto& countries =
        services->Require<FeatureResolver>()->Require<GameContentFeature>()->GetGameContentModel().Countries;
    // The list holds pointers, and the projection reads Id through them.
    const auto found = std::ranges::find(countries, countryId, &GameContentCountry::Id);
    return found == countries.end() ? nullptr : *found;
}

void CountryFlag::Show(int countryId) {
    const GameContentCountry* const country = FindCountry(countryId);
    Show(country ? country->Code : std::string());
}

void CountryFlag::Show(const std::string& code) {
    _code = code;
    if (!GetCachedComponent<stage::Image>()) return;
    ShowPicture(_defaultSprite);
    if (code.empty()) return;
    stage::Get<stage::Assets>().LoadLater<stage::Sprite>(
        "flags/" + code, WhileAlive([this, code](const std::shared_ptr<const stage::Sprite>& picture) {
            // Pictures may arrive late. If the code has changed from "de" to "fr" meanwhile, the
            // picture for "de" is dropped instead of replacing the newer flag. A null picture
            // leaves the default one.
            if (_code == code && picture) ShowPicture(picture);
        }));
}

void CountryFlag::ShowPicture(const std::shared_ptr<const stage::Sprite>& picture) {
    GetCachedComponent<stage::Image>()->SetSprite(picture);
    SetShown(_edge, picture != _defaultSprite);
}

}  // namespace Engine
