// The page in the developers' panel where you select who receives the logs of this device.
#include <algorithm>

#include "framework/ui/lists/copies.h"
#include "framework/ui/screen_registry.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/toggle_switch.h"
#include "game/tools/back_office_users_service.h"

namespace Engine {

class BackOfficeUsersView final : public SubView<> {
public:
    // The row from which the others are copied.
    stage::Ref<ToggleSwitch> _template;
    stage::Ref<stage::Object> _container;
    STAGE_DESCRIBE(BackOfficeUsersView, (SubView<>), _template, _container)
};

class DebugUsersViewController final : public BaseViewController<BackOfficeUsersView> {
    void OnViewLoaded() override {
        const auto users = GetServiceResolver()->Require<BackOfficeUsersService>();
        for (const BackOfficeUser& user : users->Fetch()) {
            const auto row = ShowCopy(*View()->_template, View()->_container.Get());
            row->GetObject().SetName(user.Name);
            row->SetToggleText(user.Name);
            row->SetOn(std::ranges::count(users->GetSelectedUsersIds(), user.Id) > 0);
            Keep(row->OnValueChanged.Subscribe(
                [users, id = user.Id](bool isOn) { isOn ? users->SelectUser(id) : users->UnSelectUser(id); }));
        }
    }
};
REGISTER_SCREEN(BackOfficeUsersView, DebugUsersViewController);

}  // namespace Engine
