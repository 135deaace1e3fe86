// Hashes of texts and files, in lower-case hexadecimal digits.
#pragma once

#include <string>
#include <string_view>

namespace stage {

// Returns the MD5 hash of a text or file. Use it only to tell contents apart, because MD5 isn't secure.
std::string Md5(std::string_view content);

}  // namespace stage
