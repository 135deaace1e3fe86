#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "framework/ui/controller_factory.h"
#include "game/cars/car_avatar.h"
#include "game/catalogue/car.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "stage/core/clock.h"
#include "stage/core/log.h"
#include "stage/screen/canvas.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// Opens the garage. Returns the longest that a player may have to wait for it, in milliseconds: 1/60 of a second for
// each frame, plus the time that the game needs to compute the frame.
double OpenGarage(Game& game) {
    const auto begin = std::chrono::steady_clock::now();
    const double shown = stage::Get<stage::Clock>().RealTime();
    game.Press("MyCar");
    while (!game.Shows("MyCarsTab")) Watch(1.0 / 60);
    const std::chrono::duration<double> spent = std::chrono::steady_clock::now() - begin;
    return (spent.count() + stage::Get<stage::Clock>().RealTime() - shown) * 1000;
}

// The garage must open within 400 ms. No frame may take more than 50 ms while it opens, or more than 16 ms while 50
// decorated cars move across the screen.
void FiftyCars(benchmark::State& state) {
    constexpr int Cars = 50;
    stage::SetConsoleLog(false);
    Game game(WithPictures, "assets", practice::Options{.seed = 1, .level = 12});
    game.EnterLobby(2);
    stage::Get<stage::Surface>().Resize(2400, 1080);
    Watch(2);

    double waited = 0, opening = 0, moving = 0;
    for (auto _ : state) {
        waited = std::max(waited, OpenGarage(game));
        opening = std::max(opening, Watch(2));
        game.Press("Close");
        Watch(1);

        stage::Object& sheet = stage::Object::Create("Sheet");
        sheet.Add<stage::Canvas>().SetSortingOrder(500);
        sheet.Add<stage::CanvasScaler>();
        stage::Object& list = stage::Object::Create("List", &sheet);
        const auto& content = Game::GetFeature<GameContentFeature>()->GetGameContentModel();
        std::vector<std::shared_ptr<CarAvatarController>> cars;
        for (int i = 0; i < Cars; ++i) {
            CarAvatarCosmetics car =
                (*std::next(content.CarAvatars.begin(), i % 5)).second->GenerateCarAvatarCosmetics();
            car.SetAddon("flag", content.CarAddons.Find("flag_winner"));
            car.SetAddon("particles", content.CarAddons.Find("confetti_trail"));
            stage::RectTransform& place = *stage::Object::Create("Place", &list).GetRect();
            place.SetSize({180, 135});
            place.SetAnchoredPosition({static_cast<float>(i % 10) * 200 - 900, static_cast<float>(i / 10) * 180 - 360});
            cars.push_back(Game::GetService<IControllerFactory>()->Create<CarAvatarController>());
            cars.back()->Init(car, &place, {.Animation = CarAvatarAnimation::street});
        }
        Watch(1);
        for (int step = 0; step < 60; ++step) {
            list.GetRect()->SetAnchoredPosition({0, static_cast<float>(step) * 4});
            moving = std::max(moving, Watch(0.03));
        }
        for (const auto& car : cars) car->Dispose();
        sheet.Destroy();
        Watch(0.2);
    }
    state.counters["until it opens, ms"] = waited;
    state.counters["worst frame opening, ms"] = opening;
    state.counters["worst frame moving, ms"] = moving;
}
BENCHMARK(FiftyCars)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
