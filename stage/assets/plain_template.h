// Screens for classes that nobody has made a template for yet: readable, clickable, and complete enough for their code.
//
// How their parts look stands in assets/plain/: Button.json is the template of a button, and of every class derived
// from Button that has no file of its own. In these files
//   - "{caption}" is the name of the field that points at the part, in words; "{class}" is the part's class,
//   - an object called "Parts" takes the parts of the part; otherwise they go below its topmost object,
//   - the first button is drawn like MainButton.json, those that destroy like DestroyButton.json, and the one that
//     closes like CloseButton.json, in an object called "Corner",
//   - "whole" instead of a template puts the component on the view itself, "none" leaves the field unset.
// Screen.json is the whole view, RectTransform.json whatever holds other parts.
#pragma once

#include <memory>

#include "stage/assets/template.h"
#include "stage/scene/component.h"

namespace stage {

// Marks what has taken the place of a lost template: a plain screen, or plain/LostButton.
class StandIn final : public Component {
    STAGE_DESCRIBE(StandIn, (Component))
};

// The fields that this very class declares stay unset: it can do without. Those of derived classes are made as usual.
void SkipPlainFields(const TypeInfo& componentClass);

// One such part for an authored screen, with its name for a caption. Nothing when no template shows the class.
std::shared_ptr<const Template> PlainPart(const std::string& className, const std::string& name);

// An object with the given component. Every described field that points at an object or component has one below it, in
// the order of the fields and named like them; lists have three. Components that have such fields too are filled alike.
// Nothing for a class whose file says "none".
std::shared_ptr<const Template> PlainTemplate(const TypeInfo& componentClass);

}  // namespace stage
