// The game's content: rooms, packages, prices and everything else in the catalogue, which is loaded at each sign-in.
//
//     const GameContentRoom* room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
//
// You may keep a pointer to a record: it stays valid after a newer catalogue has been loaded. To get the new record,
// look it up again in OnGameContentLoaded. GameContent() has the tables that the model doesn't index.
#pragma once

#include <memory>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/catalogue/game_content_model.h"

namespace pellavo {
class GameContent;
class Items;
}  // namespace pellavo

namespace Engine {

enum class ContextAction;

class GameContentFeature final : public BaseFeature {
public:
    // Raised when a new catalogue and its model are ready, after DownloadGameContent has called back.
    stage::Event<const pellavo::GameContent&> OnGameContentLoaded;

    GameContentFeature();

    // `gameContentVersion` is the URL of the catalogue. If loading fails, the previous content stays.
    void DownloadGameContent(const std::string& gameContentVersion, ResultCallback done);

    // The catalogue and the model made from it. Both are empty until the first catalogue is loaded. Pointers to their
    // rows and records may be kept.
    const pellavo::GameContent& GameContent() const;
    const GameContentModel& GetGameContentModel() const;

    // Null if there is no such record.
    const pellavo::RoomDiscount* TryGetRoomDiscount(const std::string& roomDiscountHri) const;
    const GameContentRandomPackage* TryGetRandomPackage(const std::string& randomPackageHri) const;
    const GameContentChest* TryGetChestByHri(const std::string& chestHri) const;
    const GameContentShopPack* TryGetShopPackByHri(const std::string& shopPackHri) const;
    const GameContentShopPack* TryGetShopPackById(const std::string& shopPackId) const;
    const pellavo::TimedBooster* TryGetTimedBoosterByHri(const std::string& timedBoosterHri) const;
    const GameContentPackage* TryGetPackageByHri(const std::string& packageHri) const;
    // Returns the items that a button sells or gives away. `id` is the Hri of a shop pack if `action` is `purchase`,
    // and of a package if it is `claim`. Null if there is no such pack or package.
    const pellavo::Items* TryGetItemsByContextAction(const std::string& id, ContextAction action) const;
    const std::string* TryGetFeatureContentUrl(const std::string& featureName) const;

    // Installs a catalogue made by a test. Throws if its tables contradict each other.
    void Install(const pellavo::GameContent& catalogue);

private:
    struct Content;

    void Build(std::shared_ptr<const pellavo::GameContent> catalogue, ResultCallback done);
    void SetContent(std::shared_ptr<const Content> content);

    std::shared_ptr<const Content> _content;
};

}  // namespace Engine
