/*
 * Measures a popup from its creation to its first painted frame. FullView only declares fields,
 * REGISTER_SCREEN ties it to FullController, and the factory creates that controller anew in each
 * pass. The popup service then shows it, and the loop steps until its state is Shown. Counting the
 * objects and closing the popup happen while the timer is paused, so each pass starts without the
 * previous popup and pays only for opening.
 */
#include <benchmark/benchmark.h>

#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/image.h"
#include "stage/screen/painter.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"
#include "tests/framework/showroom.h"

namespace Showroom {
namespace {

// A popup with fifty objects. It has no template, so the framework creates a plain screen from these fields.
class FullView final : public Foundation::BasePopupView<> {
public:
    stage::Ref<stage::Text> _title, _sender, _message, _price, _left, _level, _hint, _bonus, _season;
    stage::Ref<stage::Button> _closeButton, _buyButton, _infoButton, _backButton;
    std::vector<stage::Ref<stage::Image>> _stars, _cards, _frames;
    std::vector<stage::Ref<stage::Text>> _names;
    std::vector<stage::Ref<stage::Button>> _choices;
    // The framework knows the fields only through this list, so a new field has to be added here
    // too.
    STAGE_DESCRIBE(FullView, (BasePopupView<>), _title, _sender, _message, _price, _left, _level, _hint, _bonus,
        _season, _closeButton, _buyButton, _infoButton, _backButton, _stars, _cards, _frames, _names, _choices)
};
// Does nothing when the view is loaded, so the figure contains only the framework's own work.
class FullController final : public Foundation::BasePopupController<FullView> {
    void OnViewLoaded() override {}
};
REGISTER_SCREEN(FullView, FullController);

// Measures all work from Show until the popup is visible, including the drawing. All frames together must take at most
// 3 ms.
void PopupOfFiftyObjects(benchmark::State& state) {
    stage::SetConsoleLog(false);
    stage::Stage stage({.drivenClocks = true});
    // This client already has its services, so the benchmark resolves them without injecting any.
    Client client;
    auto& loop = stage::Get<stage::Loop>();
    const auto& services = *client.GetServiceResolver();
    const auto popups = services.Resolve<Foundation::IPopupService>();
    const auto factory = services.Resolve<Foundation::IControllerFactory>();
    for (auto _ : state) {
        const auto popup = factory->Create<FullController>();
        popups->Show(popup);
        while (popup->State() != Foundation::PopupState::Shown) loop.Step();
        benchmark::DoNotOptimize(stage::Get<stage::Painter>().Paint());
        state.PauseTiming();
        // Reports how many objects the popup really has, because the time limit makes sense only
        // for about fifty.
        int objects = 0;
        popup->GetView()->GetObject().ForEach([&](stage::Object&) { ++objects; });
        state.counters["objects"] = objects;
        popups->Close(popup->Id());
        // Thirty frames let the popup finish closing, so that its remains do not slow down the
        // next pass.
        for (int i = 0; i < 30; ++i) loop.Step();
        state.ResumeTiming();
    }
}
BENCHMARK(PopupOfFiftyObjects)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Showroom
