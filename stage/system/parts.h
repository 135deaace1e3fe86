// Parts of the program that not every start needs lie in libraries beside it. Each is loaded when it is first asked
// for, and stays.
#pragma once

#include <string>

namespace stage {

// Any thread may ask. Nothing when the part is missing; `error` then says so.
void* FindInPart(const char* library, const char* function, std::string& error);

template <class Function>
Function* FindInPart(const char* library, const char* function, std::string& error) {
    return reinterpret_cast<Function*>(FindInPart(library, function, error));
}

}  // namespace stage
