// Reads from a template where an object is.
#pragma once

#include "stage/scene/transform.h"

namespace stage {

// Sets the place of a rectangle. `json` is the name of an anchor such as "stretch", or contains any of anchor, pivot,
// size, width, height, position, margin, rotation and scale. Everything that it doesn't mention stays as it is.
void ReadRect(const Json& json, RectTransform& rect, ReadContext& context);

// Reads the position, rotation or scale of a transform. Returns false for any other key.
bool ReadPlace(const std::string& key, const Json& json, Transform& transform, ReadContext& context);

}  // namespace stage
