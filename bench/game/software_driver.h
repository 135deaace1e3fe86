#pragma once

namespace Engine {

// How many seconds the calling thread has spent on work that is only necessary without a graphics card. In that case, a
// software driver compiles shaders for the processor, clears each new texture, and draws.
double SecondsOfSoftwareDriver();

}  // namespace Engine
