/*
 * Finds out whether a popup's options allow it in an application state, and describes the options
 * for logs.
 */
#include "framework/ui/popups/popup_options.h"

#include "framework/core/client.h"
#include "framework/states/fsm.h"

namespace Foundation {

int PopupOptions::CurrentStateNumber() {
    const Client* client = Client::BaseInstance();
    // Options may be created before there is a client or an application state machine. The number
    // is 0 then.
    if (!client || !client->GetServiceResolver()->Has<ClientFSM>()) return 0;
    const auto fsm = client->GetServiceResolver()->Resolve<ClientFSM>();
    return fsm ? fsm->StateNumber() : 0;
}

bool PopupOptions::IsAllowedOnState(int stateId) const {
    return AllowedStates.empty() ||
           std::any_of(AllowedStates.begin(), AllowedStates.end(), [&](const StateChecker& state) {
               // The checker runs only if the state matches. A state may be listed several times:
               // one entry that passes is enough.
               return state.AllowedState == stateId && (!state.Checker || state.Checker());
           });
}

std::string PopupOptions::ToString() const {
    std::string text = "PopupOptions: allowed states:";
    for (const StateChecker& state : AllowedStates) text += " " + std::to_string(state.AllowedState) + ";";
    text += " priority: " + std::to_string(Priority) + " close reaction: " + stage::EnumName(CloseReaction);
    if (!PopupMusic.empty()) text += " music: " + PopupMusic;
    if (!OverrideSortingLayerName.empty()) text += " layer: " + OverrideSortingLayerName;
    return text;
}

}  // namespace Foundation
