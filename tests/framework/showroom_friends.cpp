// A popup with two tabs and a list. It is the example in docs/features.md.
#include "framework/ui/lists/pooled_list.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/widgets/tabs.h"
#include "stage/screen/text.h"
#include "tests/framework/showroom.h"

namespace Showroom {

using namespace Foundation;

struct Friend {
    std::string Name, Place;
};

class FriendRowView final : public BaseView<const Friend> {
    // Sets both texts each time a friend is injected, so a row that is used again for another
    // friend keeps nothing of the earlier one.
    void OnDataInjected() override {
        _name->SetText(Data()->Name);
        _place->SetText(Data()->Place);
    }

    stage::Ref<stage::Text> _name, _place;
    STAGE_DESCRIBE(FriendRowView, (BaseView<const Friend>), _name, _place)
};
STAGE_REGISTER(FriendRowView);

using FriendRows = PooledLayoutController<const Friend, FriendRowView>;
// Gives the list a class name of its own, which can be described and registered. The alias above
// only stands for a template with its arguments.
class FriendsList final : public FriendRows {
    STAGE_DESCRIBE(FriendsList, (FriendRows))
};
STAGE_REGISTER(FriendsList);

class FriendsPageView final : public BasePopupView<> {
public:
    stage::Ref<FriendsList> _friends;
    STAGE_DESCRIBE(FriendsPageView, (BasePopupView<>), _friends)
};

class FriendsPageController final
    : public BaseTabViewController<FriendsPageView, NoModel, BasePopupController<FriendsPageView>> {
    void OnViewLoaded() override {
        // This override replaces the one of the base class, so the base must be called explicitly
        // or its set-up for the tabs would not run.
        BaseTabViewController::OnViewLoaded();
        FriendRows::List friends;
        // Thirty made-up friends, "Ball 1" to "Ball 30". They are created as plain `Friend`
        // objects, and the list then holds them as const, so rows can read but not change them.
        for (int number = 1; number <= 30; ++number)
            friends.push_back(std::make_shared<Friend>("Ball " + std::to_string(number), "In Lemon Steps"));
        View()->_friends->Initialize(std::move(friends));
    }
};
REGISTER_SCREEN(FriendsPageView, FriendsPageController);

void FriendsFeature::ShowFriends() { GetPopupService()->Show(Create<FriendsPageController>()); }

}  // namespace Showroom
