// Measures a frame with thousands of objects, the copying of a screen, and an event with ten handlers.

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/motion/animator.h"
#include "stage/motion/tween.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/screen/image.h"

static std::size_t allocations = 0;

// Don't inline the operators new and delete: the compiler would complain that malloc and delete don't match.
[[gnu::noinline]] void* operator new(std::size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

using namespace stage;

class Wanderer : public Component {
public:
    void OnUpdate() override { GetRect()->SetAnchoredPosition({static_cast<float>(++_steps % 100), 0}); }

private:
    int _steps = 0;
};

std::shared_ptr<const AnimatorController> Swinging() {
    auto clip = std::make_shared<AnimationClip>();
    FromJsonText(R"({ "Loop": true, "Tracks": [
        { "Property": "position", "Keys": [[0, [0, 0]], [1, [50, 0], "InOutSine"], [2, [0, 0], "InOutSine"]] },
        { "Property": "rotation", "Keys": [[0, 0], [1, 20, "OutBack"], [2, 0]] },
        { "Property": "scale", "Keys": [[0, [1, 1]], [1, [1.1, 1.1]], [2, [1, 1]]] },
        { "Property": "color", "Keys": [[0, "#FFFFFF"], [2, "#FFFF00"]] }
    ] })",
        *clip);
    auto controller = std::make_shared<AnimatorController>();
    controller->Layers = {{{{"Swing", clip}}}};
    return controller;
}

// Creates panels with ten pictures each, as on real screens.
std::vector<Object*> Populate(std::size_t count, Object* parent = nullptr) {
    std::vector<Object*> objects;
    while (objects.size() < count) {
        Object* const panel = objects.size() % 10 == 0 ? parent : objects[objects.size() / 10 * 10];
        objects.push_back(&Object::Create("object", panel));
        objects.back()->Add<Image>();
    }
    return objects;
}

// Must take less than 2 ms with 5,000 objects, 1,000 components with updates, 500 tweens and 100 animators.
void Frame(benchmark::State& state) {
    Stage stage{{.drivenClocks = true}};
    const auto objects = Populate(5000);
    const auto controller = Swinging();
    for (std::size_t i = 0; i < 1000; ++i) objects[i * 5 + 1]->Add<Wanderer>();
    for (std::size_t i = 0; i < 500; ++i) {
        Object& object = *objects[i * 10 + 2];
        const Tween tween = i % 2 == 0 ? Tween::Scale(object, 2, 1) : Tween::MoveAnchoredY(object, 50, 1);
        tween.SetEase(Ease::InOutSine).SetLoops(Tween::Endless, LoopType::Yoyo);
    }
    for (std::size_t i = 0; i < 100; ++i) objects[i * 50 + 3]->Add<Animator>().SetController(controller);
    Loop& loop = Get<Loop>();
    loop.Step();
    // Read every position, as drawing does. Without that, moving the objects would seem to cost nothing.
    const auto look = [&] {
        float sum = 0;
        for (const Object* object : objects)
            sum += object->GetTransform().Position().x + object->GetTransform().Position().y;
        return sum;
    };
    const float before = look();
    for (auto _ : state) {
        loop.Step();
        benchmark::DoNotOptimize(look());
    }
    if (look() == before) state.SkipWithError("nothing moved");
}
BENCHMARK(Frame)->Unit(benchmark::kMicrosecond);

// Must take less than 1 ms for a screen of 300 objects.
void Clone(benchmark::State& state) {
    Stage stage{{.drivenClocks = true}};
    Object& screen = Object::Create("screen");
    Populate(299, &screen);
    for (auto _ : state) {
        Object& copy = screen.Clone();
        state.PauseTiming();
        copy.Destroy();
        Get<Loop>().Step();
        state.ResumeTiming();
    }
}
BENCHMARK(Clone)->Unit(benchmark::kMicrosecond);

// Must take less than 1 µs for ten handlers, without allocating memory.
void Raise(benchmark::State& state) {
    Event<int> event;
    Subscriptions subscriptions;
    int sum = 0;
    for (int i = 0; i < 10; ++i) subscriptions += event.Subscribe([&sum](int value) { sum += value; });
    const std::size_t before = allocations;
    for (auto _ : state) event.Raise(1);
    state.counters["allocations"] = static_cast<double>(allocations - before);
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(Raise)->Unit(benchmark::kNanosecond);

}  // namespace
