#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "framework/ui/layout/picture_frame.h"
#include "game/catalogue/room.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/screen/image.h"

namespace Engine {

namespace {

std::shared_ptr<const RoomData> CurrentRoom(const std::shared_ptr<RoomFeature>& feature) {
    return feature ? feature->Data() : nullptr;
}

// At once when it has been seen elsewhere.
void ShowSoon(const stage::Ref<stage::Image>& image, const std::string& name) {
    const auto show = [image](std::shared_ptr<const stage::Sprite> picture) {
        if (!image || !picture) return;
        image->SetSprite(std::move(picture));
        image->SetAlpha(1);
    };
    auto& assets = stage::Get<stage::Assets>();
    if (auto picture = assets.FindLoaded<stage::Sprite>(name)) show(std::move(picture));
    else assets.LoadLater<stage::Sprite>(name, show);
}

}  // namespace

// The ball who runs the room.
class RoomHost final : public BaseEngineBehaviour {
public:
    void OnEnable() override {
        const auto room = CurrentRoom(GetFeature<RoomFeature>());
        if (room && room->LobbyRoomIdConfig && !room->LobbyRoomIdConfig->Host.empty())
            ShowSoon(Find<stage::Image>(), room->LobbyRoomIdConfig->Host);
    }
    STAGE_DESCRIBE(RoomHost, (BaseEngineBehaviour))
};

// The painted scenery behind a room: that of the continent it lies on. Covers the screen, whatever its shape.
class RoomScenery final : public BaseEngineBehaviour {
public:
    void OnEnable() override {
        Cover();
        const auto room = CurrentRoom(GetFeature<RoomFeature>());
        const auto index =
            static_cast<std::size_t>(room && room->GcContinentRoom ? room->GcContinentRoom->ContinentId - 1 : 0);
        if (index < _continents.size()) ShowSoon(_picture, "continents/" + _continents[index]);
    }
    void OnRectResized() override { Cover(); }

private:
    void Cover() {
        if (_picture) _picture->GetRect()->SetSize(CoveringSize(Painted, GetRect()->Size()));
    }

    static constexpr stage::Vector2 Painted{2276, 1024};

    // By the continent's number. Not by their paths, or all of them would be read ahead with the room.
    std::vector<std::string> _continents;
    stage::Ref<stage::Image> _picture;

    STAGE_DESCRIBE(RoomScenery, (BaseEngineBehaviour), _continents, _picture)
};

}  // namespace Engine

namespace stage {
STAGE_REGISTER(Engine::RoomHost);
STAGE_REGISTER(Engine::RoomScenery);
}  // namespace stage
