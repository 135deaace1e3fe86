/*
 * Keeps a map of values in one encrypted file and the key in another, each with a copy beside it.
 * Load, Save and Delete lock the first file and call Reread, which looks for a key and a text that
 * fit together, takes over their values and restores the copies. Only then is the map changed, and
 * Write encrypts all of it again; without Reread, that would overwrite what other runs have saved.
 * New names that couldn't be written stay in the map until a later change or the destructor tries
 * again.
 */
#include "stage/system/protected_storage.h"

#include <algorithm>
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

// AES-256 in GCM mode, which detects changed bytes and wrong keys. A file consists of the nonce, the tag and the
// encrypted text.
constexpr std::size_t NonceSize = 12;
constexpr std::size_t TagSize = 16;
constexpr std::size_t KeySize = 32;

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

unsigned char* BytesOf(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
const unsigned char* BytesOf(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

std::optional<std::string> Encrypt(std::string_view plain, std::string_view key) {
    // GCM doesn't change the length of the text, so 10 bytes become 38: the nonce at 0, the tag at
    // 12 and the text at 28.
    std::string sealed(NonceSize + TagSize + plain.size(), '\0');
    unsigned char* nonce = BytesOf(sealed);
    unsigned char* tag = nonce + NonceSize;
    unsigned char* text = tag + TagSize;
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int length = 0;
    // The order matters: the nonce must be filled before the cipher reads it, and the tag exists
    // only after the final step. Each call needs a new nonce, because GCM protects nothing
    // reliably if one is used twice with the same key.
    const bool isSealed =
        cipher && RAND_bytes(nonce, NonceSize) == 1 &&
        EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, BytesOf(key), nonce) == 1 &&
        EVP_EncryptUpdate(cipher.get(), text, &length, BytesOf(plain), static_cast<int>(plain.size())) == 1 &&
        EVP_EncryptFinal_ex(cipher.get(), text + length, &length) == 1 &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TagSize, tag) == 1;
    return isSealed ? std::optional(std::move(sealed)) : std::nullopt;
}

std::optional<std::string> Decrypt(std::string sealed, std::string_view key) {
    // Without this check, the subtraction for the size of the plain text could wrap around, and
    // OpenSSL would read past the end of a short key. Exactly 28 bytes are valid and hold an empty
    // text.
    if (sealed.size() < NonceSize + TagSize || key.size() != KeySize) return std::nullopt;
    unsigned char* nonce = BytesOf(sealed);
    unsigned char* tag = nonce + NonceSize;
    const unsigned char* text = tag + TagSize;
    std::string plain(sealed.size() - NonceSize - TagSize, '\0');
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int length = 0;
    // The tag has to be set before the final step, which compares it. Until then the decrypted
    // bytes are unproven, so they are returned only if every step has worked.
    const bool isGenuine =
        cipher && EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, BytesOf(key), nonce) == 1 &&
        EVP_DecryptUpdate(cipher.get(), BytesOf(plain), &length, text, static_cast<int>(plain.size())) == 1 &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TagSize, tag) == 1 &&
        EVP_DecryptFinal_ex(cipher.get(), BytesOf(plain) + length, &length) == 1;
    return isGenuine ? std::optional(std::move(plain)) : std::nullopt;
}

std::optional<std::map<std::string, std::string, std::less<>>> Open(const std::string& sealed, std::string_view key) {
    const auto plain = Decrypt(sealed, key);
    // With exceptions turned off, invalid CBOR gives a discarded value. Like the null value after
    // a failed decryption, it isn't an object, so Reread goes on with the next pair.
    const auto json = plain ? nlohmann::json::from_cbor(*plain, true, false) : nlohmann::json();
    if (!json.is_object()) return std::nullopt;
    std::map<std::string, std::string, std::less<>> values;
    for (const auto& [name, value] : json.items())
        if (value.is_string()) values.emplace(name, value.get<std::string>());
    return values;
}

std::array<std::filesystem::path, 2> WithCopy(const std::filesystem::path& path) {
    return {path, path.string() + ".copy"};
}

}  // namespace

ProtectedStorage::ProtectedStorage(Stage& stage)
    : _sealed(WithCopy(stage.Get<Folders>().Data() / "protected.bin")),
      _keys(WithCopy(stage.Get<Folders>().Keys() / "protected.key")),
      _isDurable(!stage.Options().drivenClocks) {}

ProtectedStorage::~ProtectedStorage() {
    if (_isSaved) return;
    const FileLock lock(_sealed[0]);
    // Adds the unsaved names to what is on the disk now, because Write replaces the whole file.
    Reread();
    Write();
}

std::string ProtectedStorage::Load(std::string_view name) {
    const FileLock lock(_sealed[0]);
    Reread();
    const auto found = _values.find(name);
    return found == _values.end() ? std::string() : found->second;
}

std::string ProtectedStorage::LoadOrMove(std::string_view name) {
    auto& preferences = Get<Preferences>();
    std::string plain = preferences.GetString(name);
    // A value that is already stored here wins over the one in the preferences.
    if (plain.empty() || !Load(name).empty()) return Load(name);
    // The preferences give up their value only when it is on the disk here, so a failed Save can't
    // lose it.
    if (Save(name, plain)) {
        preferences.Delete(name);
        preferences.Save();
    }
    return plain;
}

bool ProtectedStorage::Save(std::string_view name, std::string_view value) {
    const FileLock lock(_sealed[0]);
    const bool isRead = Reread();
    // Take this reference only after Reread, which replaces the contents of the map.
    std::string& kept = _values[std::string(name)];
    // Don't write a value that is already on the disk: that could fail if the disk is full.
    if (isRead && _isSaved && kept == value) return true;
    // If Write fails, the value stays in memory, and the cleared flag makes the destructor try
    // again.
    kept = value;
    return _isSaved = Write();
}

bool ProtectedStorage::Delete(std::string_view name) {
    const FileLock lock(_sealed[0]);
    Reread();
    const auto found = _values.find(name);
    if (found == _values.end()) return true;
    _values.erase(found);
    return _isSaved = Write();
}

bool ProtectedStorage::Reread() {
    // Reset before both reads, because ReadBoth only ever sets the unreadable flag.
    _isUnreadable = _isDamaged = false;
    const auto keys = ReadBoth(_keys), sealed = ReadBoth(_sealed);
    // With two keys and two texts there are up to four pairs. For each key the original text comes
    // before its copy, so one damaged file of each kind does no harm.
    for (const std::string& key : keys)
        for (const std::string& text : sealed)
            if (auto values = Open(text, key)) {
                // One file may have been unreadable, but its twin was enough, so saving is
                // allowed.
                _isUnreadable = false;
                _key = key;
                // merge keeps the values from the disk and adds only names that the disk doesn't
                // have.
                if (!_isSaved) values->merge(_values);
                _values = std::move(*values);
                // Differs if one of the two files is missing, unreadable or has other content.
                // Both are then written from the one that worked.
                if (keys != std::vector(2, key)) WriteBoth(_keys, key);
                if (sealed != std::vector(2, text)) WriteBoth(_sealed, text);
                return true;
            }
    _isDamaged = !sealed.empty();
    // A key of the right length is used again even if it opened nothing, for example when there is
    // no encrypted file yet. Otherwise Write creates a new one.
    const auto usable = std::find_if(keys.begin(), keys.end(), [](const auto& key) { return key.size() == KeySize; });
    _key = usable == keys.end() ? std::string() : *usable;
    return false;
}

bool ProtectedStorage::Write() {
    if (_isUnreadable) {
        LogError("[Stage][ProtectedStorage] nothing is saved while " + _sealed[0].string() + " can't be read");
        return false;
    }
    if (_isDamaged) SetAside(_sealed[0]);
    if (_key.empty()) {
        std::string key(KeySize, '\0');
        // The key must be on the disk before anything is encrypted with it, or the next run
        // couldn't read the values. If that fails, _key stays empty, and the next Write starts
        // again with a new key.
        if (RAND_bytes(BytesOf(key), KeySize) != 1 || !WriteBoth(_keys, key)) return false;
        _key = key;
    }
    const std::vector<std::uint8_t> plain = nlohmann::json::to_cbor(_values);
    const auto sealed = Encrypt({reinterpret_cast<const char*>(plain.data()), plain.size()}, _key);
    if (!sealed) LogError("[Stage][ProtectedStorage] encryption failed; nothing was saved");
    return sealed && WriteBoth(_sealed, *sealed);
}

std::vector<std::string> ProtectedStorage::ReadBoth(const Twins& twins) {
    std::vector<std::string> contents;
    for (const auto& path : twins) {
        if (auto content = ReadFile(path)) contents.push_back(std::move(*content));
        else _isUnreadable |= stage::IsUnreadable(path);
    }
    return contents;
}

// Writes the original first, and the copy only if that worked. Reread then finds the newest values in the original.
bool ProtectedStorage::WriteBoth(const Twins& twins, std::string_view content) const {
    const WriteOptions options{.isPrivate = true, .isDurable = _isDurable};
    if (!WriteFile(twins[0], content, options)) return false;
    // A failure here is ignored: the original is already valid, and the next Reread sees the
    // difference and writes the copy again.
    WriteFile(twins[1], content, options);
    return true;
}

}  // namespace stage
