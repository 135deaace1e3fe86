// What the bots in a room say, and when. Two bots never talk at the same time, and they never say much.
#pragma once

#include <functional>
#include <memory>
#include <string>

namespace practice {

class Server;

class SmallTalk final {
public:
    enum class Occasion { Entrance, Greeting, Purchase, Bingo };
    struct Line {
        Occasion occasion;
        // The player or the bot whom the line is about.
        int userId;
        std::string text;
    };
    // Says the line, if there is still a bot who can say it, and a player to read it.
    using Say = std::function<void(const Line& line)>;

    SmallTalk(Server& server, Say say) : _server(server), _say(std::make_shared<const Say>(std::move(say))) {}

    // Lets a bot say something about this occasion, in a few seconds. Often nothing is said, especially if other lines
    // are still waiting.
    void Comment(Occasion occasion, int userId, const std::string& name);

private:
    std::string Choose(Occasion occasion, const std::string& name);
    double Chance() const;

    Server& _server;
    // Timers refer to this weakly, because the room may close before a line is due.
    const std::shared_ptr<const Say> _say;
    double _nextTurn = 0;
};

}  // namespace practice
