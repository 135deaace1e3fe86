// The mark with which the player covers called numbers: its shape, which may be bought, and its colour, which is free.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/one_by_one.h"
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
    // Nothing for what is free.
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
    // As it is offered.
    std::shared_ptr<const stage::Sprite> Asset;
};

class DauberFeature final : public BaseFeature {
public:
    stage::Event<const DauberModel&> OnDauberPurchased;
    // The server has accepted the player's choice, or he has the former one again.
    stage::Event<> OnDauberUpdated;

    // Once; after a failure the next call tries again. Before it everybody daubs with a red dot.
    void LoadConfigurations(ResultCallback onComplete = {});

    // In the catalogue's order.
    const std::vector<DauberModel>& Daubers() const { return _daubers; }
    const std::vector<DauberColorModel>& Colors() const { return _colors; }
    std::shared_ptr<const stage::Sprite> GetCurrentDaub() const;
    stage::Color GetCurrentDaubColor() const;
    // A daubed number stays readable in any colour that the player chooses.
    static stage::Color NumberColorOn(stage::Color daub);
    // Another player's. For an unknown id, the first.
    std::shared_ptr<const stage::Sprite> GetDaubSprite(int dauberId) const;
    stage::Color GetDaubColor(int colorId) const;

    // With the popup in which he chooses them.
    void ShowPopup(ResultCallback onComplete = {});

    // Leads to the shop when the player has too little. One after the other: until the answer nothing else is bought.
    void PurchaseDauber(int dauberId, ResultCallback onComplete = {});
    void SelectDauber(int dauberId);
    void SelectColor(int colorId);
    // Tells the server what is selected.
    void UpdateDauber();

private:
    void Initialize() override;
    void Init();
    void MarkOwned();
    void TellChoice(std::function<void()> answered);
    // As the server knows it.
    void SelectFormerChoice();
    DauberModel* Find(int dauberId);

    SharedAsset<DauberConfig> _dauberConfig{"DauberConfig"};
    SharedAsset<DauberColorConfig> _colorConfig{"DauberColorConfig"};
    std::vector<DauberModel> _daubers;
    std::vector<DauberColorModel> _colors;
    bool _isPurchasing = false;
    OneByOne _choices;
};

}  // namespace Engine
