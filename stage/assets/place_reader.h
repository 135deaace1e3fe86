// Reads the position, size, rotation and scale of an object from a template.
#pragma once

#include "stage/scene/transform.h"

namespace stage {

// Sets the position and size of a rectangle. `json` is the name of an anchor such as "stretch", or an object with any
// of the keys anchor, pivot, size, width, height, position, margin, rotation and scale. What it doesn't mention stays
// the same, but a new anchor or margin may also move or resize the rectangle.
void ReadRect(const Json& json, RectTransform& rect, ReadContext& context);

// Reads the position, rotation or scale of a transform. Returns false for any other key.
bool ReadPlace(const std::string& key, const Json& json, Transform& transform, ReadContext& context);

}  // namespace stage
