// What the regulars of a room say, and when: never two at once, and never much.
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
        // Whom it is about.
        int userId;
        std::string text;
    };
    // Says it, if there is still somebody to say it and to hear it.
    using Say = std::function<void(const Line& line)>;

    SmallTalk(Server& server, Say say) : _server(server), _say(std::make_shared<const Say>(std::move(say))) {}

    // Most things pass without a word; a greeting never does.
    void Comment(Occasion occasion, int userId, const std::string& name);

private:
    std::string Choose(Occasion occasion, const std::string& name);
    double Chance() const;

    Server& _server;
    // Gone with its room, which may close before a line is due.
    const std::shared_ptr<const Say> _say;
    double _nextTurn = 0;
};

}  // namespace practice
