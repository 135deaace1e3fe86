// What plays on the board for a moment. Each effect's template is one of these with pictures, motion and sound of its
// own; the durations that it reports decide when the effect has done its work.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/round/card_data.h"
#include "stage/motion/animator.h"
#include "stage/motion/clip_player.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/sound/audio_clip.h"

namespace Engine {

class BallView;

class RoomEffectView : public BaseView<> {
public:
    // A speed of 2 takes twice as long.
    virtual void Animate(const stage::RectTransform& target, stage::Vector3 source, float speed);

    // Seconds until it has arrived, and until nothing of it is seen any more.
    float Duration(float speed) const { return _duration * speed; }
    float ParticleDuration(float speed) const { return std::max(_particleDuration, _duration) * speed; }
    bool ShakesCard() const { return _shakeCard; }
    float SoundDelay() const { return _soundDelay; }
    const std::shared_ptr<const stage::AudioClip>& AudioClip() const { return _audioClip; }

    // Kinds that tell how much.
    void SetAmount(const std::string& amount);
    // In place of the template's own. Nothing changes nothing.
    void SetPicture(const std::shared_ptr<const stage::Sprite>& picture);

protected:
    void Begin(stage::Vector3 place, float speed);

private:
    float _duration = 0, _particleDuration = 0, _soundDelay = 0;
    bool _shakeCard = false;
    std::vector<stage::Ref<stage::ClipPlayer>> _animations;
    std::shared_ptr<const stage::AudioClip> _audioClip;
    stage::Ref<stage::Text> _numberText;
    stage::Ref<stage::Image> _picture;

    STAGE_DESCRIBE(RoomEffectView, (BaseView<>), _duration, _particleDuration, _soundDelay, _shakeCard, _animations,
        _audioClip, _numberText, _picture)
};

// Where a free daub comes from.
enum class FreeDaubFrom { PowerUpsView, CardCenter, OtherSquare, CurrentSquare };
BOOST_DESCRIBE_ENUM(FreeDaubFrom, PowerUpsView, CardCenter, OtherSquare, CurrentSquare)

// Leaps to its square.
class DaubBonusAppearView final : public RoomEffectView {
public:
    void Animate(const stage::RectTransform& target, stage::Vector3 source, float speed) override;
    // Of lucky numbers: the ball that it is.
    const stage::Ref<BallView>& Ball() const { return _ballView; }

private:
    FreeDaubFrom _freeDaubFrom = FreeDaubFrom::CardCenter;
    stage::Ref<BallView> _ballView;
    STAGE_DESCRIBE(DaubBonusAppearView, (RoomEffectView), _freeDaubFrom, _ballView)
};

// Rises from where it was won: "+2", "+50".
class TextAnimationView final : public RoomEffectView {
public:
    void Animate(const stage::RectTransform& target, stage::Vector3 source, float speed) override;
    void ShowExp(int amount) { Show(amount, _xpClip); }
    void ShowBonus(int amount, BonusEffectType type);

private:
    void Show(int amount, const std::shared_ptr<const stage::AnimationClip>& clip);

    std::string _plus = "+";
    stage::Ref<stage::ClipPlayer> _animation;
    std::shared_ptr<const stage::AnimationClip> _xpClip, _coinClip, _creditClip;
    STAGE_DESCRIBE(TextAnimationView, (RoomEffectView), _plus, _animation, _xpClip, _coinClip, _creditClip)
};

// Leaps off its square and flies in an arc to the medal that counts it.
class TokenFlightView final : public RoomEffectView {
public:
    void Animate(const stage::RectTransform& target, stage::Vector3 source, float speed) override;

private:
    // Of its size when it arrives, and the seconds that it shows itself before it goes.
    float _endScale = 1, _leapTime = 0.2f;
    STAGE_DESCRIBE(TokenFlightView, (RoomEffectView), _endScale, _leapTime)
};

// Shows itself in the middle of the board, then flies to its card.
class CollectiblesAnimationView final : public RoomEffectView {
public:
    void Animate(const stage::RectTransform& target, stage::Vector3 source, float speed) override;
    // Its place in the collection. 0 when it has none.
    void DisplayOrdinalNumber(int ordinalNumber);

private:
    float _moveDelay = 0.85f, _moveToCardTime = 0.35f;
    stage::Ease _moveToCardEase = stage::Ease::InBack;
    stage::Ref<stage::Object> _number;
    stage::Ref<stage::Text> _ordinalText;
    STAGE_DESCRIBE(CollectiblesAnimationView, (RoomEffectView), _moveDelay, _moveToCardTime, _moveToCardEase, _number,
        _ordinalText)
};

}  // namespace Engine
