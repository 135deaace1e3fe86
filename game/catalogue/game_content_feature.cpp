/*
 * Loads the catalogue, builds its model and offers lookups into both. DownloadGameContent passes a
 * loaded catalogue to Build, which parses it in the background and then replaces _content through
 * SetContent; Install does the same at once for a given catalogue. The lookups read _content at
 * the time of the call, so they see either the previous content or the new one, but no mix of a
 * catalogue and another one's model.
 */
#include "game/catalogue/game_content_feature.h"

#include <stdexcept>

#include "content/gcMain.pb.h"
#include "framework/core/feature_resolver.h"
#include "framework/logs/debugger.h"
#include "framework/net/feature_cache.h"
#include "game/catalogue/game_content_parser.h"
#include "game/catalogue/package.h"
#include "game/catalogue/shop_pack.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace Engine {

namespace {

// Load and Forget must use the same name, or a bad catalogue would stay in the cache.
constexpr const char* GameContentFeatureName = "gameContent";

}  // namespace

// The catalogue and its model. Keep them together: the model's texts are in the catalogue, and other code may hold
// pointers to records of both.
struct GameContentFeature::Content {
    Content() = default;
    // Parses the member, because the parameter has been moved from by then. Catalogue must stay
    // declared before Model, since members are set in the order of their declaration.
    Content(std::shared_ptr<const pellavo::GameContent> catalogue, stage::UtcTime now)
        : Catalogue(std::move(catalogue)), Model(GameContentParser::ParseGameContent(*Catalogue, now)) {}

    // Starts as an empty message, not null, so GameContent() can dereference it before the first
    // load.
    std::shared_ptr<const pellavo::GameContent> Catalogue = std::make_shared<pellavo::GameContent>();
    GameContentModel Model;
};

GameContentFeature::GameContentFeature() : _content(std::make_shared<Content>()) {}

const pellavo::GameContent& GameContentFeature::GameContent() const { return *_content->Catalogue; }
const GameContentModel& GameContentFeature::GetGameContentModel() const { return _content->Model; }

void GameContentFeature::DownloadGameContent(const std::string& gameContentVersion, ResultCallback done) {
    GetService<FeatureCacheService>()->Load<pellavo::GameContent>(
        GameContentFeatureName, gameContentVersion, WhileAlive([this, done = std::move(done)](const auto& loaded) {
            if (loaded.Success()) return Build(loaded.SharedData(), done);
            done(loaded + Result<>::Failure("[Feature][GameContent] Failed loading"));
        }));
}

// Parses the catalogue in the background: a large one takes longer than a frame.
void GameContentFeature::Build(std::shared_ptr<const pellavo::GameContent> catalogue, ResultCallback done) {
    struct Work {
        std::shared_ptr<const Content> Made;
        std::string Error;
    };
    // Shared by the two lambdas below: build fills it and install reads it. Made stays null if
    // parsing or the check for rooms fails, which is how install recognises a failure.
    const auto work = std::make_shared<Work>();
    const auto& clock = stage::Get<stage::Clock>();
    const auto build = [work, catalogue = std::move(catalogue), now = clock.UtcNow()] {
        try {
            const auto made = std::make_shared<const Content>(catalogue, now);
            // Check that there are rooms: the parser may read damaged data as an empty message, without an error.
            if (made->Model.Rooms.IsEmpty()) throw std::runtime_error("there are no rooms");
            work->Made = made;
        } catch (...) {
            work->Error = stage::DescribeCurrentException();
        }
    };
    // The start time is taken when the lambda is made, so the logged time includes any wait around
    // the parsing; 0.25 seconds are logged as 250.
    const auto install = [this, work, done = std::move(done), begin = clock.RealTime()] {
        if (!work->Made) {
            Debugger::LogError(
                "[Feature][GameContent] The catalogue has a mistake and is not used; its saved copy was deleted",
                work->Error);
            // Without this, the next download could get the same bad copy again.
            GetService<FeatureCacheService>()->Forget(GameContentFeatureName);
            return done(Result<>::Failure("[Feature][GameContent] Failed loading"));
        }
        const double seconds = stage::Get<stage::Clock>().RealTime() - begin;
        Debugger::Log("Parse game content model Time MS: " + std::to_string(std::lround(seconds * 1000)));
        // Must come first, so that the callback and the event's listeners already get the new
        // content from the getters.
        SetContent(work->Made);
        done({});
        OnGameContentLoaded.Raise(GameContent());
    };
    stage::Get<stage::Loop>().InBackground(stage::InAnyCase(build), WhileAlive(install));
}

void GameContentFeature::SetContent(std::shared_ptr<const Content> content) {
    // Must come before the move, which leaves `content` null. The assignment then gives up this
    // feature's share of the previous content, so pointers kept into that rely on what the
    // resolver holds.
    GetFeatureResolver()->Hold(content);
    _content = std::move(content);
}

// Copies the catalogue, so the caller's may change or go away afterwards. An exception leaves the
// previous content in place, because the new one is complete before SetContent runs. Unlike Build,
// this accepts a catalogue without rooms.
void GameContentFeature::Install(const pellavo::GameContent& catalogue) {
    SetContent(std::make_shared<const Content>(
        std::make_shared<pellavo::GameContent>(catalogue), stage::Get<stage::Clock>().UtcNow()));
    OnGameContentLoaded.Raise(GameContent());
}

const pellavo::RoomDiscount* GameContentFeature::TryGetRoomDiscount(const std::string& roomDiscountHri) const {
    return GetGameContentModel().RoomDiscounts.Find(roomDiscountHri);
}

const GameContentRandomPackage* GameContentFeature::TryGetRandomPackage(const std::string& randomPackageHri) const {
    return GetGameContentModel().RandomPackages.Find(randomPackageHri);
}

const GameContentChest* GameContentFeature::TryGetChestByHri(const std::string& chestHri) const {
    return GetGameContentModel().ChestsByHri.Find(chestHri);
}

const GameContentShopPack* GameContentFeature::TryGetShopPackByHri(const std::string& shopPackHri) const {
    return GetGameContentModel().ShopPacksByHri.Find(shopPackHri);
}

const GameContentShopPack* GameContentFeature::TryGetShopPackById(const std::string& shopPackId) const {
    return GetGameContentModel().ShopPacks.Find(shopPackId);
}

const pellavo::TimedBooster* GameContentFeature::TryGetTimedBoosterByHri(const std::string& timedBoosterHri) const {
    // The table is keyed by id, so a search by Hri has to go through it; the first match wins.
    for (const auto& [id, booster] : GetGameContentModel().TimedBoosters)
        if (booster->hri() == timedBoosterHri) return booster;
    return nullptr;
}

const GameContentPackage* GameContentFeature::TryGetPackageByHri(const std::string& packageHri) const {
    return GetGameContentModel().PackagesByHri.Find(packageHri);
}

const pellavo::Items* GameContentFeature::TryGetItemsByContextAction(
    const std::string& id, ContextAction action) const {
    const GameContentPackage* package = nullptr;
    if (action == ContextAction::claim) {
        package = TryGetPackageByHri(id);
    } else if (action == ContextAction::purchase) {
        const GameContentShopPack* const pack = TryGetShopPackByHri(id);
        package = pack ? pack->Package : nullptr;
    }
    return package ? &package->Items : nullptr;
}

// Returns a pointer to the string inside the catalogue's map. A missing name is logged as an
// error, unlike in the other lookups.
const std::string* GameContentFeature::TryGetFeatureContentUrl(const std::string& featureName) const {
    const auto& urls = GameContent().featurecontenturls();
    const auto found = urls.find(featureName);
    if (found != urls.end()) return &found->second;
    Debugger::LogError("[Feature][GameContent] Content url with key `` doesn't exist", featureName);
    return nullptr;
}

}  // namespace Engine
