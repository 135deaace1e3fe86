/*
 * Builds one tab for each configured page and lets a tab show the page with the same index. Tabs
 * and pages are matched by index alone, so the pages must already be in the container, in the
 * order of the configuration, when the view is loaded. The index of the selected tab is written to
 * the preferences, and the next panel opens on it.
 */
#include "game/tools/debug_panel.h"

#include "framework/ui/screen_registry.h"
#include "stage/core/stage.h"
#include "stage/screen/text.h"
#include "stage/system/preferences.h"

namespace Engine {

namespace {

constexpr const char* LastTab = "LastDebugTabIndex";

}  // namespace

REGISTER_SCREEN(DebugPanelView, DebugPanelController);

void DebugPanelController::OnViewLoaded() {
    View()->_buttonTemplate->GetObject().Hide();
    if (Data())
        for (const DebugScreenItem& page : Data()->_debugScreens) AddTab(page._screenName);
    Keep(View()->_closeButton->OnClick.Subscribe([this] { GetService<DebugPanelService>()->CloseDebugScreen(); }));
    for (std::size_t i = 0; i < View()->_screenContainer->ChildCount(); ++i) View()->_screenContainer->Child(i)->Hide();
    const int last = stage::Get<stage::Preferences>().GetInt(LastTab, -1);
    // The saved index may come from a longer list of pages, or be -1 if nothing was saved. Then
    // all pages stay hidden until a tab is pressed.
    if (last >= 0 && last < std::ssize(_buttons)) OnItemSelected(last);
}

void DebugPanelController::AddTab(const std::string& name) {
    const int index = static_cast<int>(_buttons.size());
    stage::Object& copy = View()->_buttonTemplate->GetObject().Clone(View()->_container.Get());
    copy.SetName(name);
    copy.Show();
    copy.FindInChildren<stage::Text>()->SetText(name);
    _buttons.emplace_back(copy.Find<stage::Button>());
    ShowTab(index, false);
    Keep(_buttons.back()->OnClick.Subscribe([this, index] { OnItemSelected(index); }));
}

void DebugPanelController::ShowTab(int index, bool isSelected) {
    stage::Button& button = *_buttons[index];
    button.SetInteractable(!isSelected);
    button.GetObject().FindInChildren<stage::Text>()->SetColor(
        isSelected ? View()->_selectedTextColor : View()->_normalTextColor);
}

void DebugPanelController::OnItemSelected(int index) {
    stage::Object& pages = *View()->_screenContainer;
    for (int i = 0; i < static_cast<int>(pages.ChildCount()); ++i) pages.Child(i)->SetActive(i == index);
    // Reset the old tab before marking the new one: if both are the same, it must end up as
    // selected.
    if (_prevSelectedItemIdx >= 0) ShowTab(_prevSelectedItemIdx, false);
    ShowTab(index, true);
    _prevSelectedItemIdx = index;
    stage::Get<stage::Preferences>().SetInt(LastTab, index);
}

}  // namespace Engine
