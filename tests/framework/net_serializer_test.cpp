/*
 * Feeds the serializer intact, compressed and damaged input, and checks the result, the decoded
 * message and the logged errors together. A message travels from an object to bytes or JSON and
 * back; the cases for bytes may be wrapped in up to three layers of compression. The JSON test
 * follows secrets instead: neither a parse error nor a log line may repeat them.
 */
#include "framework/net/proto_serializer.h"

#include "framework/logs/log_redactor.h"
#include "protocol/cmdDataAlive.pb.h"
#include "protocol/cmdDataChatMessageSend.pb.h"
#include "protocol/cmdDataLogin.pb.h"
#include "tests/framework/client_fixture.h"
#include "tests/zip.h"

namespace Foundation {
namespace {

TEST_F(ClientTest, DecodesPlainAndCompressedMessages) {
    ProtoSerializer serializer;
    pellavo::AliveResponse message;
    message.set_servertime(5);
    std::string bytes;
    ASSERT_TRUE(serializer.TryEncodeBytes(message, bytes));

    constexpr std::size_t Cap = 64 << 20;
    // The bomb is small when packed but grows to 67,108,865 bytes, one more than `Cap`.
    const std::string bomb = Zip(std::string(Cap + 1, '\0'));
    const struct {
        const char* what;
        std::string bytes;
        bool isGood;
    } cases[] = {
        {"nothing", "", true},
        {"plain", bytes, true},
        {"packed", Zip(bytes), true},
        {"packed twice", Zip(Zip(bytes)), true},
        {"packed three times", Zip(Zip(Zip(bytes))), false},
        {"cut short", Zip(bytes).substr(0, 12), false},
        {"packed nothing", Zip(""), false},
        {"a bomb", bomb, false},
        {"a bomb in a parcel", Zip(bomb), false},
        {"no message", "\x08", false},
        {"a message of zeros", std::string(2, '\0'), false},
        {"rubbish behind the message", bytes + "\x0c", true},
    };
    for (const auto& [what, input, isGood] : cases) {
        SCOPED_TRACE(what);
        pellavo::AliveResponse decoded;
        EXPECT_EQ(serializer.TryDecodeBytes(input, decoded), isGood);
        // Empty input counts as a valid message with default values, so its time is 0 although
        // decoding succeeds. After a failure, the message must not keep a partly decoded value
        // either.
        EXPECT_EQ(decoded.servertime(), isGood && !input.empty() ? 5 : 0);
        // Extra bytes behind a message are the one case that succeeds and still logs an error.
        EXPECT_EQ(TakeErrors().empty(), isGood && input != bytes + "\x0c");
    }
}

TEST_F(ClientTest, JsonErrorsAndLogsHideSecrets) {
    ProtoSerializer serializer;
    pellavo::LoginRequest message;
    std::string json;
    EXPECT_TRUE(serializer.TryEncodeJson(message, json));
    EXPECT_EQ(json, "{}");
    // A field that the message type doesn't have is skipped without an error: the single error
    // counted below comes from the next call.
    EXPECT_TRUE(serializer.TryDecodeJson(R"({"userId": 7, "unheardOf": []})", message));
    EXPECT_EQ(message.userid(), 7);
    // The missing comma makes this text invalid. The failed call also clears the message, so the 7
    // from the previous call is gone.
    EXPECT_FALSE(serializer.TryDecodeJson(R"({"access_token": "hush" "userId": 8})", message));
    EXPECT_EQ(message.userid(), 0);
    const auto errors = TakeErrors();
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_EQ(errors[0].find("hush"), std::string::npos) << errors[0];

    pellavo::ChatMessageSendRequest letter;
    letter.set_message("meet me at 7");
    EXPECT_EQ(RedactLog(LogText(letter)), R"({"message":"[hidden]"})");
}

}  // namespace
}  // namespace Foundation
