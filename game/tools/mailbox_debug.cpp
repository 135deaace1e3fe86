// The page of the developers' panel that makes up inbox messages, chat messages and accepted gifts, to try out the
// screens that show them. It can also activate the key of a shared link, as if the player had followed the link.
#include "framework/core/client.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/screen_registry.h"
#include "framework/ui/view_controller.h"
#include "game/chat/room_chat_feature.h"
#include "game/friends/engagement_key_feature.h"
#include "game/player/user_state_feature.h"
#include "game/season/highway_pass_feature.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "game/tools/debug_slider.h"
#include "protocol/cmdDataMailboxCustomMock.pb.h"
#include "protocol/cmdDataMailboxMock.pb.h"
#include "protocol/cmdDataSimulateGiftAcceptedMock.pb.h"
#include "stage/core/stage.h"
#include "stage/system/numbers.h"
#include "stage/system/preferences.h"
#include "stage/widgets/button.h"
#include "stage/widgets/dropdown.h"
#include "stage/widgets/input_field.h"
#include "stage/widgets/toggle.h"

namespace Engine {

namespace {

struct MockMessageType {
    const char* Name;
    // The server's name for this type.
    const char* Type;
    bool IsSeasonEnd = false;
};
// The order is that of the dropdown: BindLetters lists the names in this order, and AddLetter uses
// the selected position as an index into this table.
constexpr MockMessageType MockMessageTypes[] = {
    {"Coin", "gift/coin"},
    {"BingoCredit", "gift/bc"},
    {"PowerUp", "gift/pu"},
    {"Collectible", "collectible"},
    {"Buddy", "buddy"},
    {"GameSummary", "gameSummary"},
    {"MergeReward", "mergeReward"},
    {"EmailVerified", "emailVerified"},
    {"TournamentReward", "tournamentReward"},
    {"System", "system"},
    {"HighwayPassEndSeasonWithRewards", "highwayPassSeasonEndWithRewards", true},
    {"HighwayPassEndSeasonWithoutRewards", "highwayPassSeasonEndNoRewards", true},
};

// The types of gifts, in the order of their ids. The first id is 1.
const std::vector<std::string> MockGiftTypes{"Coin", "BingoCredit", "PowerUp"};

// The page saves its settings under these keys. If a key is changed, the value saved under the old
// one is no longer found.
constexpr const char* FacebookKey = "FaceBookInitializeDebugKey";
constexpr const char* PurchasesKey = "IAPInitializeDebugKey";
constexpr const char* PurchaseDelayKey = "PurchaseInitializationDelayKey";

// T is deduced from both the setter and the value, so the two must agree exactly. That's why
// callers convert to std::int32_t before they pass a value for SetInt.
template <class T>
void Store(void (stage::Preferences::*set)(std::string_view, T), const char* key, T value) {
    auto& preferences = stage::Get<stage::Preferences>();
    (preferences.*set)(key, value);
    preferences.Save();
}

}  // namespace

class MailboxDebugView final : public SubView<> {
public:
    stage::Ref<DebugSlider> _giftsCount, initialisePurchaseTimeOut, _messagesCount;
    stage::Ref<stage::Text> _userId;
    stage::Ref<stage::Dropdown> _mockTypeDropdown, _giftTypeDropdown;
    stage::Ref<stage::InputField> _engKeyInput, _customUserId, _customChatMessageInputField;
    stage::Ref<stage::Button> _addMailMessage, _simulateGiftAccepted, _activateEngKey, _reloadApp, _createMessages,
        _sendCustomChatMessage, _getUserId;
    stage::Ref<stage::Toggle> _customUser, _fbInitToggle, _iapInitToggle;
    STAGE_DESCRIBE(MailboxDebugView, (SubView<>), _giftsCount, initialisePurchaseTimeOut, _messagesCount, _userId,
        _mockTypeDropdown, _giftTypeDropdown, _engKeyInput, _customUserId, _customChatMessageInputField,
        _addMailMessage, _simulateGiftAccepted, _activateEngKey, _reloadApp, _createMessages, _sendCustomChatMessage,
        _getUserId, _customUser, _fbInitToggle, _iapInitToggle)
};

// The sliders and the user fields only update _userId, _giftCount and _messagesCount. The buttons
// that need these read them when they are clicked, so a request carries the values of that moment.
class MailboxDebugController final : public BaseViewController<MailboxDebugView> {
    void OnViewLoaded() override {
        // BindUser comes first, so that _userId is filled in before the buttons that use it are
        // connected.
        BindUser();
        BindLetters();
        BindChat();
        BindSwitch(*View()->_fbInitToggle, FacebookKey);
        BindSwitch(*View()->_iapInitToggle, PurchasesKey);
        View()->initialisePurchaseTimeOut->SetStartingValue(
            static_cast<float>(stage::Get<stage::Preferences>().GetInt(PurchaseDelayKey)));
        // The slider gives a float, and the cast cuts off the fraction: 1500.7 is saved as 1500.
        View()->initialisePurchaseTimeOut->Init([](float milliseconds) {
            Store(&stage::Preferences::SetInt, PurchaseDelayKey, static_cast<std::int32_t>(milliseconds));
        });
        Keep(View()->_reloadApp->OnClick.Subscribe(
            [] { Client::RestartApplication("Mailbox debug panel - reload app"); }));
    }

    void BindUser() {
        ReadUser();
        // Let the developer read the player's id again: the page may have been opened before the sign-in.
        Keep(View()->_getUserId->OnClick.Subscribe([this] { ReadUser(); }));
        // The user depends on both the switch and the typed text, so a change of either reads the
        // user again.
        Keep(View()->_customUser->OnValueChanged.Subscribe([this](bool) { ReadUser(); }));
        Keep(View()->_customUserId->OnValueChanged.Subscribe([this](const std::string&) { ReadUser(); }));
    }
    // Uses the id that the developer has typed if the switch for it is on and the text is a number. Otherwise, uses the
    // player's own id.
    void ReadUser() {
        const auto other = stage::ReadNumber(View()->_customUserId->GetText());
        // The whole of "IsOn() && other" is the condition, so *other is read only when there is a
        // number. With the switch on, "205" gives 205, and "abc" gives the player's own id.
        _userId = View()->_customUser->IsOn() && other ? *other : GetFeature<UserStateFeature>()->GetUserId();
        View()->_userId->SetText("User id: " + std::to_string(_userId));
    }

    void BindLetters() {
        std::vector<std::string> names;
        for (const MockMessageType& type : MockMessageTypes) names.emplace_back(type.Name);
        View()->_mockTypeDropdown->SetOptions(std::move(names));
        View()->_giftTypeDropdown->SetOptions(MockGiftTypes);
        View()->_giftsCount->Init([this](float count) { _giftCount = static_cast<int>(count); });
        Keep(View()->_addMailMessage->OnClick.Subscribe([this] { AddLetter(); }));
        Keep(View()->_simulateGiftAccepted->OnClick.Subscribe([this] { AcceptGift(); }));
        Keep(View()->_activateEngKey->OnClick.Subscribe([this] {
            // A click with an empty field is ignored, so no empty key is activated.
            const std::string& key = View()->_engKeyInput->GetText();
            if (!key.empty()) GetFeature<EngagementKeyFeature>()->Activate(key);
        }));
    }
    void AddLetter() {
        const MockMessageType& type = MockMessageTypes[View()->_mockTypeDropdown->Value()];
        // These letters need an argument that the plain request doesn't set. They use neither
        // _userId nor _giftCount.
        if (type.IsSeasonEnd) return AddSeasonEnd(type.Type);
        pellavo::MailboxMockRequest request;
        request.set_userid(_userId);
        request.set_type(type.Type);
        request.set_count(_giftCount);
        Post<pellavo::MailboxMockResponse>("/mock", request, "[Controller][MailDebug] DeprecatedMockRequest failed");
    }
    void AddSeasonEnd(const char* type) {
        pellavo::MailboxCustomMockRequest request;
        request.mutable_message()->set_type(type);
        // Without a current season, the message goes out without highwayPassId.
        if (const auto& season = GetFeature<HighwayPassFeature>()->CurrentSeason())
            (*request.mutable_message()->mutable_args())["highwayPassId"] = season->Id();
        Post<pellavo::MailboxCustomMockResponse>(
            "/mock/custom", request, "[Controller][MailDebug] CustomMockRequest failed");
    }
    // The caller names the type of the answer, and the type of the request is deduced. The latter
    // also decides at compile time whether the format is switched to JSON. Success is silent: only
    // a failure is logged.
    template <class TAnswer, class TRequest>
    void Post(const char* path, const TRequest& request, const char* complaint) {
        const auto server = GetService<ServerService>();
        // This is a copy of the basic settings, so the JSON format applies to this request alone.
        HTTPRequestConfig config = server->GetBasicConfig();
        // The server expects MailboxCustomMockRequest as JSON.
        if constexpr (std::same_as<TRequest, pellavo::MailboxCustomMockRequest>)
            config.HttpDataFormat = HTTPDataFormats::JSON;
        // The answer may come after this method has returned, so the handler owns a text of the
        // request that is made beforehand. Of the complaint it keeps only the pointer, so pass a
        // string literal. It uses nothing of the page, so it can run even after the page is
        // closed.
        const auto tell = [complaint, what = request.ShortDebugString()](const Result<TAnswer>& answer) {
            if (answer.Failed()) Debugger::LogError(complaint, "request: " + what);
        };
        server->Post<TAnswer>(
            GetFeature<LoginFeature>()->MailboxEndPoint() + path, request, stage::InAnyCase(tell), std::move(config));
    }
    void AcceptGift() {
        pellavo::SimulateGiftAcceptedMockRequest request;
        // The dropdown counts from 0 and the ids of gifts from 1: PowerUp, at position 2, has the
        // id 3.
        request.set_giftid(View()->_giftTypeDropdown->Value() + 1);
        // This request goes over the socket instead of HTTP. It names no user, so the user chosen
        // on the page has no effect on it.
        GetSocketService()->Emit<pellavo::SimulateGiftAcceptedMockResponse>(request, [](const auto& answer) {
            if (answer.Failed()) Debugger::LogError("[Controller][MailDebug] Could not get simulate response");
        });
    }

    void BindChat() {
        View()->_messagesCount->Init([this](float count) { _messagesCount = static_cast<int>(count); });
        Keep(View()->_createMessages->OnClick.Subscribe(
            [this] { GetFeature<RoomChatFeature>()->OnCreateTestMessages.Raise(_messagesCount); }));
        Keep(View()->_sendCustomChatMessage->OnClick.Subscribe([this] { Say(); }));
    }
    void Say() {
        const auto self = GetFeature<UserStateFeature>();
        const std::string& other = View()->_customUserId->GetText();
        const bool isOther = View()->_customUser->IsOn();
        // Unlike ReadUser, this doesn't fall back to the player's own id if the text isn't a
        // number. With the switch on, "abc" gives a line from user 0 with the name "abc".
        const int userId = isOther ? stage::ReadNumber(other).value_or(0) : _userId;
        ChatModel line;
        line.UserId = userId;
        line.Message = View()->_customChatMessageInputField->GetText();
        // The typed text doubles as the name, unless the line comes from the player.
        line.UserName = userId == self->GetUserId() ? self->GetFullName() : other;
        GetFeature<RoomChatFeature>()->AddTestMessage(std::move(line));
    }

    // Shows a preference as a switch, and saves changes. Only this page reads these preferences: they change nothing in
    // the game.
    void BindSwitch(stage::Toggle& toggle, const char* key) {
        // A preference that was never saved counts as 1, so its switch starts on.
        toggle.SetOnSilently(stage::Get<stage::Preferences>().GetInt(key, 1) == 1);
        Keep(toggle.OnValueChanged.Subscribe(
            [key](bool isOn) { Store(&stage::Preferences::SetInt, key, std::int32_t{isOn}); }));
    }

    int _userId = 0;
    // The counts start at 1, and change only when a slider reports a value.
    int _giftCount = 1;
    int _messagesCount = 1;
};
REGISTER_SCREEN(MailboxDebugView, MailboxDebugController);

}  // namespace Engine
