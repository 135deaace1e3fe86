#pragma once

namespace Engine {

// So long the calling thread has worked at what a graphics card would have done, or never needed: without one, the
// driver compiles shaders for the processor, clears each new texture with it, and draws.
double SecondsOfSoftwareDriver();

}  // namespace Engine
