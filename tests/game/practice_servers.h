#pragma once

namespace Engine {

// Tells the game the addresses of the practice server that runs beside it.
inline constexpr const char* PracticeServers = R"({ "payload": { "development": {
    "assets": "http://practice", "cdn": "http://practice", "login": "http://practice", "events": "http://practice",
    "partners": "http://practice/partners" } } })";

}  // namespace Engine
