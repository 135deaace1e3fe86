// Passports: what players and bots show to others, and how players change it.
#include "practice/features/passport.h"

#include <algorithm>
#include <cstring>

#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/company.h"
#include "practice/features/achievements.h"
#include "practice/features/collections.h"
#include "practice/features/friends.h"
#include "practice/features/guests.h"
#include "practice/features/mail.h"
#include "practice/features/seller.h"
#include "practice/features/tournaments.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "protocol/cmdDataPassportFetch.pb.h"
#include "protocol/cmdDataPassportUpdateBirthday.pb.h"
#include "protocol/cmdDataPassportUpdateCountry.pb.h"
#include "protocol/cmdDataPassportUpdateDisplayName.pb.h"
#include "protocol/cmdDataPassportUpdateGender.pb.h"
#include "protocol/cmdDataPassportUpdatePermissionView.pb.h"
#include "protocol/cmdDataPassportUpdateProfilePicture.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

using State = pellavo::UserStateGetBeforeResponse;

// The values start at 1, so an unset 0 matches none of them, and DescribePassport then hides the
// collectibles from others. PassportUpdatePermissionView checks codes against Private and Public
// as the ends of the range, so these must stay first and last.
enum Visibility { Private = 1, Friends, Public };

// For writing; code that only reads uses Recall. The update commands call this after their last
// check, so a refused request leaves the passport as it was.
auto& InfoOf(Player& player) { return *player.Change<State>().mutable_base_info(); }

// Gives 0 for a code that isn't in the catalogue. UpdateCountry accepts the same 0 as "no
// country".
int CountryOf(const std::string& code) {
    const auto& countries = Catalogue().c_country();
    const auto found =
        std::find_if(countries.begin(), countries.end(), [&](const auto& row) { return row.code() == code; });
    return found == countries.end() ? 0 : found->id();
}

// The answer carries XP but no level, so a bot is given the lowest XP that belongs to its level.
int FirstXpOf(int level) { return RowOf(Catalogue().c_level(), level).min_xp(); }

// Makes up a bot's collectibles. The further the bot's level is above the one that opens a room, the more of that
// room's collectibles it has.
void AddCollectibles(int level, pellavo::PassportFetchResponse& answer) {
    // In tier 1, a bot has every collectible 12 levels after the room opens; in tier n this takes
    // n times as long.
    constexpr int LevelsForAll = 12;
    for (const auto& room : Catalogue().c_continent_room()) {
        const int levelsSince = level - room.unlock_level_id();
        if (levelsSince < 0) continue;
        for (const auto& [number, tier] : TiersOf(room.collection_id()))
            for (const int id : tier) {
                // Nothing here is random, so a bot shows the same collectibles at each visit until
                // its level changes. The left side spreads ids over 0 to 11. With a level 20 bot
                // and a room that opens at 8, levelsSince is 12: tier 1 compares with 12 and keeps
                // all, tier 3 compares with 4 and keeps only ids whose remainder is 0 to 3. Id 5
                // gives 35 % 12 = 11, so it is kept in tier 1 only.
                if (id * 7 % LevelsForAll >= levelsSince / number) continue;
                auto& collectible = *answer.add_collectibles();
                collectible.set_collectibleid(id);
                // Between 1 and 3 copies, again fixed by the id.
                collectible.set_amount(1 + id % 3);
            }
    }
}

// XP, achievement points, badges, dauber and collectibles all follow from the person's level, so
// callers must set the level they want shown before they call this.
void DescribeRegular(const Company_Person& person, pellavo::PassportFetchResponse& answer) {
    answer.set_displayname(person.name());
    answer.set_profilepicture(person.picture());
    answer.set_profilepicturefilename(person.photo());
    answer.set_countryid(CountryOf(person.home()));
    answer.set_xp(FirstXpOf(person.level()));
    // A person without a setting counts as Public. If the 0 were passed on, DescribePassport would
    // remove the collectibles.
    answer.set_passportviewpermissionid(person.shows() ? person.shows() : Public);
    answer.set_accomplishmentpoints(static_cast<int>(AchievementPointsOf(person.level())));
    for (const auto& badge : BadgesOf(person.level())) *answer.add_badges() = badge;
    // Gives a number from 1 to the size of the table: with 10 daubers, level 23 gets 4 and level
    // 20 gets 1. The max avoids a division by zero if the table is empty.
    answer.set_dauberid(1 + person.level() % std::max(1, Catalogue().c_dauber_size()));
    answer.set_daubercolorid(1 + person.level() % std::max(1, Catalogue().c_dauber_color_size()));
    AddCollectibles(person.level(), answer);
}

// Fills in the collectibles whatever the player's permission is. DescribePassport removes them
// afterwards if the asker may not see them.
void DescribePlayer(Player& player, pellavo::PassportFetchResponse& answer) {
    const auto& info = player.Recall<State>().base_info();
    answer.set_displayname(info.name());
    answer.set_lastname(info.lastname());
    answer.set_fbuid(info.fbuid());
    answer.set_profilepicture(info.profilepicture());
    answer.set_countryid(info.country_id());
    answer.set_xp(info.xp());
    answer.set_passportviewpermissionid(info.passport_view_permission_id());
    answer.set_accomplishmentpoints(static_cast<int>(Held(player, "accomplishmentPoints")));
    for (const auto& badge : BadgesOf(player)) *answer.add_badges() = badge;
    *answer.mutable_cosmetics() = IntroducePlayer(player).setting().cosmetics();
    answer.set_dauberid(info.dauber_id());
    answer.set_daubercolorid(info.dauber_color_id());
    for (const auto& collectible : Catalogue().c_collectible())
        if (const auto held = Held(player, "collectibles/" + std::to_string(collectible.id())); held > 0) {
            auto& entry = *answer.add_collectibles();
            entry.set_collectibleid(collectible.id());
            entry.set_amount(static_cast<int>(held));
        }
}

// Whether a character is allowed in names: letters and digits of all alphabets, spaces, hyphens, and what joins
// letters, as in 'O’Hara', 'Gal·la', and in Persian and Sinhala names.
bool MayStandInName(UChar32 sign) {
    // These signs are punctuation or invisible format characters, so the categories below don't
    // cover them.
    constexpr std::u32string_view Joining = U"'’·・\u200C\u200D";
    // Combining marks are included because many scripts write vowels with them. Control characters
    // such as tabs, and symbols such as emoji, belong to none of these categories and are refused.
    constexpr auto Letters = U_GC_L_MASK | U_GC_MN_MASK | U_GC_MC_MASK | U_GC_ND_MASK | U_GC_PD_MASK | U_GC_ZS_MASK;
    return Joining.find(static_cast<char32_t>(sign)) != Joining.npos || (U_GET_GC_MASK(sign) & Letters) != 0;
}

// Whether a character is visible. Names can't consist of spaces and joiners alone, or of the filler for a missing
// Korean letter.
bool IsSeen(UChar32 sign) { return u_isgraph(sign) && !u_hasBinaryProperty(sign, UCHAR_DEFAULT_IGNORABLE_CODE_POINT); }

// The first check that fails decides which code the client gets. The limit on the number of
// changes comes last, so a faulty name is reported as such even to players who can't change theirs
// any more.
void UpdateName(Player& player, const pellavo::PassportUpdateDisplayNameRequest& request,
    pellavo::PassportUpdateDisplayNameResponse& answer) {
    constexpr int InvalidCharacters = 201, TooShort = 202, TooLong = 203, ProfaneWords = 204;
    constexpr int Shortest = 3, Longest = 16;
    const std::string& name = request.displayname();
    // Broken UTF-8 turns into replacement characters, which MayStandInName refuses as symbols.
    const auto signs = icu::UnicodeString::fromUTF8(name);
    bool isPlain = true, isSeen = false;
    // Steps by whole code points, so a character that takes two UTF-16 units is tested once and
    // not as two halves.
    for (int at = 0; at < signs.length(); at = signs.moveIndex32(at, 1)) {
        isPlain &= MayStandInName(signs.char32At(at));
        isSeen |= IsSeen(signs.char32At(at));
    }
    // Count bytes, because many Chinese names have only two characters.
    if (std::ssize(name) < Shortest || !isSeen) throw Refusal{TooShort};
    // Counts code points, so a combining mark counts as a character of its own.
    if (signs.countChar32() > Longest) throw Refusal{TooLong};
    if (!isPlain) throw Refusal{InvalidCharacters};
    // The search ends at the first null character, but a name with one has already been refused as
    // not plain.
    if (strcasestr(name.c_str(), "balderdash")) throw Refusal{ProfaneWords};
    const auto& info = player.Recall<State>().base_info();
    // The first change is always allowed. After that, the player can change the name only while it
    // is marked as invalidated.
    if (info.displaynameupdatecount() > 0 && !info.displaynameinvalidated()) throw Refusal{};
    auto& changed = InfoOf(player);
    changed.set_name(name);
    changed.set_displayname(name);
    // Uses up the permission: without this, an invalidated name could be changed again and again.
    changed.set_displaynameinvalidated(false);
    changed.set_displaynameupdatecount(changed.displaynameupdatecount() + 1);
    answer.set_newdisplayname(name);
    NotifyFriends(player);
}

void UpdateCountry(
    Player& player, const pellavo::PassportUpdateCountryRequest& request, pellavo::PassportUpdateCountryResponse&) {
    // 0 removes the country. Other ids must be in the catalogue.
    if (request.country_id() != 0 && !FindRow(Catalogue().c_country(), request.country_id())) throw Refusal{};
    InfoOf(player).set_country_id(request.country_id());
}

void UpdateGender(
    Player& player, const pellavo::PassportUpdateGenderRequest& request, pellavo::PassportUpdateGenderResponse&) {
    if (request.gender() != "m" && request.gender() != "f" && request.gender() != "o") throw Refusal{};
    InfoOf(player).set_gender(request.gender());
}

void UpdateBirthday(
    Player& player, const pellavo::PassportUpdateBirthdayRequest& request, pellavo::PassportUpdateBirthdayResponse&) {
    const std::chrono::year_month_day date{std::chrono::year(request.year()),
        std::chrono::month(static_cast<unsigned>(request.month())),
        std::chrono::day(static_cast<unsigned>(request.day()))};
    constexpr std::chrono::years Oldest{120};
    // Today's date in UTC, not in the player's time zone.
    const auto today = std::chrono::floor<std::chrono::days>(player.GetServer().UtcNow());
    // The date must be valid before it is converted and compared; 30 February fails here. Someone
    // who turns 120 today is still accepted, someone who did so yesterday is not.
    if (!date.ok() || std::chrono::sys_days(date) > today || std::chrono::sys_days(date + Oldest) < today)
        throw Refusal{};
    auto& birthday = *InfoOf(player).mutable_birthday();
    // The birthday is a list of year, month and day. Without clearing it, a second update would
    // append three more numbers.
    birthday.Clear();
    for (const int part : {request.year(), request.month(), request.day()}) birthday.Add(part);
}

// Sets the player's picture. It must be open at the player's level, and either free or bought.
void UpdatePicture(Player& player, const pellavo::PassportUpdateProfilePictureRequest& request,
    pellavo::PassportUpdateProfilePictureResponse&) {
    const std::string& id = request.profilepictureid();
    const auto* const picture = FindRow(Catalogue().profilepictures(), id);
    const bool isOwned = Held(player, "profilePictures/" + id) > 0;
    // A picture without purchase data also has an empty pack, so has_purchasable is needed to keep
    // it from passing as free. Such a picture must be owned.
    const bool isFree = picture && picture->has_purchasable() && picture->purchasable().shoppack().empty();
    const bool isOpen = picture && picture->purchasable().unlocklevel() <= LevelOf(player);
    // An empty id removes the picture and needs no checks. Owning a picture doesn't replace the
    // level: both are required.
    if (!id.empty() && (!isOpen || (!isFree && !isOwned))) throw Refusal{};
    InfoOf(player).set_profilepicture(id);
    NotifyFriends(player);
}

// Whether the player can buy a picture with this pack. Each picture has a level from which it is for sale, and is sold
// only once.
bool SellsPicture(Player& player, const std::string& pack) {
    return std::ranges::any_of(Catalogue().profilepictures(), [&](const auto& picture) {
        return picture.purchasable().shoppack() == pack && picture.purchasable().unlocklevel() <= LevelOf(player) &&
               Held(player, "profilePictures/" + picture.id()) == 0;
    });
}

// Sets no goods and no counting of sales. A pack stops being for sale once its picture is held.
const Seller pictures{.Sells = SellsPicture};
const Handlers passportHandlers{
    Command("PassportFetch",
        [](Player& player, const pellavo::PassportFetchRequest& request, pellavo::PassportFetchResponse& answer) {
            DescribePassport(player, request.userid(), answer);
        }),
    Command("PassportUpdatePermissionView",
        [](Player& player, const pellavo::PassportUpdatePermissionViewRequest& request,
            pellavo::PassportUpdatePermissionViewResponse&) {
            // Relies on the order of Visibility: codes from 1 to 3 pass.
            if (request.code() < Private || request.code() > Public) throw Refusal{};
            InfoOf(player).set_passport_view_permission_id(request.code());
        }),
    Command("PassportUpdateDisplayName", UpdateName),
    Command("PassportUpdateCountry", UpdateCountry),
    Command("PassportUpdateGender", UpdateGender),
    Command("PassportUpdateBirthday", UpdateBirthday),
    Command("PassportUpdateProfilePicture", UpdatePicture),
};

}  // namespace

// Looks the id up as the messenger, a regular, a player and a stranger, in this order, and refuses
// ids that are none of these. The answer depends on the asker, through the level of regulars and
// through friendship.
void DescribePassport(Player& asker, int userId, pellavo::PassportFetchResponse& answer) {
    answer.set_userid(userId);
    if (userId == MessengerId) {
        Company_Person messenger;
        messenger.set_name("The Messenger");
        messenger.set_picture("messenger");
        messenger.set_level(IntroduceAnybody(asker.GetServer(), userId).level());
        DescribeRegular(messenger, answer);
        answer.mutable_cosmetics()->set_caravatar("tin_runabout");
    } else if (const Company_Person* const person = FindRegular(userId)) {
        // Works on a copy, because the level shown depends on who asks and must not change the
        // shared entry.
        Company_Person shown = *person;
        shown.set_level(LevelOfRegular(asker, userId));
        DescribeRegular(shown, answer);
        *answer.mutable_cosmetics() = IntroduceRegular(userId).setting().cosmetics();
    } else if (Player* const player = asker.GetServer().FindPlayer(userId)) {
        DescribePlayer(*player, answer);
    } else if (const auto stranger = FindStranger(userId)) {
        // A stranger borrows the whole passport of another id. The id and name are set after this
        // call, since it fills in those of the likeness.
        DescribePassport(asker, stranger->likeness, answer);
        answer.set_userid(userId);
        answer.set_displayname(stranger->name);
        // The nested call has already applied the visibility rules, using the id of the likeness.
        return;
    } else {
        throw Refusal{};
    }
    const int shownTo = answer.passportviewpermissionid();
    // Friends are looked up only if the permission asks for it.
    const bool isShown = shownTo == Public || (shownTo == Friends && AreFriends(asker, userId));
    // Only the collectibles are hidden; name, XP, badges and the rest are sent to everyone. Askers
    // always see their own passport in full.
    if (userId != asker.Id() && !isShown) answer.clear_collectibles();
}

}  // namespace practice
