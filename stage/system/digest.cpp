/*
 * Hashes the whole content in one OpenSSL call, then writes each byte as two digits, the high half
 * first.
 */
#include "stage/system/digest.h"

#include <stdexcept>

#include <openssl/evp.h>

namespace stage {

std::string Md5(std::string_view content) {
    unsigned char bytes[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    if (EVP_Digest(content.data(), content.size(), bytes, &size, EVP_md5(), nullptr) != 1)
        throw std::runtime_error("OpenSSL can't compute MD5: it may be switched off on this machine");
    std::string text;
    for (unsigned i = 0; i < size; ++i) {
        // The byte 0xAF gives 10, then 15, so "af".
        text += "0123456789abcdef"[bytes[i] >> 4];
        text += "0123456789abcdef"[bytes[i] & 15];
    }
    return text;
}

}  // namespace stage
