// What the categories of the bottom bar have in common: a button, and content that moves into the bar's strip while the
// category is open.
#pragma once

#include <functional>
#include <string>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/lobby_screen/bottom_panel.h"
#include "stage/assets/wired_event.h"
#include "stage/screen/image.h"
#include "stage/widgets/button.h"

namespace Engine {

class CategoryButtonView : public SubView<> {
public:
    const std::string& CategoryKey() const { return _categoryKey; }
    const stage::Ref<stage::Button>& Button() const { return _button; }
    const stage::Ref<stage::RectTransform>& ContentContainer() const { return _contentContainer; }

    void Init(std::function<void()> onHideAnimComplete);
    void Show(stage::RectTransform& panel);
    void Hide();
    // Called by the template when the closing animation has moved the content out of sight.
    void OnHideAnimationEnd();

private:
    void MoveContent(stage::RectTransform& home);

    struct InternalEvents {
        stage::WiredEvent<> OnInit, OnShow, OnHide;
        STAGE_DESCRIBE(InternalEvents, (), OnInit, OnShow, OnHide)
    };

    stage::Ref<stage::Image> _icon;
    std::string _categoryKey;
    stage::Ref<stage::Button> _button;
    stage::Ref<stage::RectTransform> _contentContainer, _contentContainerParent;
    InternalEvents _events;
    std::function<void()> _onHideAnimComplete;
    bool _isHiding = false;

    STAGE_DESCRIBE(CategoryButtonView, (SubView<>), OnHideAnimationEnd, _icon, _categoryKey, _button, _contentContainer,
        _contentContainerParent, _events)
};

template <class TView>
class BaseButtonController : public BaseViewController<TView>, public ICategoryButtonController {
public:
    std::string CategoryKey() const override { return this->View()->CategoryKey(); }
    void Show(stage::RectTransform& panel) override {
        // If the category is still closing, end its animation now. Otherwise, the end of the animation would remove the
        // new content.
        this->View()->OnHideAnimationEnd();
        CreateContent();
        this->View()->Show(panel);
    }
    void Hide() override { this->View()->Hide(); }

protected:
    void OnViewLoaded() override {
        this->View()->Init([this] { ReleaseContent(); });
        this->Keep(this->View()->Button()->OnClick.Subscribe([this] { OnButtonClick(); }));
    }
    virtual void OnButtonClick() { OnClick.Raise(*this); }
    virtual void CreateContent() = 0;
    virtual void ReleaseContent() = 0;
};

}  // namespace Engine
