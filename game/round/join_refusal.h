// Why a room was not joined, where whoever asked has to know.
#pragma once

namespace Engine {

// The player is on his way into a room, or sits in one. It is no news to him.
constexpr int HasRoomAlready = -1;

}  // namespace Engine
