// The page of the developers' panel for testing invitations. Its buttons accept an invitation, share a text, and send
// an invitation.
#include "framework/logs/debugger.h"
#include "framework/platform/share_sheet.h"
#include "framework/ui/screen_registry.h"
#include "framework/ui/view_controller.h"
#include "game/friends/invite_feature.h"
#include "game/friends/kin_feature.h"
#include "stage/core/enum.h"
#include "stage/widgets/button.h"

namespace Engine {

namespace {

// The id of a bot on the practice server. Accepting its invitation makes the player its friend.
constexpr const char* TestLeader = "101";

}  // namespace

class KinSystemDebugView final : public SubView<> {
public:
    stage::Ref<stage::Button> _showBoard, _shareInvite, _genLink;
    STAGE_DESCRIBE(KinSystemDebugView, (SubView<>), _showBoard, _shareInvite, _genLink)
};

class KinSystemDebugController final : public BaseViewController<KinSystemDebugView> {
    void OnViewLoaded() override {
        Keep(View()->_showBoard->OnClick.Subscribe([this] { GetFeature<KinFeature>()->KinAdd(TestLeader); }));
        Keep(View()->_shareInvite->OnClick.Subscribe([this] { ShareInvite(); }));
        Keep(View()->_genLink->OnClick.Subscribe([this] { GetFeature<InviteFeature>()->SendInvite({}); }));
    }

    void ShareInvite() {
        GetService<ShareSheet>()->Share(
            {.Title = "Bingo Subject goes here", .Text = "Hello from the tools", .Link = "https://example.com/test"},
            [](ShareTarget target) {
                const bool isShared = target != ShareTarget::None;
                Debugger::Log(std::string("Share result: ") + (isShared ? "Shared" : "NotShared") +
                              ", selected app: " + stage::EnumName(target));
            });
    }
};
REGISTER_SCREEN(KinSystemDebugView, KinSystemDebugController);

}  // namespace Engine
