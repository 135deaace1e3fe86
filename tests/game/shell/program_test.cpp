// Starts the program itself, which is in game/main.cpp.
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <future>
#include <memory>
#include <string>

#include <gtest/gtest.h>

#include "stage/system/files.h"
#include "stage/wire/listener.h"
#include "tests/own_folder.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

// A server that records all requests, and refuses them.
class RequestRecorder final : public stage::wire::Service {
public:
    // Holds one line per request, with the URL and the body separated by a space, so a single
    // search can check both together.
    std::string requests;

private:
    void OnRequest(stage::wire::Request request, std::function<void(stage::wire::Answer answer)> reply) override {
        requests += request.url + " " + request.body + "\n";
        reply({.status = 404});
    }
    void OnSocket(std::string, std::shared_ptr<stage::wire::WebSocket>) override {}
};

TEST(ProgramTest, FollowsTheLinkAndSavesTheLastFrame) {
    const OwnFolder folder;
    stage::wire::Listener listener;
    RequestRecorder server;
    fs::create_directories(folder / "assets/Embedded");
    // Embedded becomes a real folder because a changed bootstrap.json is written into it. Writing
    // through a link would change the assets that the tests themselves use.
    for (const auto& entry : fs::directory_iterator("assets"))
        if (entry.path().filename() != "Embedded")
            fs::create_symlink(fs::absolute(entry.path()), folder / "assets" / entry.path().filename());
    // Let the program connect to this test: 7529 is the port of the practice server.
    std::string servers = *stage::ReadFile("assets/Embedded/bootstrap.json");
    // The port found may have more digits than 7529, so the text can grow. Each search goes on
    // from the spot of the last replacement.
    for (std::size_t at = 0; (at = servers.find("7529", at)) != std::string::npos;)
        servers.replace(at, 4, std::to_string(listener.Port()));
    stage::WriteFile(folder / "assets/Embedded/bootstrap.json", servers);

    const std::string place = (folder / "").string();
    const std::string program = fs::read_symlink("/proc/self/exe").parent_path() / "pellavo";
    // The relative paths (assets, last.png and log) resolve inside the test's folder because of
    // the cd. Both XDG variables point there as well, which keeps the user's own data and settings
    // out of the test.
    const std::string command = "cd '" + place + "' && XDG_DATA_HOME='" + place + "' XDG_CONFIG_HOME='" + place +
                                "' '" + program + "' --headless --frames 30 --picture last.png" +
                                " --link 'pellavo://click?deep_link_value=7' >log 2>&1";
    // std::system blocks until the program ends, so it runs on a second thread. This thread has to
    // keep polling, or the program's requests would stay unanswered.
    auto running = std::async(std::launch::async, [&] { return std::system(command.c_str()); });
    while (running.wait_for(std::chrono::milliseconds(5)) != std::future_status::ready) listener.Poll(server);
    EXPECT_EQ(running.get(), 0) << stage::ReadFile(folder / "log").value_or("");
    // The query of the link must arrive as JSON, with its value as a string: deep_link_value=7
    // becomes {"deep_link_value":"7"}.
    EXPECT_NE(server.requests.find(R"(/attribution/click {"deep_link_value":"7"})"), std::string::npos)
        << server.requests;
    EXPECT_TRUE(fs::exists(folder / "last.png"));
}

}  // namespace
}  // namespace Engine
