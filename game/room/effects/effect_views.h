// Short effects on the board. Each effect is a template with one of these views, and with images, motion and sound of
// its own. The effect is done after the duration that its view reports.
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
    // Despite its name, a `speed` of 2 makes the effect take twice as long.
    virtual void Animate(const stage::RectTransform& target, stage::Vector3 source, float speed);

    // Seconds until the effect has arrived, and until nothing of it is visible any more.
    float Duration(float speed) const { return _duration * speed; }
    float ParticleDuration(float speed) const { return std::max(_particleDuration, _duration) * speed; }
    bool ShakesCard() const { return _shakeCard; }
    float SoundDelay() const { return _soundDelay; }
    const std::shared_ptr<const stage::AudioClip>& AudioClip() const { return _audioClip; }

    // Sets the text of effects that show an amount. Other effects ignore it.
    void SetAmount(const std::string& amount);
    // Replaces the template's image, unless `picture` is null.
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

// How a free daub moves to its square. The caller of Animate chooses the place where it starts.
enum class FreeDaubFrom { PowerUpsView, CardCenter, OtherSquare, CurrentSquare };
BOOST_DESCRIBE_ENUM(FreeDaubFrom, PowerUpsView, CardCenter, OtherSquare, CurrentSquare)

// A free daub that jumps to its square.
class DaubBonusAppearView final : public RoomEffectView {
public:
    void Animate(const stage::RectTransform& target, stage::Vector3 source, float speed) override;
    // The ball of a lucky number. Null for other daubs.
    const stage::Ref<BallView>& Ball() const { return _ballView; }

private:
    FreeDaubFrom _freeDaubFrom = FreeDaubFrom::CardCenter;
    stage::Ref<BallView> _ballView;
    STAGE_DESCRIBE(DaubBonusAppearView, (RoomEffectView), _freeDaubFrom, _ballView)
};

// A number that rises from where it was won: "+2", "+50".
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

// A minigame token that jumps off its square and flies in an arc to the medal of its minigame, which counts it.
class TokenFlightView final : public RoomEffectView {
public:
    void Animate(const stage::RectTransform& target, stage::Vector3 source, float speed) override;

private:
    // The token's size when it arrives, compared with its full size, and the seconds before it flies off.
    float _endScale = 1, _leapTime = 0.2f;
    STAGE_DESCRIBE(TokenFlightView, (RoomEffectView), _endScale, _leapTime)
};

// A collectible that appears in the middle of the board, then flies to its card.
class CollectiblesAnimationView final : public RoomEffectView {
public:
    void Animate(const stage::RectTransform& target, stage::Vector3 source, float speed) override;
    // Shows the collectible's place in its set. 0 hides the number.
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
