// The part of CollectibleItemFeature that loads images, announces new collectibles, and sends them to friends.
#include "framework/core/ab_testing_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "framework/ui/widgets/sprite_holder.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_model.h"
#include "game/collections/achieved_collectible_popup.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_data.h"
#include "game/collections/collection_feature.h"
#include "game/collections/puzzle.h"
#include "game/friends/buddy_user.h"
#include "game/guide/tutorial_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace Engine {

namespace {

// The id of the collection is appended, so collection 12 has its images in
// "CollectibleSpriteHolder12". CommonAtlas is the fallback when such a holder can't be used.
constexpr const char* Atlas = "CollectibleSpriteHolder";
constexpr const char* CommonAtlas = "DefaultCollectibleIconHolder";
// Comes before the names of postcards and of collection icons alike.
constexpr const char* IconPrefix = "dynamic_";

// With this flag, new collectibles are not announced one by one. Only their sets are shown.
constexpr const char* SkipAnnouncementsFlag = "do_not_show_achieved_collectible_popup_in_egs";
constexpr std::int16_t NewsPriority = 30;

}  // namespace

// Loads all images of one collection. A failure is logged here but still passed on, so the caller
// has to check the result.
void CollectibleItemFeature::LoadCollectibleSprites(int collectionId, ResultCallbackOf<SpriteHolder> onComplete) {
    const std::string atlas = Atlas + std::to_string(collectionId);
    GetAssetBundlesService()->LoadAsset<SpriteHolder>(atlas,
        stage::InAnyCase([atlas, onComplete = std::move(onComplete)](const auto& pictures) {
            if (pictures.Failed()) Debugger::LogError("[Feature][Collectible] Failed to load collectible", atlas);
            onComplete(pictures);
        }),
        {.FallbackAsset = CommonAtlas});
}

void CollectibleItemFeature::LoadCollectibleSprite(
    const GameContentCollectible& collectible, SpriteCallback onComplete) {
    // The collection decides where the image comes from: pieces of a puzzle are cut out of a
    // postcard, all others are looked up by name in a holder. A collectible without a collection
    // asks for holder 0.
    const GameContentCollection* const collection = TryGetCollectibleCollection(collectible.Id);
    if (collection && IsPuzzle(*collection)) return CutPuzzlePiece(*collection, collectible, std::move(onComplete));
    LoadCollectibleSprites(collection ? collection->Id : 0,
        [name = collectible.TextureName, parcel = "rank" + std::to_string(collectible.Rank),
            onComplete = std::move(onComplete)](const Result<SpriteHolder>& pictures) {
            if (pictures.Failed()) return onComplete(Result<stage::Sprite>(pictures, nullptr));
            SpriteHolder::Sprite picture;
            // The collectible's own texture comes first, then a general one for its rank, such as
            // "rank3" for rank 3. If the picture is still empty after both, the caller gets a
            // failure.
            if (!pictures.Data().TryGetSprite(name, picture)) pictures.Data().TryGetSprite(parcel, picture);
            onComplete(picture ? Result<stage::Sprite>(picture)
                               : Result<stage::Sprite>::Failure("there is no image of the collectible " + name));
        });
}

// Never reports a failure: the caller gets a white image instead. CutPuzzlePiece depends on this,
// because it reads the texture without checking the result. For a PuzzleTexture "puzzle_201" and
// tier 2, the asset is "dynamic_puzzle_2011".
void CollectibleItemFeature::LoadPostcard(
    const GameContentCollection& collection, int tier, SpriteCallback onComplete) {
    const std::string name = IconPrefix + PostcardOf(collection, tier);
    const auto assets = GetAssetBundlesService();
    const auto white = [] { return std::make_shared<const stage::Sprite>(stage::Texture::White()); };
    // An asset that doesn't exist is answered at once and without a log entry. Only one that
    // exists and fails to load is logged, below.
    if (!assets->AssetExists(name)) return onComplete(Result<stage::Sprite>(white()));
    assets->LoadAsset<stage::Sprite>(
        name, stage::InAnyCase([name, white, onComplete = std::move(onComplete)](const auto& picture) {
            if (picture.HasData()) return onComplete(picture);
            Debugger::LogError("[Feature][Collectible] Failed to load puzzle collection", name);
            onComplete(Result<stage::Sprite>(white()));
        }));
}

// Cuts one piece out of the set's postcard. The collectible must belong to a set of this
// collection, because the set is dereferenced without a check.
void CollectibleItemFeature::CutPuzzlePiece(
    const GameContentCollection& collection, const GameContentCollectible& collectible, SpriteCallback onComplete) {
    // The cache holds weak pointers, so a piece is shared only as long as somebody keeps it. After
    // that the lock gives null, and the piece is cut again.
    if (auto known = _puzzlePieces[collectible.Id].lock()) return onComplete(Result<stage::Sprite>(std::move(known)));
    const auto& set = *collection.Collectibles.Find(collectible.RollingGroupId);
    // The layout follows from the number of collectibles in the set, so a set of a size without a
    // layout can't be shown as a puzzle.
    const auto puzzle = TryGetPuzzleConfig(set.size());
    if (!puzzle)
        return onComplete(Result<stage::Sprite>::Failure("no puzzle has " + std::to_string(set.size()) + " pieces"));
    const int piece = IndexInSet(collection, collectible);
    const std::string name = PostcardOf(collection, collectible.RollingGroupId) + "/" + collectible.TextureName;
    LoadPostcard(collection, collectible.RollingGroupId,
        InAnyCase([this, id = collectible.Id, puzzle, piece, name, onComplete = std::move(onComplete)](
                      const Result<stage::Sprite>& postcard) {
            // The callback for the end of the work takes no argument, so the finished sprite
            // travels in this shared box: the background task fills it, and the callback reads it.
            const auto cut = std::make_shared<std::shared_ptr<const stage::Sprite>>();
            stage::Get<stage::Loop>().InBackground(
                stage::InAnyCase([picture = postcard.SharedData()->Texture(), puzzle, piece, name, cut] {
                    const auto texture =
                        std::make_shared<stage::Texture>(CutPiece(*picture->Content(), *puzzle, piece));
                    *cut = std::make_shared<stage::Sprite>(
                        name, texture, stage::Rect{0, 0, texture->Size().x, texture->Size().y});
                }),
                InAnyCase([this, id, cut, onComplete] {
                    // Stored before the caller is told, so that a request made from inside
                    // onComplete already finds the piece.
                    _puzzlePieces[id] = *cut;
                    onComplete(Result<stage::Sprite>(*cut));
                }));
        }));
}

// Unlike LoadPostcard, this has no white replacement. The caller gets the result of the loading as
// it is.
void CollectibleItemFeature::LoadCollectionIcon(const GameContentCollection& collection, SpriteCallback onComplete) {
    GetAssetBundlesService()->LoadAsset<stage::Sprite>(IconPrefix + collection.IconTexture, std::move(onComplete));
}

void CollectibleItemFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    // Item ids are text. atoi gives 0 for text that doesn't start with a number, and an id that
    // isn't in the catalogue goes to the base class.
    const GameContentCollectible* const collectible = Content().Collectibles.Find(std::atoi(item.id().c_str()));
    if (collectible) LoadCollectibleSprite(*collectible, std::move(onLoaded));
    else BaseItemFeature::LoadItemSprite(item, style, std::move(onLoaded));
}

// Loads the images of the round's final items ahead of time and holds on to them. For puzzle
// pieces this matters most, because the cache in CutPuzzlePiece doesn't keep them alive itself.
// The images are stored as they arrive, not in the order of the items, and failed ones are left
// out.
void CollectibleItemFeature::KeepWonPictures() {
    _wonPictures.clear();
    const auto keep = WhileAlive([this](const Result<stage::Sprite>& picture) {
        if (picture.HasData()) _wonPictures.push_back(picture.SharedData());
    });
    for (const pellavo::Item& item : GetItems(GetFeature<EndGameSummaryFeature>()->Data().Response->finalitems()))
        LoadItemSprite(item, Style::Default, keep);
}

// Works in two passes: the first adds up what was won, the second announces new collectibles and
// gathers their collections. Needs the summary of a finished round.
void CollectibleItemFeature::ShowAchievedCollectiblesPopup() {
    // Don't show anything if the player has already gone on to another screen.
    if (!GetService<ClientFSM>()->CurrentState()->Is(StateId::EndGame)) return;
    CollectibleDictionary won;
    std::vector<int> inOrder;
    for (const pellavo::Item& item : GetItems(GetFeature<EndGameSummaryFeature>()->Data().Response->finalitems())) {
        const int id = std::atoi(item.id().c_str());
        if (!Content().Collectibles.Find(id)) continue;
        // Must come before Add, which makes the id known. For the items 7, 9 and 7 again, the
        // order is 7, 9, and the two amounts of 7 are added up.
        if (!won.Counts().contains(id)) inOrder.push_back(id);
        won.Add(id, item.amount());
    }

    const bool tellsNews = GetFeature<TutorialFeature>()->IsTutorialCompleted() &&
                           !GetService<ABTestingService>()->FlagEnabled(SkipAnnouncementsFlag);
    stage::OrderedMap<int, const GameContentCollection*> collections;
    for (const int id : inOrder) {
        // Done before the check below, so that a collection is shown even if none of its
        // collectibles is announced. The map is keyed by id, because several collectibles can
        // share a collection.
        if (const auto* const collection = TryGetCollectibleCollection(id)) collections.Add(collection->Id, collection);
        // A collectible is new if the player had none before the round. This relies on the
        // winnings not being counted in _userCollectibles yet.
        if (!tellsNews || _userCollectibles[id] > 0) continue;
        GetPopupService()->Show(Create<AchievedCollectiblePopupController>(*Content().Collectibles.Find(id)),
            {.AllowedStates = {StateId::EndGame}, .Priority = NewsPriority});
    }
    for (const auto& [id, collection] : collections) GetFeature<CollectionFeature>()->ShowWon(*collection, won);
}

// The popup gets two callbacks: one sends the collectible to the chosen friends, the other
// supplies its image when asked.
void CollectibleItemFeature::SendCollectibleToFriend(int collectibleId, std::int64_t limit, ResultCallback onSent) {
    GetFeature<InboxFeature>()->ShowSelectFriendsPopup(ItemType::Collectible, limit,
        InAnyCase([this, collectibleId, onSent = std::move(onSent)](
                      const auto& friends) { SendCollectible(collectibleId, friends, onSent); }),
        InAnyCase([this, collectibleId](SpriteCallback onLoaded) {
            if (const auto* const given = Content().Collectibles.Find(collectibleId))
                LoadCollectibleSprite(*given, std::move(onLoaded));
        }));
}

void CollectibleItemFeature::SendCollectible(
    int collectibleId, const std::vector<BuddyUser>& friends, ResultCallback onSent) {
    // Takes one copy for each friend before the request is answered, so that the same copies can't
    // be given away again meanwhile. With 3 friends the change is -3. The cast comes before the
    // minus, because negating the unsigned size would wrap around.
    Deposit(collectibleId, -static_cast<std::int64_t>(friends.size()));
    std::vector<int> receivers;
    for (const BuddyUser& receiver : friends) receivers.push_back(receiver.UserId);
    GetFeature<InboxFeature>()->SendRequest(
        {.Type = "collectible", .Receivers = receivers, .CollectibleId = std::to_string(collectibleId)},
        InAnyCase([this, collectibleId, friends, onSent = std::move(onSent)](const Result<>& sent) {
            // Runs before onSent, so that the caller already sees the corrected number after a
            // failure. onSent may be empty.
            OnSent(sent, collectibleId, friends);
            if (onSent) onSent(sent);
        }));
}

void CollectibleItemFeature::OnSent(const Result<>& sent, int collectibleId, const std::vector<BuddyUser>& friends) {
    const GameContentCollectible* const collectible = Content().Collectibles.Find(collectibleId);
    const std::string name = collectible ? collectible->Name : "";
    if (sent.Failed()) {
        Debugger::LogError("[Feature][Collectible] Error sending collectible GIFT", sent.ToString());
        // Gives back exactly what SendCollectible took, so both amounts must stay the same.
        Deposit(collectibleId, static_cast<std::int64_t>(friends.size()));
        return GetService<ISystemAlertsService>()->ShowSmartAlertMessage(AlertInfo{.Title = "Not sent",
            .Message = name + " is still yours. You can only send souvenirs you have twice.",
            .ButtonText = "Got it"});
    }
    // A single friend is named, while 3 become "3 friends".
    const std::string receivers =
        friends.size() == 1 ? friends.front().Name : std::to_string(friends.size()) + " friends";
    GetService<ToasterService>()->ShowResult("ToasterInbox", name + " has been sent to " + receivers + "!");
}

}  // namespace Engine
