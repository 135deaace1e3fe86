// Letters to those who run the hall. Here nobody reads them; they stand in the server's record.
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
