// Owner of the game's content: loads the catalogue at every connection and answers who asks for what is in it.
//
//     const GameContentRoom* room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
//
// A record is a plain pointer and may be kept: it stays readable after a newer catalogue has come. Whoever wants the
// new one asks again in OnGameContentLoaded. Tables that the model does not index are read from GameContent().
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
    // A new catalogue is there, and its model. Raised after the caller of DownloadGameContent has been told.
    stage::Event<const pellavo::GameContent&> OnGameContentLoaded;

    GameContentFeature();

    // The version is an address. When the load fails, what was there before stays.
    void DownloadGameContent(const std::string& gameContentVersion, ResultCallback done);

    // Both are empty before the first load. Their rows and records may be kept.
    const pellavo::GameContent& GameContent() const;
    const GameContentModel& GetGameContentModel() const;

    // Each gives the record, or nothing.
    const pellavo::RoomDiscount* TryGetRoomDiscount(const std::string& roomDiscountHri) const;
    const GameContentRandomPackage* TryGetRandomPackage(const std::string& randomPackageHri) const;
    const GameContentChest* TryGetChestByHri(const std::string& chestHri) const;
    const GameContentShopPack* TryGetShopPackByHri(const std::string& shopPackHri) const;
    const GameContentShopPack* TryGetShopPackById(const std::string& shopPackId) const;
    const pellavo::TimedBooster* TryGetTimedBoosterByHri(const std::string& timedBoosterHri) const;
    const GameContentPackage* TryGetPackageByHri(const std::string& packageHri) const;
    // What a button hands out: the goods of a shop pack, or those of a package.
    const pellavo::Items* TryGetItemsByContextAction(const std::string& id, ContextAction action) const;
    const std::string* TryGetFeatureContentUrl(const std::string& featureName) const;

    // For tests: a catalogue of their own. Throws when it makes no sense.
    void Install(const pellavo::GameContent& catalogue);

private:
    struct Content;

    void Build(std::shared_ptr<const pellavo::GameContent> catalogue, ResultCallback done);
    void SetContent(std::shared_ptr<const Content> content);

    std::shared_ptr<const Content> _content;
};

}  // namespace Engine
