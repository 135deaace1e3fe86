/*
 * Turns a catalogue into a GameContentModel. Run calls the Parse methods in order; they make
 * records in _records, list pointers to them in _model and link them to one another by id. Links
 * are looked up in tables filled earlier, so a step moved ahead of its source would miss records.
 * A bad reference looked up with Require rejects the whole catalogue, while one looked up with
 * Find is skipped, left null or replaced by a fallback. The finished model still points into the
 * catalogue, which must outlive it.
 */
#include "game/catalogue/game_content_parser.h"

#include <deque>
#include <stdexcept>
#include <tuple>

#include "content/gcMain.pb.h"
#include "framework/engine.h"
#include "framework/logs/debugger.h"
#include "game/catalogue/car.h"
#include "game/catalogue/card_minigame.h"
#include "game/catalogue/chest.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/package.h"
#include "game/catalogue/profile.h"
#include "game/catalogue/room.h"
#include "game/catalogue/shop_pack.h"

namespace Engine {

namespace {

std::string ToText(int key) { return std::to_string(key); }
std::string ToText(std::string_view key) { return std::string(key); }

// Adds a record to a table in which each key must be unique.
template <class Key, class Record>
void AddNew(ContentTable<Key, Record>& table, const char* name, const std::type_identity_t<Key>& key,
    const std::type_identity_t<Record>& record) {
    // The table stores the address of the record and, for text, a view of the key, so neither may
    // be a temporary: they must belong to the catalogue or to _records. A second room 7 throws
    // "rooms: 7 is there twice".
    if (!table.Add(key, record)) throw std::runtime_error(std::string(name) + ": " + ToText(key) + " is there twice");
}

// Finds a record that another row refers to. Throws if it doesn't exist.
template <class Key, class Record>
const Record& Require(const ContentTable<Key, Record>& table, const char* name, const std::type_identity_t<Key>& key) {
    // The table alone decides the type Key, so a std::string from a row converts to
    // std::string_view by itself.
    if (const Record* const record = table.Find(key)) return *record;
    throw std::runtime_error(std::string(name) + ": there is no " + ToText(key));
}

// Builds a GameContentModel. Parses each table before the tables that refer to it.
class Build {
public:
    Build(const pellavo::GameContent& content, stage::UtcTime now) : _content(content), _now(now) {}

    // Rooms need collections and collectibles, continents need collections and rooms, chests need
    // collectibles, card minigames and shop packs need packages, and cars need shop packs. Call
    // this once per Build, because it moves _model out.
    GameContentModel Run() {
        ParseCollections();
        ParseRooms();
        ParseContinents();
        ParseAchievements();
        ParsePackages();
        ParseCardMinigames();
        ParseShopPacks();
        ParseChests();
        ParseCars();
        ParseProfiles();
        ParseRows();
        _model.Records = _records;
        // A member isn't moved on return by itself; without std::move the whole model would be
        // copied.
        return std::move(_model);
    }

private:
    // The records that the tables point to. They are in deques, which never move their elements in memory.
    using Records = std::tuple<std::deque<GameContentAchievement>, std::deque<GameContentBadge>,
        std::deque<GameContentCarAddon>, std::deque<GameContentCarAvatar>, std::deque<GameContentCard>,
        std::deque<GameContentCardMinigame>, std::deque<GameContentChest>, std::deque<GameContentCollectible>,
        std::deque<GameContentCollection>, std::deque<GameContentContinent>, std::deque<GameContentContinentGroup>,
        std::deque<GameContentCountry>, std::deque<GameContentPackage>, std::deque<GameContentPrize>,
        std::deque<GameContentProfilePicture>, std::deque<GameContentRandomPackage>, std::deque<GameContentRoom>,
        std::deque<GameContentShopPack>, std::deque<GameContentTimeRange>>;

    // Picks the deque by the record's type, so a new kind of record must be in Records exactly
    // once, or this doesn't compile.
    template <class Record, class... Args>
    Record& Make(const Args&... args) {
        return std::get<std::deque<Record>>(*_records).emplace_back(args...);
    }

    // Records may be changed until the model is finished, because no other code has seen them yet.
    template <class Record>
    static Record* Edit(const Record* record) {
        // Allowed because Make creates records as non-const objects; don't use it on rows of the
        // catalogue, which are const. Null passes through, so callers can test the result of a
        // failed Find.
        return const_cast<Record*>(record);
    }

    void ParseCollections() {
        for (const auto& row : _content.c_collectible())
            AddNew(_model.Collectibles, "c_collectible", row.id(), Make<GameContentCollectible>(row));
        for (const auto& row : _content.c_collection()) {
            auto& collection = Make<GameContentCollection>(row);
            for (const int id : row.collectible_ids()) {
                const auto& collectible = Require(_model.Collectibles, "c_collection.collectible_ids", id);
                // Creates the tier's list when its first collectible arrives. Each list keeps the
                // order of collectible_ids.
                collection.Collectibles[collectible.RollingGroupId].push_back(&collectible);
            }
            // Keeps each row even if an id repeats, while CollectionsById keeps the last row with
            // that id.
            _model.Collections.push_back(&collection);
            _model.CollectionsById.Replace(collection.Id, collection);
        }
    }

    void ParseRooms() {
        // These tables serve only the lookups below. Rooms keep pointers to the rows themselves,
        // so the tables may go when the method ends.
        ContentTable<std::string_view, pellavo::Pattern> patterns;
        ContentTable<std::string_view, pellavo::PatternGroup> patternGroups;
        ContentTable<int, pellavo::Room> newerRows;
        ContentTable<int, pellavo::ContinentRoomPregameProduct> products;
        for (const auto& row : _content.patterns()) AddNew(patterns, "patterns", row.id(), row);
        for (const auto& row : _content.patterngroups()) AddNew(patternGroups, "patternGroups", row.id(), row);
        for (const auto& row : _content.rooms()) AddNew(newerRows, "rooms", row.id(), row);
        for (const auto& row : _content.c_continent_room_pregame_product())
            AddNew(products, "c_continent_room_pregame_product", row.id(), row);

        for (const auto& row : _content.c_continent_room()) {
            const pellavo::Room* const newer = newerRows.Find(row.id());
            // A room without a newer row gets protobuf's default instance, which lives as long as
            // the program, so references to it stay valid.
            auto& room = Make<GameContentRoom>(row, newer ? *newer : pellavo::Room::default_instance());
            // A missing product rejects the catalogue; a missing shadow collectible or pattern is
            // only left out.
            for (const int id : row.pregame_products())
                room.PregameProducts.push_back(&Require(products, "c_continent_room.pregame_products", id));
            for (const int id : row.shadowcollectibles())
                if (const auto* const found = _model.Collectibles.Find(id)) room.ShadowCollectibles.push_back(found);
            if (const auto* const group = newer ? patternGroups.Find(newer->patterngroup()) : nullptr)
                for (const std::string& id : group->patterns())
                    if (const auto* const found = patterns.Find(id)) room.AdditionalPatterns.push_back(found);
            // If two rooms name the same collection, the later one stays linked.
            if (auto* const collection = Edit(_model.CollectionsById.Find(room.CollectionId))) collection->Room = &room;
            AddNew(_model.Rooms, "c_continent_room", room.Id, room);
        }
    }

    void ParseContinents() {
        for (const auto& row : _content.c_continent()) {
            auto& continent = Make<GameContentContinent>(row);
            AddNew(_model.Continents, "c_continent", continent.Id, continent);
            auto* const collection = Edit(_model.CollectionsById.Find(continent.CollectionId));
            // Ids below 1 don't link: a continent with CollectionId 0 changes nothing, even if
            // there is a collection 0.
            if (collection && continent.CollectionId >= 1) collection->Continent = &continent;
        }
        // Runs after all continents are in the table, so the order of the continent rows doesn't
        // decide which rooms find theirs. A room with an unknown continent joins none.
        for (const auto& [id, room] : _model.Rooms)
            if (auto* const continent = Edit(_model.Continents.Find(room->ContinentId)))
                continent->Rooms.push_back(room);

        for (const auto& row : _content.c_continent_group())
            AddNew(_model.ContinentGroups, "c_continent_group", row.id(), Make<GameContentContinentGroup>(row));
        for (const auto& [id, continent] : _model.Continents)
            if (auto* const group = Edit(_model.ContinentGroups.Find(continent->ContinentGroupId)))
                group->RoomGroups.push_back(continent);
    }

    void ParseAchievements() {
        for (const auto& row : _content.c_prize_package())
            AddNew(_model.PrizePackages, "c_prize_package", row.id(), Make<GameContentPrize>(row));
        for (const auto& row : _content.c_achievement()) {
            auto& achievement = Make<GameContentAchievement>(row);
            const GameContentPrize* const prize = _model.PrizePackages.Find(row.reward_prize_package_id());
            // Points into the prize record, whose address the deque keeps valid. An unknown prize
            // leaves Package null.
            if (prize) achievement.Package = &prize->Package;
            _model.Achievements.Replace(achievement.Id, achievement);
        }
    }

    void ParsePackages() {
        for (const auto& row : _content.packages()) {
            const auto& package = Make<GameContentPackage>(row);
            // Both tables point to the same record, but repeated keys are settled in each table
            // separately: two rows with different ids and the same Hri both stay in Packages,
            // while PackagesByHri finds only the second.
            _model.Packages.Replace(package.Id, package);
            _model.PackagesByHri.Replace(package.Hri, package);
        }
        for (const auto& row : _content.randompackages())
            _model.RandomPackages.Replace(row.hri(), Make<GameContentRandomPackage>(row));
    }

    void ParseCardMinigames() {
        for (const auto& row : _content.cardminigames()) {
            if (row.rooms().empty()) continue;
            auto& minigame = Make<GameContentCardMinigame>(row);
            // An end equal to _now counts as over. The record has to be made first, because the
            // end comes from its Recurrence; a skipped one stays in _records but in no table.
            if (minigame.Recurrence.EndDate() <= _now) continue;
            minigame.InitCourses(_model.Packages);
            _model.CardMinigames.Replace(minigame.Id, minigame);
        }
    }

    void ParseShopPacks() {
        for (const auto& row : _content.shoppacks()) {
            const auto* const price = row.pricepackage().empty()
                                          ? nullptr
                                          : &Require(_model.Packages, "shopPacks.pricePackage", row.pricepackage());
            const auto& pack = Make<GameContentShopPack>(row, FindGoods(row), price);
            _model.ShopPacks.Replace(row.id(), pack);
            _model.ShopPacksByHri.Replace(row.hri(), pack);
        }
    }

    // Unlike an unknown price package, unknown goods don't reject the catalogue: the pack gets the
    // first package and the mistake is logged.
    const GameContentPackage& FindGoods(const pellavo::ShopPack& row) const {
        if (const GameContentPackage* const package = _model.Packages.Find(row.package())) return *package;
        // Must precede the fallback, which dereferences begin() and so needs at least one package.
        if (_model.Packages.IsEmpty()) throw std::runtime_error("shopPacks: there are no packages to sell");
        Debugger::LogError(
            "[Feature][GameContent] A shop pack has no valid package; it sells the first package of the catalogue",
            row.hri());
        return *_model.Packages.begin()->second;
    }

    void ParseChests() {
        for (const auto& row : _content.chests()) {
            auto& chest = Make<GameContentChest>(row);
            for (const auto& loot : row.loot()) {
                if (loot.chance()) continue;
                for (const int id : loot.collectibles()) {
                    const int rank = Require(_model.Collectibles, "chests.loot.collectibles", id).Rank;
                    if (rank <= chest.MaxLootRank) continue;
                    chest.MaxLootRank = rank;
                    chest.MinimumAmountOfMaxLootRank = loot.min();
                }
            }
            // A legacy chest is still made and its loot read, so a bad reference there can throw,
            // but lookups don't find it.
            if (!chest.IsLegacy) _model.ChestsByHri.Replace(chest.Hri, chest);
        }
    }

    void ParseCars() {
        for (const auto& row : _content.caraddons()) {
            const auto* const pack = row.shoppack().empty() ? nullptr : _model.ShopPacksByHri.Find(row.shoppack());
            _model.CarAddons.Replace(row.hri(), Make<GameContentCarAddon>(row, pack));
        }
        for (const auto& row : _content.caravatars()) {
            auto& car = Make<GameContentCarAvatar>(row);
            // Numbers the slots without counting the skin slot: an ordinary slot, the skin slot
            // and another ordinary slot get 0, 1 and 1.
            int index = 0;
            for (const auto& entry : row.slots()) {
                CarAvatarSlot slot{.Id = entry.id(), .Index = index};
                for (const std::string& hri : entry.caraddons()) {
                    auto* const addon = Edit(_model.CarAddons.Find(hri));
                    if (!addon) continue;
                    // An addon listed by several cars ends up with the last of them as its parent.
                    addon->ParentCarAvatar = &car;
                    slot.Addons.push_back(addon);
                }
                // Reads slot.Id before the next line moves the slot away.
                if (slot.Id != CarAvatarSlot::SkinSlot) ++index;
                car.Slots[entry.id()] = std::move(slot);
            }
            _model.CarAvatars.Replace(car.Hri, car);
        }
    }

    void ParseProfiles() {
        for (const auto& row : _content.badges()) _model.Badges.Replace(row.id(), Make<GameContentBadge>(row));
        for (const auto& row : _content.c_country()) _model.Countries.push_back(&Make<GameContentCountry>(row));
        for (const auto& row : _content.profilepictures())
            if (!row.filename().empty())
                AddNew(_model.ProfilePictures, "profilePictures", row.id(), Make<GameContentProfilePicture>(row));
        // If two cards have the same collectible, the later one stays.
        for (const auto& row : _content.cards()) _model.Cards.Replace(row.collectibleid(), Make<GameContentCard>(row));
    }

    // Tables that need little or no conversion.
    void ParseRows() {
        for (const auto& row : _content.timeranges())
            AddNew(_model.TimeRanges, "timeRanges", row.id(), Make<GameContentTimeRange>(row));
        // From here on the tables point straight into the rows, with nothing in _records, so the
        // entries live only as long as the catalogue.
        for (const auto& row : _content.roomdiscounts()) _model.RoomDiscounts.Replace(row.hri(), row);
        for (const auto& row : _content.timedboosters()) _model.TimedBoosters.Replace(row.id(), row);
        for (const auto& row : _content.minigametokens())
            AddNew(_model.MinigameTokenTextures, "minigameTokens", row.id(), row.texture());
        for (const auto& row : _content.c_level()) AddNew(_model.Levels, "c_level", row.id(), row);
    }

    const pellavo::GameContent& _content;
    const stage::UtcTime _now;
    GameContentModel _model;
    // Shared, so that Run can give the model a share that outlives this Build. If parsing throws,
    // the records go away with the Build.
    const std::shared_ptr<Records> _records = std::make_shared<Records>();
};

}  // namespace

// An exception from a step passes to the caller, who gets either a complete model or none.
GameContentModel GameContentParser::ParseGameContent(const pellavo::GameContent& gameContent, stage::UtcTime now) {
    return Build(gameContent, now).Run();
}

}  // namespace Engine
