// Makes plain screens for classes that have no template yet: readable, clickable, and complete enough for their code.
//
// The look of their parts is defined in assets/plain/. Button.json is the template of a button, and of every class
// derived from Button that has no file of its own. In these files
//   - "{caption}" is the name of the field that points at the part, in words; "{class}" is the part's class,
//   - an object called "Parts" gets the parts that belong to this one; otherwise they go below its topmost object,
//   - the first button is drawn like MainButton.json, those that destroy like DestroyButton.json, and the one that
//     closes like CloseButton.json, in an object called "Corner",
//   - "whole" instead of a template puts the component on the view itself, "none" leaves the field unset.
// Screen.json is the whole view, and RectTransform.json is any part that contains others.
#pragma once

#include <memory>

#include "stage/assets/template.h"
#include "stage/scene/component.h"

namespace stage {

// Marks an object that replaces a missing template: a plain screen, or a button made from plain/LostButton.
class StandIn final : public Component {
    STAGE_DESCRIBE(StandIn, (Component))
};

// Makes plain screens leave out the fields that this class itself declares, because it works without them. The fields
// of derived classes are filled as usual.
void SkipPlainFields(const TypeInfo& componentClass);

// Makes a single part of this class for a screen that has a template. `name` is its caption. Null if the class has no
// look of its own.
std::shared_ptr<const Template> PlainPart(const std::string& className, const std::string& name);

// Makes an object with a component of this class. The object gets a child for each described field that refers to an
// object or component, and three children for a list. The children have the order and the names of the fields. Their
// own fields are filled in the same way. Null for an abstract class, and for one whose file says "none".
std::shared_ptr<const Template> PlainTemplate(const TypeInfo& componentClass);

}  // namespace stage
