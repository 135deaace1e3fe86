// Which daubers the player has bought, and which one he uses.
#include "content/gcMain.pb.h"
#include "game/daubers/dauber_feature.h"
#include "practice/catalogue.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

Amounts Here() {
    std::map<std::string, std::int64_t> daubers;
    for (const DauberModel& dauber : Game::GetFeature<DauberFeature>()->Daubers()) {
        daubers["owned " + std::to_string(dauber.Id)] = dauber.Owned;
        if (dauber.Selected) daubers["selected"] = dauber.Id;
    }
    // They are there as soon as he has been in a room.
    if (daubers.empty()) return {};
    return daubers;
}

Amounts OnServer(practice::Player& player) {
    std::map<std::string, std::int64_t> daubers;
    for (const auto& dauber : practice::Catalogue().c_dauber())
        daubers["owned " + std::to_string(dauber.id())] = dauber.is_free();
    for (const auto& bought : player.Recall<pellavo::UserStateGetAfterResponse>().daubers())
        daubers["owned " + std::to_string(bought.dauber_id())] = 1;
    daubers["selected"] = player.Recall<pellavo::UserStateGetBeforeResponse>().base_info().dauber_id();
    return daubers;
}

const Comparisons comparisons{{"daubers", Here, OnServer}};

}  // namespace
}  // namespace Engine
