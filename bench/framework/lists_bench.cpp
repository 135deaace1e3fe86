// Measures lists of 10,000 rows without drawing them. Each row consists of seven objects.
#include <benchmark/benchmark.h>

#include "framework/ui/lists/pooled_list.h"
#include "stage/assets/template.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/canvas.h"
#include "stage/screen/text.h"

namespace Foundation {

// The template below binds `_name` to the child called "Name". The list hands a row its string,
// and OnDataInjected copies that into the text, so this is the work for each row that gets new
// data.
class BenchRow final : public BaseView<const std::string> {
    void OnDataInjected() override { _name->SetText(*Data()); }
    stage::Ref<stage::Text> _name;
    STAGE_DESCRIBE(BenchRow, (BaseView<const std::string>), _name)
};
using BenchRows = PooledLayoutController<const std::string, BenchRow>;
class BenchList final : public BenchRows {
    STAGE_DESCRIBE(BenchList, (BenchRows))
};
// The template refers to both classes by name, so they have to be registered before it is parsed.
STAGE_REGISTER(BenchRow);
STAGE_REGISTER(BenchList);

namespace {

// Holds an open list that has already been through one frame. The stage comes first among the
// members, because `loop` is taken from it and the constructor creates objects in it.
struct TenThousandRows {
    TenThousandRows() {
        stage::SetConsoleLog(false);
        for (int i = 0; i < 10'000; ++i)
            all.push_back(std::make_shared<const std::string>("Guest " + std::to_string(i)));
        stage::Object& canvas = stage::Object::Create("canvas");
        canvas.Add<stage::Canvas>();
        // "Row" and its six children make the seven objects of a row. A row of 96 and a gap of 12
        // take 108 units, so a view of 900 units shows about nine rows, while all 10,000 would be
        // over a million units high.
        list = stage::ParseTemplate(
            R"({ "rect": { "size": [600, 900] }, "ScrollView": { "_content": "Content" }, "BenchList": { "ScrollRect": ".", "Template": "Row" },
            "children": [{ "name": "Content", "rect": { "anchor": "top stretch", "pivot": [0.5, 1] }, "ColumnLayout": { "_spacing": 12 } },
              { "name": "Row", "rect": { "size": [600, 96] }, "Image": {}, "BenchRow": { "_name": "Name" }, "children": [{ "name": "Name", "Text": {} },
                { "Image": {} }, { "Image": {} }, { "Text": { "_text": "12" } }, { "Image": {} }, { "Text": { "_text": "Level 4" } }] }] })",
            "bench")
                   ->Instantiate(&canvas)
                   .Find<BenchList>();
        list->Initialize(all);
        loop.Step();
    }
    stage::Stage stage{{.drivenClocks = true}};
    stage::Loop& loop = stage::Get<stage::Loop>();
    BenchRows::List all;
    stage::Ref<BenchList> list;
};

// Must take at most 2 ms.
void ListOpens(benchmark::State& state) {
    TenThousandRows rows;
    for (auto _ : state) {
        // The list was already filled once by TenThousandRows, so this measures filling it again,
        // not the parsing of the template or the first opening.
        rows.list->Initialize(rows.all);
        rows.loop.Step();
    }
}
// Must take at most 0.1 ms per frame.
void ListIsFlicked(benchmark::State& state) {
    TenThousandRows rows;
    for (auto _ : state) {
        // Setting the speed anew in each pass keeps the list from slowing down. At 60 frames per
        // second, 9000 units per second are 150 units per frame, more than one row with its gap,
        // so new rows come into view all the time.
        rows.list->ScrollRect->SetVelocity({0, 9000});
        rows.loop.Step();
        // Goes back before the list reaches its end, where it would stop and the frames would
        // become cheaper.
        if (rows.list->GetScrollRectNormalizedPosition() > 0.99f) rows.list->ResetPosition();
    }
}
// Must take at most 0.5 ms.
void ListJumpsToItsEnd(benchmark::State& state) {
    TenThousandRows rows;
    float end = 0;
    for (auto _ : state) {
        rows.list->ScrollRect->SetVerticalPosition(end);
        rows.loop.Step();
        // `end` alternates between 0 and 1, so each pass after the first crosses the whole list
        // and no row in view can keep its data.
        end = 1 - end;
    }
}
BENCHMARK(ListOpens)->Unit(benchmark::kMicrosecond);
BENCHMARK(ListIsFlicked)->Unit(benchmark::kMicrosecond);
BENCHMARK(ListJumpsToItsEnd)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Foundation
