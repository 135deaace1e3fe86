/*
 * Delivers an email in the background through a library that is loaded on demand, and reports a
 * failure to load it like any other error.
 */
#include "stage/net/mail.h"

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/optional_libraries.h"
#include "stage/web/transfers.h"

namespace stage {

void SendMail(const MailServer& server, Mail mail, LateCallback<const std::string&> onSent) {
    // Shared by both functions: the first writes the error, the second reads it afterwards.
    const auto error = std::make_shared<std::string>();
    const auto deliver = InAnyCase([server, mail = std::move(mail), error] {
        if (const auto part = FindInLibrary<decltype(DeliverMail)>("web_transfers.so", "DeliverMail", *error))
            part(server, mail, *error);
    });
    Get<Loop>().InBackground(deliver, InAnyCase([error, onSent = onSent.Take()] {
        if (onSent) onSent(*error);
    }));
}

}  // namespace stage
