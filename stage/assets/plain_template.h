// Makes plain screens for classes that have no template yet: readable, clickable, and complete enough for their code.
//
// The files in assets/plain/ define how such a screen looks: Screen.json is the screen itself, Button.json is a button,
// and RectTransform.json is a part that contains others. A class without a file uses that of its closest base class.
//   - "{caption}" stands for the caption of the part: "Open inbox" if the field is called "_openInboxButton". "{class}"
//     stands for the name of its class.
//   - If a part contains others, they become children of its object "Parts" or, if it has none, of its root.
//   - A button that deletes something uses DestroyButton.json. The first button that closes the screen uses
//     CloseButton.json, and is placed below the object "Corner". The first of all other buttons uses MainButton.json.
//   - A file may contain "whole" or "none" instead of a template. With "whole", the component is added to the object
//     that has the field. With "none", the field stays null.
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

// Makes a plain part for a template that contains "template": "plain/Toggle", for example. `className` is then
// "Toggle". The caption of the part is made from `name`. Null if the class has no look of its own.
std::shared_ptr<const Template> PlainPart(const std::string& className, const std::string& name);

// Makes an object with a component of this class. The object gets a child for each described field that refers to an
// object or component, and three children for a list. The children have the order and the names of the fields. Their
// own fields are filled in the same way. Null for an abstract class, and for one whose file says "none".
std::shared_ptr<const Template> PlainTemplate(const TypeInfo& componentClass);

}  // namespace stage
