// The part of Instance that is about bots and chat.
#include <unicode/unistr.h>

#include "practice/company.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rooms/instance.h"
#include "practice/rooms/rooms.h"
#include "practice/server.h"
#include "practice/whereabouts.h"
#include "protocol/cmdDataChatMsg.pb.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "protocol/cmdDataPlayerLeft.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

constexpr int BotCards = 2;
// The number of bots in the tutorial, and how many balls they wait before they claim a bingo. Most new players have had
// a bingo by then.
constexpr int BotsInTutorial = 3, BallsBeforeTheirBingos = 20;
constexpr double SecondsBetweenReplacements = 45;
constexpr int LongestLine = 500;  // characters

}  // namespace

void Instance::InviteBots(Player& player) {
    _bots.clear();
    if (!_rules.isTutorial)
        for (const int userId : _server.Part<Whereabouts>().Gather(_rules.id, _rooms.bots, player)) BringBot(userId);
    // In the tutorial, bring the first bots without telling Whereabouts: for all other players, these bots are still
    // somewhere else.
    else
        for (int i = 0; i < std::min(_rooms.bots, BotsInTutorial); ++i) BringBot(RegularId(i));
}

void Instance::BringBot(int userId) { _bots[userId] = IntroduceRegular(userId); }

void Instance::ScheduleBotReplacement() {
    _server.After(SecondsBetweenReplacements, [weak = weak_from_this()] {
        if (const auto self = weak.lock()) self->ReplaceBot();
    });
}

void Instance::ReplaceBot() {
    if (_people.empty()) return;
    ScheduleBotReplacement();
    // During a game, all bots stay.
    if (_state != State::InterMission) return;
    const auto change = _server.Part<Whereabouts>().ReplaceRegular(_rules.id);
    if (!change) return;
    const auto [gone, next] = *change;
    _bots.erase(gone);
    pellavo::PlayerLeft left;
    left.set_user_id(gone);
    PushToPlayers(left);
    BringBot(next);
    PushToPlayers(_bots[next]);
    Comment(SmallTalk::Occasion::Entrance, next);
}

void Instance::BringBots() {
    std::erase_if(_hands, [](const Hand& hand) { return FindRegular(hand.userId) != nullptr; });
    for (const auto& [userId, bot] : _bots) {
        Hand& hand = _hands.emplace_back(Hand{.userId = userId, .gameId = _game});
        for (int i = 0; i < BotCards; ++i) hand.cards.push_back({.card = DealCard(_rules.id, _chance)});
    }
    for (const auto& [userId, bot] : _bots)
        for (std::size_t card = 0; card < BotCards; ++card) LetBotPlay(userId, card);
}

// Lets a bot play one of its cards. It never misses a number, but takes a moment to notice a bingo.
void Instance::LetBotPlay(int userId, std::size_t index) {
    const Card& card = FindHand(userId, _game)->cards[index].card;
    std::set<int> onCard, covered;
    for (const auto& column : card.card()) onCard.insert(column.numbers().begin(), column.numbers().end());
    for (std::size_t ball = 0; ball < _balls.size(); ++ball) {
        if (!onCard.contains(_balls[ball])) continue;
        covered.insert(_balls[ball]);
        if (!HasBingo(card, covered)) continue;
        const double hesitation = 1 + static_cast<double>(_chance() % 3000) / 1000;
        const auto seen = std::max<std::size_t>(ball, _rules.isTutorial ? BallsBeforeTheirBingos : 0);
        InThisState(
            _rules.initialDelay + BallSeconds() * static_cast<double>(seen) + hesitation, [this, userId, index] {
                Hand* const hand = FindHand(userId, _game);
                if (hand) Win(*hand, hand->cards[index]);
            });
        return;
    }
}

void Instance::Chat(Player& player, const std::string& line) {
    if (icu::UnicodeString::fromUTF8(line).countChar32() > LongestLine) throw Refusal{};
    Speak(IntroducePlayer(player), LevelOf(player), line);
}

void Instance::Comment(SmallTalk::Occasion occasion, int userId) {
    if (_bots.empty()) return;
    Player* const player = _server.FindPlayer(userId);
    const auto bot = _bots.find(userId);
    const std::string name = player ? player->Recall<pellavo::UserStateGetBeforeResponse>().base_info().name()
                                    : (bot == _bots.end() ? "" : bot->second.name());
    _smallTalk.Comment(occasion, userId, name);
}

void Instance::Say(const SmallTalk::Line& line) {
    // A bot that enters greets the others itself. All other lines are remarks about a player or a bot, and come from
    // another bot.
    std::vector<int> speakers;
    for (const auto& [userId, bot] : _bots)
        if ((userId == line.userId) == (line.occasion == SmallTalk::Occasion::Entrance)) speakers.push_back(userId);
    if (_people.empty() || speakers.empty()) return;
    const pellavo::NewPlayerJoin& bot = _bots[speakers[_chance() % speakers.size()]];
    Speak(bot, bot.level(), line.text);
}

void Instance::Speak(const pellavo::NewPlayerJoin& speaker, int level, const std::string& line) {
    pellavo::ChatMsg message;
    message.set_user_id(speaker.setting().user_id());
    message.set_username(speaker.name());
    message.set_lastname(speaker.lastname());
    message.set_fbuid(speaker.fbuid());
    message.set_profilepictureid(speaker.profilepicture());
    message.set_level(level);
    message.set_msg(line);
    PushToPlayers(message);
}

}  // namespace practice
