#include "game/session/socket_events_mapper.h"

#include <google/protobuf/descriptor.h>

#include "protocol/cmdDataBingo.pb.h"
#include "protocol/cmdDataGoldenSpinFetch.pb.h"
#include "tests/framework/practice_fixture.h"

namespace Foundation {
namespace {

TEST_F(PracticeTest, EventNamesMatchTheirMessages) {
    Engine::SocketEventsMapper::MapSocketEvents(*_socket);
    EXPECT_EQ(TakeErrors(), std::vector<std::string>());
    EXPECT_EQ(_socket->UnmappedEvents(), std::vector<std::string>()) << "these messages have no event name";

    // Check that the message types in the mapper's own list exist. The list isn't accessible, but mapping the events
    // again logs an error for each type in it.
    Engine::SocketEventsMapper::MapSocketEvents(*_socket);
    for (const std::string& complaint : TakeErrors()) {
        const std::string type = complaint.substr(std::strlen("Event type "), complaint.find(" is") - 11);
        EXPECT_TRUE(google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName("pellavo." + type))
            << complaint;
    }

    Connect();
    std::vector<std::string> names;
    _server.onTraffic = [&](const practice::Traffic& traffic) {
        if (traffic.kind == practice::Traffic::Request) names.push_back(traffic.name);
    };
    _socket->Emit<pellavo::BingoResponse>(pellavo::BingoRequest());
    _socket->Emit<pellavo::GoldenSpinFetchResponse>(pellavo::GoldenSpinFetchRequest());
    Step(0.01, 3);
    EXPECT_EQ(names, (std::vector<std::string>{"bingo", "GoldenSpinFetch"}));
}

}  // namespace
}  // namespace Foundation
