// The player chats with others in the room, and blocks, reports or befriends some of them.
#include "game/chat/room_chat_view.h"
#include "game/player/blocked_user.h"
#include "game/player/user_state_feature.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/widgets/input.h"
#include "stage/widgets/pointer.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

// Lets the player write in the room chat and pick an action from another player's menu, then
// compares the blocked players on both sides. Both activities get the chat through OpenChat, which
// returns null if the tab can't be pressed or no chat view is found, so they must check the result
// before using it.
RoomChatView* OpenChat(Evening& evening) {
    return evening.Press("ChatTab") ? stage::Get<stage::Scene>().Root().FindInChildren<RoomChatView>() : nullptr;
}

void Talk(Evening& evening) {
    RoomChatView* const chat = OpenChat(evening);
    // FeedText names no target, so the field has to be clicked before the text is fed.
    if (!chat || !stage::Get<stage::Pointers>().Click(*chat->GetObject().Descendant("Field"))) return;
    evening.game.Pass(0.3);
    // The second text holds an open tag and, once C++ has read the escape, a single backslash.
    stage::Get<stage::Input>().FeedText(evening.Sometimes(0.5) ? "Good luck, all" : "<b>\\");
    evening.game.Pass(0.1);
    if (evening.Sometimes(0.3) && evening.Press("Emojis")) evening.Press("wink");
    evening.Press("Send");
    evening.Press("Close");
}

// Blocks, reports or befriends another player in the chat.
void UsePlayerMenu(Evening& evening) {
    // This is a Ref and not a plain pointer because the chat is tested again further down, after
    // time has passed in which it may have gone.
    const stage::Ref<RoomChatView> chat = OpenChat(evening);
    if (!chat) return;
    const auto lines = chat->MassageContent()->GetObject().FindAllInChildren<RoomChatMessageView>();
    if (lines.empty()) return;
    const int line = evening.Between(0, static_cast<int>(lines.size()) - 1);
    stage::Get<stage::Pointers>().Click(lines[static_cast<std::size_t>(line)]->GetObject());
    evening.game.Pass(0.2);
    // Block is listed twice, so an even draw picks it in 2 of 5 cases.
    constexpr const char* Choices[] = {"Block", "Block", "Report", "OnlyThisPlayer", "Add"};
    // The round may have begun, which closes the chat.
    if (chat && chat->PlayerMenuView()->GetObject().IsActiveInHierarchy()) evening.Press(evening.OneOf(Choices));
}

const Activities activities{
    {"talks in the chat", 0.7, StateId::Room, Talk},
    {"handles another player in the chat", 0.6, StateId::Room, UsePlayerMenu},
};

const Comparisons comparisons{
    {"blocked players",
        [] {
            // Only the ids matter: each blocked player gets the value 1, and the map makes the
            // order of the two lists irrelevant.
            std::map<std::string, std::int64_t> blocked;
            for (const BlockedUser& user : Game::GetFeature<UserStateFeature>()->GetBlockedList())
                blocked[std::to_string(user.UserId)] = 1;
            return Amounts(blocked);
        },
        [](practice::Player& player) {
            std::map<std::string, std::int64_t> blocked;
            for (const auto& user : player.Recall<pellavo::UserStateGetAfterResponse>().blocked_users())
                blocked[std::to_string(user.blocked_user_id())] = 1;
            return Amounts(blocked);
        }},
};

}  // namespace
}  // namespace Engine
