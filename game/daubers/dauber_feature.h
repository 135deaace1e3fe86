// Daubs are the marks that cover called numbers. A daub has the shape of the player's dauber, which may have to be
// bought, and a colour, which is free.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/command_queue.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/daubers/dauber_config.h"
#include "game/inventory/shared_asset.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/geometry.h"

namespace Engine {

struct DauberModel {
    int Id = 0;
    std::string Name;
    // Empty if the dauber is free.
    pellavo::Items Price;
    int ShopProductId = 0;
    bool Owned = false;
    bool Selected = false;
    std::shared_ptr<const stage::Sprite> Asset;
};

struct DauberColorModel {
    int Id = 0;
    std::string Name;
    stage::Color Color;
    bool Selected = false;
    // The image in the list of colours.
    std::shared_ptr<const stage::Sprite> Asset;
};

class DauberFeature final : public BaseFeature {
public:
    stage::Event<const DauberModel&> OnDauberPurchased;
    // Raised when the server has accepted the player's choice, or has refused it and the previous choice has been
    // restored.
    stage::Event<> OnDauberUpdated;

    // Loads the daubers once. If it fails, the next call tries again. Until they are loaded, all daubs are red dots.
    void LoadConfigurations(ResultCallback onComplete = {});

    // All daubers and colours, in the catalogue's order.
    const std::vector<DauberModel>& Daubers() const { return _daubers; }
    const std::vector<DauberColorModel>& Colors() const { return _colors; }
    std::shared_ptr<const stage::Sprite> GetCurrentDaub() const;
    stage::Color GetCurrentDaubColor() const;
    // Returns a text colour that is readable on a daub of this colour.
    static stage::Color NumberColorOn(stage::Color daub);
    // Returns the image of another player's daub. For an unknown id, returns the image of the first dauber.
    std::shared_ptr<const stage::Sprite> GetDaubSprite(int dauberId) const;
    stage::Color GetDaubColor(int colorId) const;

    // Opens the popup where the player chooses a dauber.
    void ShowPopup(ResultCallback onComplete = {});

    // Buys a dauber, or opens the shop if the player can't afford it. Fails while another dauber is being bought.
    void PurchaseDauber(int dauberId, ResultCallback onComplete = {});
    void SelectDauber(int dauberId);
    void SelectColor(int colorId);
    // Sends the selected dauber and colour to the server.
    void UpdateDauber();

private:
    void Initialize() override;
    void Init();
    void MarkOwned();
    void SendChoice(std::function<void()> answered);
    // Selects the dauber and the colour that the server has stored.
    void SelectStoredChoice();
    DauberModel* Find(int dauberId);

    SharedAsset<DauberConfig> _dauberConfig{"DauberConfig"};
    SharedAsset<DauberColorConfig> _colorConfig{"DauberColorConfig"};
    std::vector<DauberModel> _daubers;
    std::vector<DauberColorModel> _colors;
    bool _isPurchasing = false;
    CommandQueue _choices;
};

}  // namespace Engine
