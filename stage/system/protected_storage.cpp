#include "stage/system/protected_storage.h"

#include <cstring>
#include <optional>

#include <openssl/evp.h>
#include <openssl/rand.h>
#include <nlohmann/json.hpp>

#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "stage/system/preferences.h"

namespace stage {

namespace {

// AES-256 in GCM: a changed byte, or another key, is noticed. The file is nonce, tag, then the text.
constexpr std::size_t NonceSize = 12;
constexpr std::size_t TagSize = 16;

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

std::optional<std::string> Encrypt(std::string_view plain, const unsigned char* key) {
    std::string sealed(NonceSize + TagSize + plain.size(), '\0');
    unsigned char* nonce = Bytes(sealed);
    unsigned char* tag = nonce + NonceSize;
    unsigned char* text = tag + TagSize;
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int length = 0;
    const bool isSealed =
        cipher && RAND_bytes(nonce, NonceSize) == 1 &&
        EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, key, nonce) == 1 &&
        EVP_EncryptUpdate(cipher.get(), text, &length, Bytes(plain), static_cast<int>(plain.size())) == 1 &&
        EVP_EncryptFinal_ex(cipher.get(), text + length, &length) == 1 &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TagSize, tag) == 1;
    return isSealed ? std::optional(std::move(sealed)) : std::nullopt;
}

std::optional<std::string> Decrypt(std::string sealed, const unsigned char* key) {
    if (sealed.size() < NonceSize + TagSize) return std::nullopt;
    unsigned char* nonce = Bytes(sealed);
    unsigned char* tag = nonce + NonceSize;
    const unsigned char* text = tag + TagSize;
    std::string plain(sealed.size() - NonceSize - TagSize, '\0');
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int length = 0;
    const bool isGenuine =
        cipher && EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, key, nonce) == 1 &&
        EVP_DecryptUpdate(cipher.get(), Bytes(plain), &length, text, static_cast<int>(plain.size())) == 1 &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TagSize, tag) == 1 &&
        EVP_DecryptFinal_ex(cipher.get(), Bytes(plain) + length, &length) == 1;
    return isGenuine ? std::optional(std::move(plain)) : std::nullopt;
}

}  // namespace

ProtectedStorage::ProtectedStorage(Stage& stage)
    : _path(stage.Get<Folders>().Data() / "protected.bin"),
      _keyPath(stage.Get<Folders>().Keys() / "protected.key"),
      _isDurable(!stage.Options().drivenClocks) {}

std::string ProtectedStorage::Load(std::string_view name) {
    const FileLock lock(_path);
    Reread();
    const auto found = _values.find(name);
    return found == _values.end() ? std::string() : found->second;
}

std::string ProtectedStorage::LoadOrMove(std::string_view name) {
    auto& preferences = Get<Preferences>();
    const std::string plain = preferences.GetString(name);
    if (plain.empty() || !Load(name).empty()) return Load(name);
    if (Save(name, plain)) {
        preferences.Delete(name);
        preferences.Save();
    }
    return plain;
}

bool ProtectedStorage::Save(std::string_view name, std::string_view value) {
    const FileLock lock(_path);
    Reread();
    _values.insert_or_assign(std::string(name), std::string(value));
    return Write();
}

bool ProtectedStorage::Delete(std::string_view name) {
    const FileLock lock(_path);
    Reread();
    const auto found = _values.find(name);
    if (found == _values.end()) return true;
    _values.erase(found);
    return Write();
}

void ProtectedStorage::Reread() {
    const auto key = ReadFile(_keyPath);
    _hasKey = key && key->size() == _key.size();
    if (!_hasKey) return;
    std::memcpy(_key.data(), key->data(), _key.size());

    // What the disk refused stays in memory for as long as nobody else writes.
    const auto sealed = ReadFile(_path);
    if (!sealed) return;
    const auto plain = Decrypt(*sealed, _key.data());
    const auto json = plain ? nlohmann::json::from_cbor(*plain, true, false) : nlohmann::json();
    if (!json.is_object()) return SetAside(_path);
    _values.clear();
    for (const auto& [name, value] : json.items())
        if (value.is_string()) _values.emplace(name, value.get<std::string>());
}

bool ProtectedStorage::Write() {
    if (!_hasKey) {
        // What an older key had sealed can no longer be read.
        if (std::filesystem::exists(_path)) SetAside(_path);
        _hasKey = RAND_bytes(_key.data(), static_cast<int>(_key.size())) == 1 &&
                  WriteFile(_keyPath, {reinterpret_cast<const char*>(_key.data()), _key.size()},
                            {.isPrivate = true, .isDurable = _isDurable});
        if (!_hasKey) return false;
    }
    const std::vector<std::uint8_t> plain = nlohmann::json::to_cbor(_values);
    const auto sealed = Encrypt({reinterpret_cast<const char*>(plain.data()), plain.size()}, _key.data());
    if (!sealed) LogError("[Stage][ProtectedStorage] encryption failed, nothing was saved");
    return sealed && WriteFile(_path, *sealed, {.isPrivate = true, .isDurable = _isDurable});
}

}  // namespace stage
