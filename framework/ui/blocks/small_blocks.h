// Small blocks. Each does one thing when an event calls it, and most of them pass on the result with another event.
// docs/templates.md explains how templates use blocks.
#pragma once

#include <cstdint>
#include <string>

#include "framework/core/base_engine_behaviour.h"
#include "stage/assets/asset.h"
#include "stage/assets/wired_event.h"
#include "stage/motion/animator.h"
#include "stage/scene/transform.h"

namespace Foundation {

class SetterAnimatorBool final : public BaseEngineBehaviour {
public:
    void SetTrue(const std::string& boolName) { _animator->SetBool(boolName, true); }
    void SetFalse(const std::string& boolName) { _animator->SetBool(boolName, false); }

private:
    stage::Ref<stage::Animator> _animator;
    STAGE_DESCRIBE(SetterAnimatorBool, (BaseEngineBehaviour), SetTrue, SetFalse, _animator)
};

// Moves an object in front of its siblings.
class SetterChildIndexOnTop final : public BaseEngineBehaviour {
public:
    void SetOnTop() {
        if (_target) _target->GetObject().SetAsLastSibling();
    }

private:
    stage::Ref<stage::Transform> _target;
    STAGE_DESCRIBE(SetterChildIndexOnTop, (BaseEngineBehaviour), SetOnTop, _target)
};

class SetterParent final : public BaseEngineBehaviour {
public:
    void AddChild(const stage::Ref<stage::RectTransform>& child);

private:
    stage::Ref<stage::RectTransform> _container;
    bool _worldPositionStays = false;
    // Removes the child's margins, so that it fills the area between its anchors, and then moves its pivot to the
    // container's pivot.
    bool _centerChild = false;
    STAGE_DESCRIBE(SetterParent, (BaseEngineBehaviour), AddChild, _container, _worldPositionStays, _centerChild)
};

class GetterRectTransform final : public BaseEngineBehaviour {
public:
    void GetRectTransform() { _events.OnGet.Raise(_target); }

private:
    struct InternalEvents {
        stage::WiredEvent<stage::Ref<stage::RectTransform>> OnGet;
        STAGE_DESCRIBE(InternalEvents, (), OnGet)
    };
    stage::Ref<stage::RectTransform> _target;
    InternalEvents _events;
    STAGE_DESCRIBE(GetterRectTransform, (BaseEngineBehaviour), GetRectTransform, _target, _events)
};

// Passes on a number, or `_max` if that is larger.
class MathMaxLong final : public BaseEngineBehaviour {
public:
    void SetMax(std::int64_t value) { OnSetValue.Raise(std::max(value, _max)); }

private:
    std::int64_t _max = 0;
    stage::WiredEvent<std::int64_t> OnSetValue;
    STAGE_DESCRIBE(MathMaxLong, (BaseEngineBehaviour), SetMax, _max, OnSetValue)
};

// Passes on a number, or `_min` if that is smaller.
class MathMinLong final : public BaseEngineBehaviour {
public:
    void SetMin(std::int64_t value) { OnSetValue.Raise(std::min(value, _min)); }

private:
    std::int64_t _min = 0;
    stage::WiredEvent<std::int64_t> OnSetValue;
    STAGE_DESCRIBE(MathMinLong, (BaseEngineBehaviour), SetMin, _min, OnSetValue)
};

// Passes on `value` / `_max`: 0.25 for 25 of 100. If `_max` is 0, passes on 0.
class MathPercentsToRatio final : public BaseEngineBehaviour {
public:
    void SetValue(std::int64_t value) {
        OnSetValue.Raise(_max == 0 ? 0 : static_cast<float>(value) / static_cast<float>(_max));
    }

private:
    std::int64_t _max = 100;
    stage::WiredEvent<float> OnSetValue;
    STAGE_DESCRIBE(MathPercentsToRatio, (BaseEngineBehaviour), SetValue, _max, OnSetValue)
};

// Passes on a random number from `_min` to `_max`, both included.
class MathRandomLong final : public BaseEngineBehaviour {
public:
    void Generate();

private:
    std::int64_t _min = 0;
    std::int64_t _max = 0;
    stage::WiredEvent<std::int64_t> OnSetValue;
    STAGE_DESCRIBE(MathRandomLong, (BaseEngineBehaviour), Generate, _min, _max, OnSetValue)
};

class DestroyerSceneObject final : public BaseEngineBehaviour {
public:
    void DestroyObject(const stage::Ref<stage::Object>& object) {
        if (object) object->Destroy();
    }
    void DestroyObject(const stage::Ref<stage::RectTransform>& transform) {
        if (transform) transform->GetObject().Destroy();
    }
    void DestroyThis() { GetObject().Destroy(); }
    STAGE_DESCRIBE(DestroyerSceneObject, (BaseEngineBehaviour), (void(const stage::Ref<stage::Object>&))DestroyObject,
        (void(const stage::Ref<stage::RectTransform>&))DestroyObject, DestroyThis)
};

// A format for values, in a file that several blocks can share.
class StringFormatterBase : public stage::Asset {
public:
    virtual std::string Format(const std::string& value) const = 0;
    STAGE_DESCRIBE(StringFormatterBase, (stage::Asset))
};

//     { "class": "StringFormatterSimple", "_postfix": " coins" }
class StringFormatterSimple final : public StringFormatterBase {
public:
    std::string Format(const std::string& value) const override { return _prefix + value + _postfix; }

private:
    std::string _prefix;
    std::string _postfix;
    STAGE_DESCRIBE(StringFormatterSimple, (StringFormatterBase), _prefix, _postfix)
};

class FormatterString final : public BaseEngineBehaviour {
public:
    void Format(const std::string& value);
    void Format(float value);
    void Format(std::int32_t value);
    void Format(std::int64_t value);

private:
    std::shared_ptr<const StringFormatterBase> _formatter;
    stage::WiredEvent<std::string> OnFormatted;
    STAGE_DESCRIBE(FormatterString, (BaseEngineBehaviour), (void(const std::string&))Format, (void(float))Format,
        (void(std::int32_t))Format, (void(std::int64_t))Format, _formatter, OnFormatted)
};

}  // namespace Foundation
