// Messages to support. This server accepts them, but nobody reads them.
#include "practice/handlers.h"
#include "practice/player.h"
#include "protocol/cmdDataContactUs.pb.h"

namespace practice {

namespace {

const Handlers supportHandlers{
    Post("/mail/support", [](Player&, const pellavo::ContactUsRequest&, pellavo::ContactUsResponse&) {}),
};

}  // namespace

}  // namespace practice
