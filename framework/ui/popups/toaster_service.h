// Toasters are short notes that appear and disappear by themselves: a friend has come online, there is progress in a
// quest. They never keep the player from doing anything.
//
//     toasters->ShowToaster("FriendToaster", "Ada is online");
//     toasters->ShowToaster<GiftToasterView>("GiftToaster", "", [gift](auto& view) { view.ShowGift(gift); });
#pragma once

#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/base_service.h"
#include "framework/ui/canvas_settings.h"
#include "framework/ui/view.h"
#include "stage/screen/text.h"

namespace Foundation {

class FSMState;

class ToasterServiceConfig final : public BaseServiceConfig {
public:
    Foundation::CanvasSettings CanvasSettings;
    // Seconds.
    float DisplayDuration = 3;
    stage::ScaleMode ScaleMode = stage::ScaleMode::ScaleWithScreenSize;
    stage::Vector2 TargetResolution{2048, 1024};
    stage::ScreenMatchMode ScreenMatchMode = stage::ScreenMatchMode::Expand;
    STAGE_DESCRIBE(ToasterServiceConfig, (BaseServiceConfig), CanvasSettings, DisplayDuration, ScaleMode,
        TargetResolution, ScreenMatchMode)
};

class BaseToasterView : public BaseView<> {
public:
    virtual void SetText(const std::string& message) {
        if (_messageText) _messageText->SetText(message);
    }

private:
    stage::Ref<stage::Text> _messageText;
    STAGE_DESCRIBE(BaseToasterView, (BaseView<>), SetText, _messageText)
};

struct ToasterConfig {
    // The application states in which the note may be shown. It waits for one of them. Empty for all states.
    std::vector<int> AllowedStates;
    static constexpr int UseDisplayDuration = -1;
    // Seconds for which the note is shown.
    int OutDelay = UseDisplayDuration;
    bool IsResult = false;

    template <stage::DescribedEnum TState>
    static ToasterConfig AllowOnlyOnState(TState state) {
        return {.AllowedStates = {static_cast<int>(state)}};
    }
};

class ToasterService final : public BaseService<ToasterServiceConfig> {
public:
    // If false, new notes are dropped, except those of ShowResult.
    bool EnableNotification = true;

    // Shows notes one after another. A note with its own duration goes first. `onToasterShown` is called when the note
    // is visible, or with a failure if the note couldn't be loaded, but not if the note is dropped.
    template <std::derived_from<BaseToasterView> TView = BaseToasterView>
    void ShowToaster(std::string toasterAssetName, std::string message,
        std::function<void(TView&)> onToasterLoaded = {}, ResultCallback onToasterShown = {},
        ToasterConfig config = {}) {
        std::function<void(BaseToasterView&)> loaded;
        if (onToasterLoaded)
            loaded = [onToasterLoaded = std::move(onToasterLoaded)](BaseToasterView& view) {
                if (auto* wanted = dynamic_cast<TView*>(&view)) onToasterLoaded(*wanted);
            };
        Show({std::move(toasterAssetName), std::move(message), &stage::TypeInfo::Of<TView>(), std::move(loaded),
            std::move(onToasterShown), std::move(config)});
    }

    // Shows the result of something that the player has just done.
    void ShowResult(std::string toasterAssetName, std::string message) {
        ShowToaster(std::move(toasterAssetName), std::move(message), {}, {}, {.IsResult = true});
    }

    // Called once, when all services have started. Notes that were requested earlier are shown after this call.
    void InitToasterCanvas();
    // Makes notes wait until UnBlock is called, or the application enters a state that allows popups.
    void Block() { _isBlocked = true; }
    void UnBlock();

private:
    struct Toaster {
        std::string AssetName;
        std::string Message;
        const stage::TypeInfo* ViewType;
        std::function<void(BaseToasterView&)> OnLoaded;
        ResultCallback OnShown;
        ToasterConfig Config;
    };

    void Initialize() override;
    void DisposeOwned() override;
    void Show(Toaster toaster);
    void OnStateChanged(const FSMState& state);
    void ProcessPendingToasters();
    bool IsAllowedNow(const Toaster& toaster) const;
    void Display(const Toaster& toaster, BaseToasterView& view);
    void ShowNext();

    // The notes that wait, in the order in which they will be shown.
    std::deque<Toaster> _pending;
    stage::Ref<stage::Object> _canvas;
    bool _isToasterShown = false;
    bool _isBlocked = false;
};

}  // namespace Foundation

namespace stage {
STAGE_COMPILED_ONCE(Foundation::BaseToasterView);
}
