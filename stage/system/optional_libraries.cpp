/*
 * Loads shared libraries from the folder of the running executable. That folder is looked up once,
 * so the working directory has no influence on what is found.
 */
#include "stage/system/optional_libraries.h"

#include <filesystem>

#include <dlfcn.h>

namespace stage {

void* FindInLibrary(const char* library, const char* function, std::string& error) {
    static const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    if (void* const part = dlopen((folder / library).c_str(), RTLD_NOW | RTLD_LOCAL)) return dlsym(part, function);
    error = std::string("a part of the game can't be loaded: ") + dlerror();
    return nullptr;
}

}  // namespace stage
