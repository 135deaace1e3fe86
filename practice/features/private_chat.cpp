// Private chats between friends.
#include <algorithm>
#include <set>
#include <string>

#include <unicode/unistr.h>

#include "practice/clock.h"
#include "practice/company.h"
#include "practice/features/friends.h"
#include "practice/features/guests.h"
#include "practice/features/mail.h"
#include "practice/friends.pb.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/whereabouts.h"
#include "protocol/cmdDataChatHistoryFetch.pb.h"
#include "protocol/cmdDataChatMessage.pb.h"
#include "protocol/cmdDataChatMessageRead.pb.h"
#include "protocol/cmdDataChatMessageSend.pb.h"
#include "protocol/cmdDataChatSessionsFetch.pb.h"

namespace practice {

namespace {

// Per chat and per player, since each player stores a separate copy of a chat.
constexpr int LinesKept = 100;
constexpr int LongestPrivateLine = 500;  // characters
// The id of the private chat with the Messenger, which the server doesn't store.
constexpr const char* MessengersSession = "-1";
constexpr std::uint32_t SoonestReply = 3, LatestReply = 10;

// The friend with whom the player has this private chat. Refuses the command if the player has no such chat.
int CompanionIn(Player& player, const std::string& session) {
    // A session id isn't taken apart. It is compared with the id that each current friend would
    // have, so a chat with someone who is no longer a friend is refused.
    for (const int friendId : FriendsOf(player))
        if (ChatSession(player.Id(), friendId) == session) return friendId;
    throw Refusal{};
}

// Adds a line to this player's copy of the chat and pushes it to the client. A line between two
// players therefore needs two calls, one for each copy.
void DeliverLine(Player& player, const std::string& session, int senderId, const std::string& text) {
    PrivateChats& chats = player.Change<PrivateChats>();
    // Raised before use, so that each line of this player gets a new id. The seventh line of
    // player 42 is "42-7", while the friend's copy of it has an id of its own.
    chats.set_lastnumber(chats.lastnumber() + 1);
    pellavo::ChatMessage push;
    auto& line = *push.mutable_message();
    line.set_id(std::to_string(player.Id()) + "-" + std::to_string(chats.lastnumber()));
    line.set_sessionid(session);
    line.set_type("text");
    line.set_message(text);
    line.set_senderuserid(std::to_string(senderId));
    line.set_createdat(Now(player));
    if (session != MessengersSession) {
        auto& chat = (*chats.mutable_chats())[session];
        *chat.add_lines() = line;
        // Removes the oldest lines. It is usually one, but after TakeOverChats has joined two full
        // chats, the next line makes 201, and 101 are removed.
        if (chat.lines_size() > LinesKept) chat.mutable_lines()->DeleteSubrange(0, chat.lines_size() - LinesKept);
        // The player's own lines don't count as unread.
        if (senderId != player.Id()) chat.set_unread(chat.unread() + 1);
    }
    player.PushAfterAnswer(push);
}

// Sessions in which a bot is about to answer.
struct Writing {
    explicit Writing(Server&) {}
    std::set<std::string> sessions;
};

// Lets a bot answer after a few seconds, or later if the bot is offline.
void ReplyLater(Player& player, const std::string& session, int regularId, const Lines& answers) {
    Server& server = player.GetServer();
    // While the session is listed, ReplyToForgottenLines doesn't schedule a second answer.
    server.Part<Writing>().sessions.insert(session);
    // The remainder is from 0 to 7, so the wait is 3 to 10 seconds. The answers are captured by
    // reference and must outlive it.
    Later(player, SoonestReply + server.Random() % (LatestReply - SoonestReply + 1),
        [&server, session, regularId, &answers](Player& asker) {
            if (HasBlocked(asker, regularId)) return;
            const bool isOnline = regularId == MessengerId || server.Part<Whereabouts>().Of(regularId).isOnline;
            // Starts another wait with a new random length, and does so again until the bot is
            // online.
            if (!isOnline) return ReplyLater(asker, session, regularId, answers);
            server.Part<Writing>().sessions.erase(session);
            DeliverLine(asker, session, regularId, PickUnusedLine(server, answers));
        });
}

// Lets bots answer lines that were still unanswered when the server last stopped.
void ReplyToForgottenLines(Player& player) {
    const auto& writing = player.GetServer().Part<Writing>().sessions;
    const auto& chats = player.Recall<PrivateChats>().chats();
    for (const int friendId : FriendsOf(player)) {
        const auto chat = chats.find(ChatSession(player.Id(), friendId));
        if (!FindRegular(friendId) || chat == chats.end() || writing.contains(chat->first)) continue;
        // A stored chat has at least one line, because DeliverLine creates it together with its
        // first line.
        const auto& latest = *chat->second.lines().rbegin();
        // If the latest line is the player's own, the bot hasn't answered it yet.
        if (latest.senderuserid() == std::to_string(player.Id()))
            ReplyLater(player, chat->first, friendId, AnswersTo(latest.message()));
    }
}

void SendLine(Player& player, const pellavo::ChatMessageSendRequest& request, pellavo::ChatMessageSendResponse&) {
    const std::string &session = request.sessionid(), &text = request.message();
    // Counts code points, not bytes, so a letter that takes two bytes in UTF-8 counts once.
    const int letters = icu::UnicodeString::fromUTF8(text).countChar32();
    if (letters == 0 || letters > LongestPrivateLine) throw Refusal{};
    const int companion = session == MessengersSession ? MessengerId : CompanionIn(player, session);
    if (HasBlocked(player, companion)) throw Refusal{};
    // The sender's own copy comes first, so the line is already there before an answer is
    // scheduled.
    DeliverLine(player, session, player.Id(), text);
    Player* const other = player.GetServer().FindPlayer(companion);
    const Lines* const aboutErrand = companion == MessengerId ? GiveToMessenger(player, text) : nullptr;
    // Without a player record, the companion is a bot or the Messenger. A player who has blocked
    // the sender doesn't get the line, though the sender still sees it in the chat.
    if (!other) ReplyLater(player, session, companion, aboutErrand ? *aboutErrand : AnswersTo(text));
    else if (!HasBlocked(*other, player.Id())) DeliverLine(*other, session, player.Id(), text);
}

void FetchSessions(
    Player& player, const pellavo::ChatSessionsFetchRequest& request, pellavo::ChatSessionsFetchResponse& answer) {
    const auto& chats = player.Recall<PrivateChats>().chats();
    for (const std::string& id : request.sessionids()) {
        // Skip the chat with the Messenger: it isn't stored here, so only the client knows how much of it is unread.
        if (id == MessengersSession) continue;
        // A session without stored lines is listed too, with 0 unread.
        auto& session = *answer.add_usersessions();
        session.set_sessionid(id);
        if (const auto chat = chats.find(id); chat != chats.end()) session.set_unreadcount(chat->second.unread());
    }
}

void FetchHistory(
    Player& player, const pellavo::ChatHistoryFetchRequest& request, pellavo::ChatHistoryFetchResponse& answer) {
    // Searches this player's own copies, so an id that isn't among them gives an empty history.
    const auto& chats = player.Recall<PrivateChats>().chats();
    if (const auto chat = chats.find(request.sessionid()); chat != chats.end())
        *answer.mutable_messages() = chat->second.lines();
}

void MarkRead(Player& player, const pellavo::ChatMessageReadRequest& request, pellavo::ChatMessageReadResponse&) {
    auto& chats = *player.Change<PrivateChats>().mutable_chats();
    const auto chat = chats.find(request.sessionid());
    if (chat == chats.end()) return;
    // Count the lines after the latest one that the player has read. Never raise the number of unread lines: the client
    // may have reported a later line already.
    const auto& lines = chat->second.lines();
    // If the line is no longer stored, the search ends behind the last line, nothing is counted,
    // and the chat becomes read.
    const auto last = std::ranges::find(lines, request.messageid(), &pellavo::SharedChatMessage::id);
    const auto left = std::count_if(last, lines.end(), [&](const auto& line) {
        return line.id() != request.messageid() && line.senderuserid() != std::to_string(player.Id());
    });
    // If a friend has sent 5 lines and the player reads the third, 2 remain unread. A late report
    // for the second line would count 3, but the smaller number stays.
    chat->second.set_unread(std::min(chat->second.unread(), static_cast<int>(left)));
}

const MailChecks privateChatMailChecks{ReplyToForgottenLines};
const Handlers privateChatHandlers{
    Command("ChatSessionsFetch", FetchSessions),
    Command("ChatHistoryFetch", FetchHistory),
    Command("ChatMessageSend", SendLine),
    Command("ChatMessageRead", MarkRead),
};

}  // namespace

// Moves chats to the new session ids when one account takes over another. Call it while the old
// account still has its friends, because the chats are found through them.
void TakeOverChats(Player& from, Player& to) {
    for (const int friendId : FriendsOf(from)) {
        const std::string before = ChatSession(from.Id(), friendId), now = ChatSession(to.Id(), friendId);
        Player* const other = from.GetServer().FindPlayer(friendId);
        // The first pair moves the player's own copy to the other account. The second renames the
        // friend's copy in place, and is skipped for bots, which have no copy.
        for (const auto& [giver, taker] : {std::pair(&from, &to), std::pair(other, other)}) {
            if (!giver || !giver->Recall<PrivateChats>().chats().contains(before)) continue;
            auto& chats = *giver->Change<PrivateChats>().mutable_chats();
            // Copied because the entry is erased before its lines are added under the new id.
            const PrivateChats::Chat moved = chats[before];
            chats.erase(before);
            auto& chat = (*taker->Change<PrivateChats>().mutable_chats())[now];
            chat.set_unread(chat.unread() + moved.unread());
            chat.mutable_lines()->MergeFrom(moved.lines());
            // The new account may already have a chat with this friend, so the lines of both end
            // up together here. Those of the old account also need the new sender id, or they
            // would look like someone else's.
            for (auto& line : *chat.mutable_lines()) {
                line.set_sessionid(now);
                if (line.senderuserid() == std::to_string(from.Id())) line.set_senderuserid(std::to_string(to.Id()));
            }
            // Merging appends the moved lines at the end, so they must be sorted by time.
            // ReplyToForgottenLines relies on the last line being the latest.
            std::ranges::stable_sort(*chat.mutable_lines(), {}, &pellavo::SharedChatMessage::createdat);
        }
    }
}

}  // namespace practice
