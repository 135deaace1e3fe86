// Screens for classes that nobody has made a template for yet: readable, clickable, and complete enough for their code.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "stage/assets/template.h"

namespace stage {

// Gives a component on a plain screen its looks. `caption` is the name of the field that points at it, in words.
using PlainLook = std::function<void(Component& component, const std::string& caption)>;

// For this class and those derived from it; the closest one counts. RectTransform's is for whatever holds other parts.
// No look at all means that fields of exactly this class stay unset.
void SetPlainLook(const TypeInfo& componentClass, PlainLook look);

// The fields that this very class declares stay unset: it can do without. Those of derived classes are made as usual.
void SkipPlainFields(const TypeInfo& componentClass);

// An object with the given component. Every described field that points at an object or a component has one below it, in
// the order of the fields and named like them; lists have three. Components that have such fields too are filled alike.
std::shared_ptr<const Template> PlainTemplate(const TypeInfo& componentClass);

}  // namespace stage
