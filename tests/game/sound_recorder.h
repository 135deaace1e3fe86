// Records the sound effects of a game when they begin. Voices and music are left out.
//
//     SoundRecorder sounds(game);
//     game.Press("Claim");
//     EXPECT_TRUE(sounds.Heard("sfx_claimGoods"));
#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "stage/core/clock.h"
#include "stage/scene/scene.h"
#include "stage/sound/audio_source.h"
#include "tests/game/game.h"

namespace Engine {

class SoundRecorder {
public:
    struct Effect {
        std::string name;
        double time;
    };

    explicit SoundRecorder(Game& game) : _game(game) {
        game.afterFrame = [this] { Listen(); };
    }
    ~SoundRecorder() { _game.afterFrame = {}; }
    SoundRecorder(const SoundRecorder&) = delete;
    SoundRecorder& operator=(const SoundRecorder&) = delete;

    // Returns the effects since the last call, in order.
    std::vector<Effect> Take() { return std::exchange(_effects, {}); }
    // Whether this effect was played since the last call of Take or Heard.
    bool Heard(std::string_view name) {
        return std::ranges::any_of(Take(), [&](const Effect& effect) { return effect.name == name; });
    }
    // Returns those of these effects that weren't among them. Also forgets them all.
    std::vector<std::string> Missing(std::vector<std::string> names) {
        for (const Effect& effect : Take()) std::erase(names, effect.name);
        return names;
    }

private:
    void Listen() {
        std::map<const stage::AudioSource*, std::pair<std::string, float>> playing;
        const auto* const sounds = stage::Get<stage::Scene>().Find("SoundService");
        for (const auto* source : sounds ? sounds->FindAll<stage::AudioSource>() : std::vector<stage::AudioSource*>()) {
            if (!source->IsPlaying() || !source->Clip() || source->Loops()) continue;
            const auto now = playing.emplace(source, std::pair(source->Clip()->Name(), source->Position())).first;
            const auto before = _playing.find(source);
            const bool goesOn = before != _playing.end() && before->second.first == now->second.first &&
                                before->second.second <= now->second.second;
            if (!goesOn && now->second.first.find("_voice_") == std::string::npos)
                _effects.push_back({now->second.first, stage::Get<stage::Clock>().Time()});
        }
        _playing = std::move(playing);
    }

    Game& _game;
    std::map<const stage::AudioSource*, std::pair<std::string, float>> _playing;
    std::vector<Effect> _effects;
};

}  // namespace Engine
