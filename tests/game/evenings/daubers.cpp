// The player changes the dauber now and then. Game and server must agree about which daubers were bought, and which one
// is in use.
#include "content/gcMain.pb.h"
#include "game/daubers/dauber_feature.h"
#include "practice/catalogue.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

Amounts Here() {
    std::map<std::string, std::int64_t> daubers;
    for (const DauberModel& dauber : Game::GetFeature<DauberFeature>()->Daubers()) {
        daubers["owned " + std::to_string(dauber.Id)] = dauber.Owned;
        if (dauber.Selected) daubers["selected"] = dauber.Id;
    }
    // The daubers are loaded when the player first enters a room.
    if (daubers.empty()) return {};
    for (const DauberColorModel& color : Game::GetFeature<DauberFeature>()->Colors())
        if (color.Selected) daubers["color"] = color.Id;
    return daubers;
}

Amounts OnServer(practice::Player& player) {
    std::map<std::string, std::int64_t> daubers;
    for (const auto& dauber : practice::Catalogue().c_dauber())
        daubers["owned " + std::to_string(dauber.id())] = dauber.is_free();
    for (const auto& bought : player.Recall<pellavo::UserStateGetAfterResponse>().daubers())
        daubers["owned " + std::to_string(bought.dauber_id())] = 1;
    const auto chosen = player.Recall<pellavo::UserStateGetBeforeResponse>().base_info();
    daubers["selected"] = chosen.dauber_id();
    daubers["color"] = chosen.dauber_color_id();
    return daubers;
}

void PressOneOf(Evening& evening, const std::string& name) {
    std::vector<const stage::Object*> all;
    stage::Get<stage::Scene>().Root().ForEach([&](const stage::Object& object) {
        if (object.Name() == name && object.IsActiveInHierarchy() && evening.game.CanPress(object))
            all.push_back(&object);
    });
    if (all.empty()) return;
    evening.game.Press(*all[static_cast<std::size_t>(evening.Between(0, static_cast<int>(all.size()) - 1))]);
    evening.game.Pass(0.3);
}

// Changes the dauber, often several times in a row: the last choice must count, whichever arrives first.
void ChangeDauber(Evening& evening) {
    do {
        if (!evening.game.Shows("DauberButton") || !evening.Press("DauberButton")) return;
        evening.game.Pass(1);
        PressOneOf(evening, evening.Sometimes(0.2) ? "Buy" : "Use");
        PressOneOf(evening, "Color");
        evening.Press("Close");
    } while (evening.Sometimes(0.6));
}

const Activities activities{{"changes the dauber", 2, StateId::Room, ChangeDauber}};

const Comparisons comparisons{{"daubers", Here, OnServer, {"UserStateGetAfter", "PassportUpdateDaub"}}};

}  // namespace
}  // namespace Engine
