/*
 * Changes a child's parent, draws random whole numbers and turns values into text. The numbers and
 * texts go out through events instead of being returned.
 */
#include "framework/ui/blocks/small_blocks.h"

#include "stage/core/stage.h"
#include "stage/system/format.h"
#include "stage/system/numbers.h"
#include "stage/system/random.h"

namespace Foundation {

STAGE_REGISTER(SetterAnimatorBool);
STAGE_REGISTER(SetterChildIndexOnTop);
STAGE_REGISTER(SetterParent);
STAGE_REGISTER(GetterRectTransform);
STAGE_REGISTER(MathMaxLong);
STAGE_REGISTER(MathMinLong);
STAGE_REGISTER(MathPercentsToRatio);
STAGE_REGISTER(MathRandomLong);
STAGE_REGISTER(DestroyerSceneObject);
STAGE_REGISTER(StringFormatterSimple);
STAGE_REGISTER(FormatterString);

void SetterParent::AddChild(const stage::Ref<stage::RectTransform>& child) {
    child->GetObject().SetParent(
        &_container->GetObject(), _worldPositionStays ? stage::Reparent::KeepWorld : stage::Reparent::KeepLocal);
    if (!_centerChild) return;
    // These come after the reparenting, because they are relative to the parent.
    child->SetOffsetMax({});
    child->SetOffsetMin({});
    child->SetLocalPosition({});
}

void MathRandomLong::Generate() {
    // The two limits may be set in either order.
    const auto [low, high] = std::minmax(_min, _max);
    // Uses double because the size of a full 64-bit range would overflow an int64. For 1 to 6 the
    // count is 6, and a draw of 0.5 gives 1 + 3 = 4.
    const double count = static_cast<double>(high) - static_cast<double>(low) + 1;
    const double way = std::floor(stage::Get<stage::Random>().Value() * count);
    // The cap keeps a draw of 1, or rounding in a large range, from passing the upper limit.
    OnSetValue.Raise(std::min(stage::ToInteger<std::int64_t>(static_cast<double>(low) + way), high));
}

void FormatterString::Format(const std::string& value) {
    OnFormatted.Raise(_formatter ? _formatter->Format(value) : value);
}
void FormatterString::Format(float value) { Format(stage::Format("{0}", value)); }
void FormatterString::Format(std::int32_t value) { Format(std::to_string(value)); }
void FormatterString::Format(std::int64_t value) { Format(std::to_string(value)); }

}  // namespace Foundation
