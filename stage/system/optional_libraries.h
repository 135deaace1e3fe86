// Parts of the program that aren't needed in every run are in libraries beside it. Each is loaded when it is first
// needed, and stays loaded.
#pragma once

#include <string>

namespace stage {

// Loads a library that is beside the program, and finds a function in it. Null if the library is missing; `error` then
// says so. May be called from any thread.
void* FindInLibrary(const char* library, const char* function, std::string& error);

template <class Function>
Function* FindInLibrary(const char* library, const char* function, std::string& error) {
    return reinterpret_cast<Function*>(FindInLibrary(library, function, error));
}

}  // namespace stage
