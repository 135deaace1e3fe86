// The page with those who build the game.
#include "framework/ui/screen_registry.h"
#include "framework/ui/view_controller.h"
#include "game/tools/back_office_users_service.h"
#include "stage/screen/text.h"
#include "stage/widgets/toggle.h"

namespace Engine {

class BackOfficeUsersView final : public SubView<> {
public:
    // What the others are copied from.
    stage::Ref<stage::Toggle> _template;
    stage::Ref<stage::Object> _container;
    STAGE_DESCRIBE(BackOfficeUsersView, (SubView<>), _template, _container)
};

class DebugUsersViewController final : public BaseViewController<BackOfficeUsersView> {
    void OnViewLoaded() override {
        const auto users = GetServiceResolver()->Require<BackOfficeUsersService>();
        for (const BackOfficeUser& user : users->Fetch()) {
            stage::Object& copy = View()->_template->GetObject().Clone(View()->_container.Get());
            copy.SetName(user.Name);
            copy.Show();
            copy.FindInChildren<stage::Text>()->SetText(user.Name);
            auto& toggle = *copy.Find<stage::Toggle>();
            toggle.SetOnSilently(std::ranges::count(users->GetSelectedUsersIds(), user.Id) > 0);
            Keep(toggle.OnValueChanged.Subscribe(
                [users, id = user.Id](bool isOn) { isOn ? users->SelectUser(id) : users->UnSelectUser(id); }));
        }
    }
};
REGISTER_SCREEN(BackOfficeUsersView, DebugUsersViewController);

}  // namespace Engine
