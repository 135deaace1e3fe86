// Measures how long the main thread needs for a frame of a busy screen, and how long SDL alone needs to draw the same
// triangles.
#include <SDL.h>
#include <benchmark/benchmark.h>

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/screen/painter.h"
#include "stage/screen/raster.h"
#include "stage/screen/surface.h"
#include "stage/widgets/layout.h"
#include "tests/stage/screen_crowd.h"

using namespace stage;

namespace {

struct Crowd {
    // The stage must stay the first member: members are initialized in the order of their
    // declaration, and the screen is made on this stage.
    Stage stage{{.drivenClocks = true, .width = 1280, .height = 720}};
    Object& screen = MakeCrowdedScreen();

    Crowd() {
        // The tweens cover a million units in a duration of ten million, a tenth of a unit per
        // unit of time. They are thus still running in every measured frame, while the objects
        // hardly leave their places. The screen must have at least 50 children.
        for (std::size_t i = 0; i < 50; ++i) Tween::Move(screen.Child(i), {1e6f, 0}, 1e7f);
        // The first frames do work that later ones don't repeat, so they pass before anything is
        // measured.
        for (int i = 0; i < 3; ++i) Get<Loop>().Step();
    }
    // Dereferences the result without a check, so the screen must contain a text.
    Text& FirstLabel() const { return *screen.FindInChildren<Text>(); }
};

// Runs layouts, tweens and updates: everything but drawing.
void FrameWithoutDrawing(benchmark::State& state) {
    Crowd crowd;
    for (auto _ : state) Get<Loop>().Step();
}
BENCHMARK(FrameWithoutDrawing)->Unit(benchmark::kMicrosecond);

void FrameWithOneNewTextAndItsTriangles(benchmark::State& state) {
    Crowd crowd;
    int number = 0;
    for (auto _ : state) {
        // The number rises each round, so the text is never the same as before and can't be
        // skipped as unchanged.
        crowd.FirstLabel().SetText("No. " + std::to_string(++number));
        benchmark::DoNotOptimize(crowd.FirstLabel().PreferredWidth());
        Get<Loop>().Step();
        Get<Painter>().Paint();
    }
}
BENCHMARK(FrameWithOneNewTextAndItsTriangles)->Unit(benchmark::kMicrosecond);

// A list of 100 rows, each with a picture, two texts and a button.
void FrameWithOneNewTextInALongList(benchmark::State& state) {
    Stage stage{{.drivenClocks = true}};
    Object& list = Object::Create("List");
    list.Add<ColumnLayout>().SetControlsChildSize(true, true);
    // Each pass of the inner loop below overwrites this, so it ends as the "Score" of the last
    // row.
    Text* text = nullptr;
    for (int i = 0; i < 100; ++i) {
        Object& row = Object::Create("Row", &list);
        row.Add<RowLayout>().SetControlsChildSize(true, true);
        Object::Create("Picture", &row).Add<Image>();
        for (const char* name : {"Name", "Score"}) text = &Object::Create(name, &row).Add<Text>();
        Object& button = Object::Create("Button", &row);
        button.Add<Image>();
        Object::Create("Caption", &button).Add<Text>().SetText("Play");
    }
    // Lays out the whole list once, so that the rounds measure only the effect of one changed
    // text.
    Get<Loop>().Step();
    int number = 0;
    for (auto _ : state) {
        text->SetText("No. " + std::to_string(++number));
        Get<Loop>().Step();
    }
}
BENCHMARK(FrameWithOneNewTextInALongList)->Unit(benchmark::kMicrosecond);

void GatherTriangles(benchmark::State& state) {
    Crowd crowd;
    // The first painting may prepare things that later ones reuse, so it isn't measured.
    Get<Painter>().Paint();
    for (auto _ : state) {
        Get<Loop>().Step();
        // Holds the number of batches of the last round, not a sum.
        state.counters["draw calls"] = static_cast<double>(Get<Painter>().Paint().size());
    }
}
BENCHMARK(GatherTriangles)->Unit(benchmark::kMicrosecond);

void FindWhatIsUnderThePointer(benchmark::State& state) {
    Crowd crowd;
    // The point is the middle of the screen of 1280 × 720. No frame passes between the rounds, so
    // each searches the same scene.
    for (auto _ : state) benchmark::DoNotOptimize(GraphicsAt({640, 360}));
}
BENCHMARK(FindWhatIsUnderThePointer)->Unit(benchmark::kMicrosecond);

void DrawIntoMemory(benchmark::State& state) {
    Crowd crowd;
    Texture picture(1280, 720);
    // Painting happens in each round, so the time includes gathering the triangles as well as
    // filling them.
    for (auto _ : state) Rasterize(Get<Painter>().Paint(), picture);
}
BENCHMARK(DrawIntoMemory)->Unit(benchmark::kMicrosecond);

// Draws the triangles of the busy screen with SDL alone.
void SdlAlone(benchmark::State& state) {
    Crowd crowd;
    // The software renderer draws into this surface, so the surface has to outlive it. The cleanup
    // below therefore goes backwards: textures, renderer, surface.
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, 1280, 720, 32, SDL_PIXELFORMAT_RGBA32);
    SDL_Renderer* renderer = SDL_CreateSoftwareRenderer(surface);
    // Gathered once, outside the loop, so that only SDL's work is measured.
    const auto batches = Get<Painter>().Paint();
    std::vector<SDL_Texture*> textures;
    // Creates one texture per batch, even if batches share a picture, so that textures[i] belongs
    // to batches[i].
    for (const Painter::Batch& batch : batches) {
        const Texture& original = *batch.texture;
        SDL_Texture* texture = SDL_CreateTexture(
            renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, original.Width(), original.Height());
        SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
        // The last argument is the length of a row in bytes, with 4 bytes per pixel: 5120 for a
        // width of 1280.
        SDL_UpdateTexture(texture, nullptr, original.Pixels().data(), original.Width() * 4);
        textures.push_back(texture);
    }
    for (auto _ : state) {
        for (std::size_t i = 0; i < batches.size(); ++i) {
            const Vertex* first = batches[i].vertices.data();
            // Position, color and texture coordinates lie together in each Vertex, so all three
            // strides are sizeof(Vertex). The final 4 is the size of an index in bytes and must
            // match the type of the indices.
            SDL_RenderGeometryRaw(renderer, textures[i], &first->position.x, sizeof(Vertex),
                reinterpret_cast<const SDL_Color*>(&first->color), sizeof(Vertex), &first->texture.x, sizeof(Vertex),
                static_cast<int>(batches[i].vertices.size()), batches[i].indices.data(),
                static_cast<int>(batches[i].indices.size()), 4);
        }
        // SDL collects drawing commands and runs them later. Flushing makes it draw within the
        // round, so that the work is counted where it belongs.
        SDL_RenderFlush(renderer);
    }
    for (SDL_Texture* texture : textures) SDL_DestroyTexture(texture);
    SDL_DestroyRenderer(renderer);
    SDL_FreeSurface(surface);
}
BENCHMARK(SdlAlone)->Unit(benchmark::kMicrosecond);

}  // namespace
