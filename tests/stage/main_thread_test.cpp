#include "stage/core/main_thread.h"

#include <thread>

#include <gtest/gtest-spi.h>
#include <gtest/gtest.h>

#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"

namespace {

using namespace stage;

TEST(MainThread, UsingTheSceneOnAnotherThreadFailsATest) {
    Stage stage{{.drivenClocks = true}};
    EXPECT_NONFATAL_FAILURE(
        {
            std::thread([] {
                NameThread("artist");
                Stage::Current();
            }).join();
            DeliverThreadedLogs();
        },
        "Stage::Current was called on the thread 'artist', but only the main thread may use it");

    // With driven clocks, background work runs on the main thread, but must obey the same rules as on another thread.
    const Ref<Object> object = &Object::Create("lamp");
    EXPECT_NONFATAL_FAILURE(
        {
            stage.Get<Loop>().InBackground(InAnyCase([&] { static_cast<void>(object.Get()); }));
            stage.Get<Loop>().Step();
        },
        "Ref::Get was called");
}

}  // namespace
