/*
 * Reads and writes bundles, and gives packed ones and plain folders the same interface. FromFile
 * and FromMemory both wrap their bytes in a Packed and pass it to Open, which checks the head and
 * the table of contents before it makes a Bundle. FromFolder lists directories instead. Either way
 * the Bundle gets a list of names and a Reader function, which Bundle::Read calls, so a file's
 * content is fetched anew on each call. PackBundle writes the layout that Open parses, so the two
 * must change together.
 */
#include "stage/assets/bundle.h"

#include <set>

#include <fcntl.h>
#include <unistd.h>
#include <zlib.h>

#include "stage/core/describe.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/system/files.h"

namespace stage {

// A bundle's file consists of a mark, the length and the checksum of the table of contents, this table as JSON, and the
// bytes of all files.
namespace {

constexpr std::string_view BundleMark = "BUNDLE01";
// After the mark come two numbers of 4 bytes each, so the head takes 8 + 8 = 16 bytes.
constexpr std::size_t HeadSize = BundleMark.size() + 8;
// Open refuses larger files, because Inflate allocates the whole unpacked size that the table
// states before it unpacks anything.
constexpr std::uint32_t LargestFile = 1u << 29;

struct PackedFile {
    std::string Name;
    std::uint64_t Offset = 0;  // from the end of the table
    std::uint32_t PackedSize = 0;
    std::uint32_t Size = 0;
    std::uint32_t Checksum = 0;  // of the packed bytes
    STAGE_DESCRIBE(PackedFile, (), Name, Offset, PackedSize, Size, Checksum)
};

struct Contents {
    std::string Name;
    std::vector<PackedFile> Files;
    STAGE_DESCRIBE(Contents, (), Name, Files)
};

std::uint32_t ChecksumOf(std::string_view bytes) {
    return static_cast<std::uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

// Writes the lowest byte first, whatever the byte order of the machine: 258 becomes the bytes 2,
// 1, 0, 0.
void AppendNumber(std::string& bytes, std::uint32_t number) {
    for (int shift = 0; shift < 32; shift += 8) bytes += static_cast<char>(number >> shift);
}

// Doesn't check the range, so four bytes must exist from `place` on.
std::uint32_t NumberAt(std::string_view bytes, std::size_t place) {
    std::uint32_t number = 0;
    for (int i = 3; i >= 0; --i)
        number = number << 8 | static_cast<unsigned char>(bytes[place + static_cast<std::size_t>(i)]);
    return number;
}

std::string Deflate(const std::string& content) {
    // zlib needs room for the worst case. compress2 then sets `size` to the length it really used,
    // and the rest is cut off.
    uLongf size = compressBound(content.size());
    std::string packed(size, '\0');
    compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(content.data()),
        content.size(), Z_BEST_COMPRESSION);
    packed.resize(size);
    return packed;
}

// `expected` must match exactly: longer content makes uncompress fail, and shorter content leaves
// a smaller `size`.
std::optional<std::string> Inflate(const std::string& packed, std::uint32_t expected) {
    uLongf size = expected;
    std::string content(expected, '\0');
    const int result = uncompress(
        reinterpret_cast<Bytef*>(content.data()), &size, reinterpret_cast<const Bytef*>(packed.data()), packed.size());
    return result == Z_OK && size == expected ? std::optional(std::move(content)) : std::nullopt;
}

}  // namespace

// The bytes of a packed bundle, in a file that stays open or in memory.
class Bundle::Packed {
public:
    // `_size` is taken from the member `_bytes`, which must therefore be declared before it.
    explicit Packed(std::string bytes) : _bytes(std::move(bytes)), _size(_bytes.size()) {}
    explicit Packed(const std::filesystem::path& path) : _file(open(path.c_str(), O_RDONLY | O_CLOEXEC)) {
        // If the file can't be opened, the size stays 0, every read of at least one byte returns
        // nothing, and Open refuses the bundle.
        const off_t end = _file < 0 ? 0 : lseek(_file, 0, SEEK_END);
        _size = end < 0 ? 0 : static_cast<std::uint64_t>(end);
    }
    // A copy would close the same descriptor a second time.
    Packed(const Packed&) = delete;
    ~Packed() {
        if (_file >= 0) close(_file);
    }

    std::uint64_t Size() const { return _size; }

    // Returns bytes of the bundle as they are stored, without unpacking them. Empty if they are outside the bundle or
    // can't be read.
    std::string Read(std::uint64_t offset, std::size_t size) const {
        // Subtracting, after the first test, avoids the overflow that offset + size could have.
        // With 100 bytes, offset 90 and size 20, 20 > 10 holds and nothing is read.
        if (offset > _size || size > _size - offset) return {};
        if (_file < 0) return _bytes.substr(offset, size);
        std::string bytes(size, '\0');
        for (std::size_t done = 0; done < size;) {
            // pread may return fewer bytes than requested, hence the loop. It doesn't move a
            // shared file position, so several threads can read at once.
            const ssize_t count = pread(_file, bytes.data() + done, size - done, static_cast<off_t>(offset + done));
            if (count <= 0) return {};
            done += static_cast<std::size_t>(count);
        }
        return bytes;
    }

private:
    int _file = -1;
    std::string _bytes;
    std::uint64_t _size = 0;
};

Bundle::Bundle(std::string name, std::vector<std::string> fileNames, Reader read)
    : _name(std::move(name)), _fileNames(std::move(fileNames)), _read(std::move(read)) {
    std::set<std::string> assetNames;
    // Files that differ only in their ending are one asset. Without the set, Find would take them
    // for several assets with the same last part.
    for (const std::string& fileName : _fileNames) assetNames.insert(AssetNameOf(fileName));
    for (const std::string& assetName : assetNames)
        _byLastPart.emplace(assetName.substr(assetName.rfind('/') + 1), assetName);
}

std::shared_ptr<const Bundle> Bundle::FromFile(const std::filesystem::path& path) {
    return Open(std::make_shared<Packed>(path), path.string());
}

std::shared_ptr<const Bundle> Bundle::FromMemory(std::string bytes) {
    return Open(std::make_shared<Packed>(std::move(bytes)), "in memory");
}

std::shared_ptr<const Bundle> Bundle::FromFolder(
    const std::filesystem::path& top, const std::string& folder, const std::filesystem::path& drawn) {
    std::set<std::string> fileNames;
    // The error code keeps a missing folder from throwing; it just adds no names. Names are
    // relative to `place`, so those from both folders can be compared.
    const auto list = [&](const std::filesystem::path& place, auto add) {
        std::error_code none;
        for (std::filesystem::recursive_directory_iterator entry(place / folder, none), end; entry != end;
             entry.increment(none))
            if (entry->is_regular_file(none)) add(entry->path().lexically_relative(place).generic_string());
    };
    list(top, [&](std::string file) { fileNames.insert(std::move(file)); });
    if (!drawn.empty())
        list(drawn, [&](std::string file) {
            // Leave out a drawn picture if its SVG file no longer exists.
            const bool isDrawn = fileNames.erase(AssetNameOf(file) + ".svg") > 0;
            if (isDrawn || !file.ends_with(".png")) fileNames.insert(std::move(file));
        });
    return std::shared_ptr<const Bundle>(
        new Bundle(folder, {fileNames.begin(), fileNames.end()}, [top, drawn](const std::string& fileName) {
            // The assets folder comes first, so a drawn file is read only if there is none of that
            // name there.
            auto bytes = ReadFile(top / fileName);
            return bytes || drawn.empty() ? bytes : ReadFile(drawn / fileName);
        }));
}

std::shared_ptr<const Bundle> Bundle::Open(std::shared_ptr<const Packed> packed, const std::string& origin) {
    const auto refuse = [&](const char* reason) {
        LogError("[Assets] the bundle " + origin + " cannot be used: " + reason);
        return nullptr;
    };
    const std::string head = packed->Read(0, HeadSize);
    // Read returns all the bytes or none, so a head with the right mark also contains both
    // numbers.
    if (!head.starts_with(BundleMark))
        return refuse(packed->Size() == 0 ? "there is no such file, or it is empty" : "it is not a bundle");
    // A damaged length does no harm here: Read compares it with the bundle's size before it
    // allocates memory.
    const std::string table = packed->Read(HeadSize, NumberAt(head, BundleMark.size()));
    if (table.empty() || ChecksumOf(table) != NumberAt(head, BundleMark.size() + 4))
        return refuse("its table of contents is damaged");

    Contents contents;
    if (!FromJsonText(table, contents)) return refuse("its table of contents is not valid JSON");
    const std::uint64_t begin = HeadSize + table.size();
    std::uint64_t end = begin;
    std::map<std::string, PackedFile> files;
    std::vector<std::string> fileNames;
    for (PackedFile& file : contents.Files) {
        if (file.Size > LargestFile) return refuse("a file in it is too large");
        // Makes the offset count from the start of the bundle. With a table of 200 bytes, `begin`
        // is 216, and offset 50 becomes 266.
        file.Offset += begin;
        end += file.PackedSize;
        // The name must be copied before the next line moves the entry away.
        fileNames.push_back(file.Name);
        files.emplace(file.Name, std::move(file));
    }
    if (packed->Size() != end) return refuse("it is not complete");

    // The function shares ownership of `packed`, which keeps the file open as long as the Bundle
    // exists.
    auto read = [packed, files = std::move(files), origin](const std::string& fileName) -> std::optional<std::string> {
        const auto found = files.find(fileName);
        if (found == files.end()) return std::nullopt;
        const PackedFile& file = found->second;
        std::string bytes = packed->Read(file.Offset, file.PackedSize);
        std::optional<std::string> content;
        // The size tells a failed read from a file that is really empty, which is valid. Equal
        // sizes mean that the file was stored unpacked.
        if (bytes.size() == file.PackedSize && ChecksumOf(bytes) == file.Checksum)
            content = file.PackedSize == file.Size ? std::move(bytes) : Inflate(bytes, file.Size);
        if (!content) LogError("[Assets] " + fileName + " in the bundle " + origin + " is damaged");
        return content;
    };
    return std::shared_ptr<const Bundle>(new Bundle(std::move(contents.Name), std::move(fileNames), std::move(read)));
}

std::optional<std::string> Bundle::Find(const std::string& assetName) const {
    const auto [begin, end] = _byLastPart.equal_range(assetName.substr(assetName.rfind('/') + 1));
    // A bare name is enough if just one asset ends in it. Otherwise only an exact match counts:
    // with "Room" and "paris/Room", "Room" finds the first, but with "rome/Room" and "paris/Room"
    // it finds nothing.
    if (assetName.find('/') == assetName.npos && std::distance(begin, end) == 1) return begin->second;
    for (auto known = begin; known != end; ++known)
        if (known->second == assetName) return assetName;
    return std::nullopt;
}

std::optional<std::string> Bundle::Read(const std::string& fileName) const { return _read(fileName); }

std::string PackBundle(const std::string& name, const std::map<std::string, std::string>& files) {
    Contents contents{name, {}};
    std::string bytes;
    for (const auto& [fileName, content] : files) {
        std::string packed = Deflate(content);
        // Store the file unpacked if packing doesn't make it smaller. That is the case for most pictures and sounds.
        // Its two sizes are then equal.
        if (packed.size() >= content.size()) packed = content;
        // The offset is taken before the bytes are appended: packed files of 30 and 12 bytes get 0
        // and 30. It can't count from the start of the bundle, because the table's length depends
        // on the digits of the offsets in it.
        contents.Files.push_back({fileName, bytes.size(), static_cast<std::uint32_t>(packed.size()),
            static_cast<std::uint32_t>(content.size()), ChecksumOf(packed)});
        bytes += packed;
    }
    const std::string table = ToJson(contents).dump();
    std::string bundle(BundleMark);
    AppendNumber(bundle, static_cast<std::uint32_t>(table.size()));
    AppendNumber(bundle, ChecksumOf(table));
    return bundle + table + bytes;
}

std::string AssetNameOf(const std::string& fileName) {
    const std::size_t dot = fileName.rfind('.');
    // A dot before the last slash belongs to a folder, so "v1.2/readme" stays as it is. Only the
    // last ending goes: "a.b.png" becomes "a.b".
    return dot == fileName.npos || fileName.find('/', dot) != fileName.npos ? fileName : fileName.substr(0, dot);
}

}  // namespace stage
