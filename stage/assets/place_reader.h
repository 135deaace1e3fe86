// How templates say where an object stands.
#pragma once

#include "stage/scene/transform.h"

namespace stage {

// "stretch", or any of: anchor, pivot, size, width, height, position, margin, rotation, scale. What is not said stays.
void ReadRect(const Json& json, RectTransform& rect, ReadContext& context);

// Position, rotation or scale of a plain transform. False for any other key.
bool ReadPlace(const std::string& key, const Json& json, Transform& transform, ReadContext& context);

}  // namespace stage
