// Measures a screen of 300 objects. It must be made from its JSON in under 10 ms, and copied in under 1 ms.
#include <benchmark/benchmark.h>

#include "stage/assets/template.h"
#include "stage/core/json.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"

namespace {

using namespace stage;

// Returns a template with ten rows of 29 cells, as in a shop or a list of friends.
std::string Screen() {
    Json rows = Json::array();
    for (int row = 0; row < 10; ++row) {
        Json cells = Json::array();
        for (int cell = 0; cell < 29; ++cell) {
            Json json = {
                {"name", "Cell" + std::to_string(cell)}, {"rect", {{"anchor", "top left"}, {"size", {120, 80}}}}};
            if (cell % 3 == 0) json["Image"] = {{"_color", "#FFCC00"}};
            else if (cell % 3 == 1) json["Text"] = {{"_text", "Free credits"}, {"_fontSize", 28}};
            else
                json["Button"] = {{"_targetGraphic", "Cell" + std::to_string(cell - 2)},
                    {"_onClick", {{{"target", "."}, {"call", "Hide"}}}}};
            cells.push_back(std::move(json));
        }
        rows.push_back({{"name", "Row" + std::to_string(row)}, {"rect", "stretch"}, {"children", std::move(cells)}});
    }
    return Json{{"children", std::move(rows)}}.dump(4);
}

void MakeTemplate(benchmark::State& state) {
    Stage stage{{.drivenClocks = true}};
    const std::string text = Screen();
    for (auto _ : state) benchmark::DoNotOptimize(ParseTemplate(text, "screen"));
}
BENCHMARK(MakeTemplate)->Unit(benchmark::kMillisecond);

void CloneTemplate(benchmark::State& state) {
    Stage stage{{.drivenClocks = true}};
    const auto screen = ParseTemplate(Screen(), "screen");
    for (auto _ : state) {
        Object& copy = screen->Instantiate();
        state.PauseTiming();
        copy.Destroy();
        Get<Loop>().Step();
        state.ResumeTiming();
    }
}
BENCHMARK(CloneTemplate)->Unit(benchmark::kMillisecond);

}  // namespace
