#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "game/catalogue/room.h"
#include "game/round/room_feature.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/screen/image.h"

namespace Engine {

// The painted scenery behind a room: that of the continent it lies on. Covers the screen, whatever its shape.
class RoomScenery final : public BaseEngineBehaviour {
public:
    void OnEnable() override {
        Cover();
        const auto room = GetFeature<RoomFeature>();
        const GameContentRoom* const place = room && room->Data() ? room->Data()->GcContinentRoom : nullptr;
        const auto index = static_cast<std::size_t>(place ? place->ContinentId - 1 : 0);
        if (index >= _continents.size()) return;
        stage::Get<stage::Assets>().LoadLater<stage::Sprite>(
            _continents[index], [picture = _picture](std::shared_ptr<const stage::Sprite> sprite) {
                if (picture && sprite) picture->SetSprite(std::move(sprite));
            });
    }
    void OnRectResized() override { Cover(); }

private:
    void Cover() {
        if (!_picture) return;
        const stage::Vector2 room = GetRect()->Size();
        const float scale = std::max(room.x / Painted.x, room.y / Painted.y);
        _picture->GetRect()->SetSize(Painted * scale);
    }

    static constexpr stage::Vector2 Painted{2276, 1024};

    // By the continent's number.
    std::vector<std::string> _continents;
    stage::Ref<stage::Image> _picture;

    BOOST_DESCRIBE_CLASS(RoomScenery, (BaseEngineBehaviour), (), (), (_continents, _picture))
};

}  // namespace Engine

namespace stage {
STAGE_REGISTER(Engine::RoomScenery);
}
