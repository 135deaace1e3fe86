#include "stage/net/mail.h"

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/optional_libraries.h"
#include "stage/web/transfers.h"

namespace stage {

void SendMail(const MailServer& server, Mail mail, std::function<void(const std::string& error)> onSent) {
    const auto error = std::make_shared<std::string>();
    const auto deliver = [server, mail = std::move(mail), error] {
        if (const auto part = FindInLibrary<decltype(DeliverMail)>("web_transfers.so", "DeliverMail", *error))
            part(server, mail, *error);
    };
    Get<Loop>().InBackground(deliver, [error, onSent = std::move(onSent)] {
        if (onSent) onSent(*error);
    });
}

}  // namespace stage
