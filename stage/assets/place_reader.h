// Reads the position, size, rotation and scale of an object from a template.
#pragma once

#include "stage/scene/transform.h"

namespace stage {

// Sets the position and size of a rectangle. `json` is the name of an anchor such as "stretch", or contains any of
// anchor, pivot, size, width, height, position, margin, rotation and scale. All other values stay as they are, but a
// new anchor or margin may also move or resize the rectangle.
void ReadRect(const Json& json, RectTransform& rect, ReadContext& context);

// Reads the position, rotation or scale of a transform. Returns false for any other key.
bool ReadPlace(const std::string& key, const Json& json, Transform& transform, ReadContext& context);

}  // namespace stage
