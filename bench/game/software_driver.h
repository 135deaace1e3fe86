#pragma once

namespace Engine {

// So long the main thread has worked at what a graphics card would have done, or never needed: without one, the driver
// compiles shaders for the processor, and clears each new texture with it.
double SecondsOfSoftwareDriver();

}  // namespace Engine
