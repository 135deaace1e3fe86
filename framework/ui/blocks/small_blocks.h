// The smallest blocks: each does one thing when an event calls it, and most hand their result on.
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
    BOOST_DESCRIBE_CLASS(SetterAnimatorBool, (BaseEngineBehaviour), (SetTrue, SetFalse), (), (_animator))
};

// Above its siblings.
class SetterChildIndexOnTop final : public BaseEngineBehaviour {
public:
    void SetOnTop() {
        if (_target) _target->GetObject().SetAsLastSibling();
    }

private:
    stage::Ref<stage::Transform> _target;
    BOOST_DESCRIBE_CLASS(SetterChildIndexOnTop, (BaseEngineBehaviour), (SetOnTop), (), (_target))
};

class SetterParent final : public BaseEngineBehaviour {
public:
    void AddChild(const stage::Ref<stage::RectTransform>& child);

private:
    stage::Ref<stage::RectTransform> _container;
    bool _worldPositionStays = false;
    // The child keeps no size of its own: it fills the container as far as its anchors reach.
    bool _centerChild = false;
    BOOST_DESCRIBE_CLASS(SetterParent, (BaseEngineBehaviour), (AddChild), (),
                         (_container, _worldPositionStays, _centerChild))
};

class GetterRectTransform final : public BaseEngineBehaviour {
public:
    void GetRectTransform() { _events.OnGet.Raise(_target); }

private:
    struct InternalEvents {
        stage::WiredEvent<stage::Ref<stage::RectTransform>> OnGet;
        BOOST_DESCRIBE_CLASS(InternalEvents, (), (OnGet), (), ())
    };
    stage::Ref<stage::RectTransform> _target;
    InternalEvents _events;
    BOOST_DESCRIBE_CLASS(GetterRectTransform, (BaseEngineBehaviour), (GetRectTransform), (), (_target, _events))
};

// At least so much.
class MathMaxLong final : public BaseEngineBehaviour {
public:
    void SetMax(std::int64_t value) { OnSetValue.Raise(std::max(value, _max)); }

private:
    std::int64_t _max = 0;
    stage::WiredEvent<std::int64_t> OnSetValue;
    BOOST_DESCRIBE_CLASS(MathMaxLong, (BaseEngineBehaviour), (SetMax), (), (_max, OnSetValue))
};

// At most so much.
class MathMinLong final : public BaseEngineBehaviour {
public:
    void SetMin(std::int64_t value) { OnSetValue.Raise(std::min(value, _min)); }

private:
    std::int64_t _min = 0;
    stage::WiredEvent<std::int64_t> OnSetValue;
    BOOST_DESCRIBE_CLASS(MathMinLong, (BaseEngineBehaviour), (SetMin), (), (_min, OnSetValue))
};

// 25 of 100 is 0.25. Of nothing it is nothing.
class MathPercentsToRatio final : public BaseEngineBehaviour {
public:
    void SetValue(std::int64_t value) {
        OnSetValue.Raise(_max == 0 ? 0 : static_cast<float>(value) / static_cast<float>(_max));
    }

private:
    std::int64_t _max = 100;
    stage::WiredEvent<float> OnSetValue;
    BOOST_DESCRIBE_CLASS(MathPercentsToRatio, (BaseEngineBehaviour), (SetValue), (), (_max, OnSetValue))
};

// Both ends included.
class MathRandomLong final : public BaseEngineBehaviour {
public:
    void Generate();

private:
    std::int64_t _min = 0;
    std::int64_t _max = 0;
    stage::WiredEvent<std::int64_t> OnSetValue;
    BOOST_DESCRIBE_CLASS(MathRandomLong, (BaseEngineBehaviour), (Generate), (), (_min, _max, OnSetValue))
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
    BOOST_DESCRIBE_CLASS(DestroyerSceneObject, (BaseEngineBehaviour),
                         ((void(const stage::Ref<stage::Object>&))DestroyObject,
                          (void(const stage::Ref<stage::RectTransform>&))DestroyObject, DestroyThis),
                         (), ())
};

// How a value is written, as a file that many blocks share.
class StringFormatterBase : public stage::Asset {
public:
    virtual std::string Format(const std::string& value) const = 0;
    BOOST_DESCRIBE_CLASS(StringFormatterBase, (stage::Asset), (), (), ())
};

//     { "class": "StringFormatterSimple", "_postfix": " coins" }
class StringFormatterSimple final : public StringFormatterBase {
public:
    std::string Format(const std::string& value) const override { return _prefix + value + _postfix; }

private:
    std::string _prefix;
    std::string _postfix;
    BOOST_DESCRIBE_CLASS(StringFormatterSimple, (StringFormatterBase), (), (), (_prefix, _postfix))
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
    BOOST_DESCRIBE_CLASS(FormatterString, (BaseEngineBehaviour),
                         ((void(const std::string&))Format, (void(float))Format, (void(std::int32_t))Format,
                          (void(std::int64_t))Format),
                         (), (_formatter, OnFormatted))
};

}  // namespace Foundation
