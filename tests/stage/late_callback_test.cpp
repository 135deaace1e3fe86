/*
 * Checks which callbacks still run if their owner ends before the loop calls them. Those from
 * WhileAlive are dropped then, while those from InAnyCase run all the same.
 */
#include "stage/core/late_callback.h"

#include <gtest/gtest.h>

#include "stage/core/disposable.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"

namespace {

class Owner final : public stage::Disposable {
public:
    using Disposable::InAnyCase;
    using Disposable::WhileAlive;
};

class Lamp final : public stage::Component {
    STAGE_DESCRIBE(Lamp, (stage::Component))
};
STAGE_REGISTER(Lamp);

TEST(LateCallback, OwnerDecidesWhetherToCall) {
    stage::Stage stage{{.drivenClocks = true}};
    auto& loop = stage::Get<stage::Loop>();
    for (const bool endsBefore : {false, true}) {
        auto owner = std::make_shared<Owner>();
        Lamp& lamp = stage::Object::Create("lamp").Add<Lamp>();
        std::string calls;
        std::function<void()> callbacks[] = {
            owner->WhileAlive([&] { calls += "owner "; }),
            lamp.WhileAlive([&] { calls += "lamp "; }),
            owner->InAnyCase([&, self = owner.get()] { calls += self->IsDisposed() ? "disposed" : "alive"; }),
        };
        if (endsBefore) {
            owner->Dispose();
            lamp.GetObject().Destroy();
            loop.Step();
        }
        const std::weak_ptr<Owner> watch = owner;
        owner.reset();
        // The exchange leaves empty functions in the array. Copies left there would hold the
        // owner, and the weak pointer would not expire.
        for (auto& callback : callbacks) loop.Post(std::exchange(callback, {}));
        loop.Step();
        EXPECT_EQ(calls, endsBefore ? "disposed" : "owner lamp alive");
        EXPECT_TRUE(watch.expired()) << "the callbacks must release their owner";
    }
}

TEST(LateCallback, MissingCallbackStaysEmpty) {
    const std::function<void()> none;
    EXPECT_FALSE(stage::LateCallback<>(none).Take());
    EXPECT_FALSE(std::function<void()>(stage::LateCallback<>()));
}

}  // namespace
