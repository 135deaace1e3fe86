// Fingerprints of texts and files, in lower-case hexadecimal digits.
#pragma once

#include <string>
#include <string_view>

namespace stage {

// Tells things apart, and protects nothing.
std::string Md5(std::string_view content);

}  // namespace stage
