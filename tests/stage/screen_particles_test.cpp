/*
 * Runs particle systems built from JSON settings on a clock that only the tests advance. One test
 * follows a system from its delay to the end of its last particle, the other checks movement, size
 * and positions set by code.
 */
#include "stage/screen/particles.h"

#include <gtest/gtest.h>

#include "stage/assets/template.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

using namespace stage;

namespace {

struct Particles : testing::Test {
    Stage stage{{.drivenClocks = true}};

    static ParticleSystem& Make(const char* settings) {
        const auto made = ParseTemplate(std::string(R"({ "ParticleSystem": )") + settings + " }", "effect");
        return *made->Instantiate().Find<ParticleSystem>();
    }
    static void Run(double seconds) {
        // Steps by hundredths of a second; adding 0.5 rounds, so that an inexact product doesn't
        // lose a step.
        for (int i = 0; i < static_cast<int>(seconds * 100 + 0.5); ++i) Get<Loop>().Step(0.01);
    }
};

}  // namespace

TEST_F(Particles, LiveUntilTheLastOneExpires) {
    ParticleSystem& coins =
        Make(R"({ "_rate": 20, "_duration": 0.5, "_startLifetime": { "Min": 2, "Max": 2 }, "_startDelay": 1 })");
    Run(0.9);
    EXPECT_TRUE(coins.Particles().empty());
    EXPECT_TRUE(coins.IsAlive()) << "the particles have not appeared yet";
    Run(0.7);
    // 20 per second for 0.5 seconds, all emitted between 1 and 1.5. Living for 2 seconds, the last
    // is gone by 3.5.
    EXPECT_EQ(coins.Particles().size(), 10u);
    Run(1.8);
    EXPECT_TRUE(coins.IsAlive());
    Run(0.3);
    EXPECT_FALSE(coins.IsAlive());

    coins.SetStartDelay(0);
    coins.Restart();
    Run(0.3);
    coins.SetEmitting(false);
    const std::size_t count = coins.Particles().size();
    Run(0.5);
    EXPECT_EQ(coins.Particles().size(), count);
}

TEST_F(Particles, MoveByTheirSettingsOrByCode) {
    ParticleSystem& sparks = Make(R"({ "_rate": 0, "_burst": 3, "_startSpeed": { "Min": 100, "Max": 100 },
        "_direction": { "Min": 90, "Max": 90 }, "_gravity": [0, -200], "_sizeOverLife": [[0, 0], [1, 2]] })");
    Run(0.51);
    ASSERT_EQ(sparks.Particles().size(), 3u);
    ParticleSystem::Particle& spark = sparks.Particles()[0];
    EXPECT_NEAR(spark.position.x, 0, 0.01f);
    // Speed and gravity after half a second: 50 - 25 = 25. The tolerance covers the coarse steps.
    EXPECT_NEAR(spark.position.y, 100 * 0.5f - 200 * 0.25f / 2, 1.5f);
    EXPECT_NEAR(sparks.SizeOf(spark), 40, 1) << "half-way through its life, a particle has its normal size";
    spark.position = {500, 0};
    Run(0.01);
    EXPECT_NEAR(sparks.Particles()[0].position.x, 500, 0.01f);
}
