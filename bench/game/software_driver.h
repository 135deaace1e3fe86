#pragma once

namespace Engine {

// How many seconds the calling thread has spent on work that a graphics card would have done, or that isn't needed with
// one. Without a card, the driver compiles shaders for the processor, clears each new texture, and draws.
double SecondsOfSoftwareDriver();

}  // namespace Engine
