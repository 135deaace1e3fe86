/*
 * Reads fonts with FreeType and HarfBuzz. Opening a face measures the font and closes it again;
 * the first later use reopens it through the shared handles, and it then stays open. Shaping turns
 * text into glyph indices with positions in ems, and drawing turns such an index into a picture in
 * pixels.
 */
#include "stage/screen/face.h"

#include <mutex>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include FT_TRUETYPE_TABLES_H
#include <hb-ot.h>
#include <hb.h>

#include "stage/core/log.h"

namespace stage {

namespace {

// FreeType measures in 64ths of a pixel.
constexpr float Fixed = 64;

FT_Library Library() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

// Transparent pixels around a letter. They keep its edges smooth when it is rotated.
constexpr int Rim = 1;

// Several threads draw letters at the same time, but only one at a time may read a font file.
std::mutex reading;

// Only the alpha comes from the bitmap. A letter of 10 by 12 pixels gives a texture of 12 by 14
// with its rim, and a blank one such as a space gives an empty texture.
Texture CoverToTexture(const FT_Bitmap& bitmap) {
    const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    if (width == 0 || height == 0) return {};
    Texture texture(width + 2 * Rim, height + 2 * Rim, {255, 255, 255, 0});
    const auto out = texture.Write();
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            out[static_cast<std::size_t>((y + Rim) * texture.Width() + x + Rim)].a =
                bitmap.buffer[y * bitmap.pitch + x];
    return texture;
}

Texture ColorsToTexture(const FT_Bitmap& bitmap) {
    Texture texture(static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows));
    Pixel* out = texture.Write().data();
    for (unsigned y = 0; y < bitmap.rows; ++y)
        for (unsigned x = 0; x < bitmap.width; ++x) {
            // FreeType stores the channels as blue, green, red, alpha. The pitch is the distance
            // between rows in bytes, which can be more than the width needs.
            const unsigned char* in = bitmap.buffer + static_cast<int>(y) * bitmap.pitch + static_cast<int>(x) * 4;
            const int alpha = in[3];
            // The font library provides colours that are multiplied by their alpha. Undo that.
            const auto plain = [&](int channel) {
                // With an alpha of 128, a stored 64 becomes 128 again. The limit catches channels
                // that are larger than their alpha.
                return static_cast<std::uint8_t>(alpha ? std::min(255, (channel * 255 + alpha / 2) / alpha) : 0);
            };
            *out++ = {plain(in[2]), plain(in[1]), plain(in[0]), in[3]};
        }
    return texture;
}

}  // namespace

// The font file. Face::Open reads its measurements and closes it. It stays closed until a letter is needed, because all
// fonts together would take megabytes.
struct Face::Handles {
    explicit Handles(std::string name) : file(std::move(name)) {}
    ~Handles() {
        Close();
        hb_buffer_destroy(buffer);
    }

    FT_Face Open() {
        if (face) return face;
        // If the last attempt failed, `face` is null but a HarfBuzz font was still made. Release
        // it before making another.
        Close();
        hb_blob_t* bytes = hb_blob_create_from_file(file.c_str());
        unsigned size = 0;
        const char* begin = hb_blob_get_data(bytes, &size);
        // FreeType doesn't copy these bytes. They stay in memory because the HarfBuzz font holds
        // its face, and that face holds the blob, even after the references here are given up.
        FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(begin), static_cast<FT_Long>(size), 0, &face);
        hb_face_t* shaped = hb_face_create(bytes, 0);
        font = hb_font_create(shaped);
        hb_face_destroy(shaped);
        hb_blob_destroy(bytes);
        return face;
    }
    void Close() {
        // The FreeType face has to go first, as it reads from the bytes that the HarfBuzz font
        // keeps alive.
        if (face) FT_Done_Face(std::exchange(face, nullptr));
        hb_font_destroy(std::exchange(font, nullptr));
    }

    const std::string file;
    FT_Face face = nullptr;
    hb_font_t* font = nullptr;
    hb_buffer_t* buffer = hb_buffer_create();
};

Face::~Face() = default;

std::shared_ptr<const Face> Face::Open(const std::string& file) {
    static std::map<std::string, std::shared_ptr<const Face>> opened;
    // A file that can't be read leaves its null entry in the map, so later calls return null
    // without trying or logging again.
    const auto [entry, isNew] = opened.try_emplace(file);
    if (!isNew) return entry->second;

    const std::shared_ptr<Face> face(new Face());
    face->_handles = std::make_unique<Handles>(file);
    const FT_Face handle = face->_handles->Open();
    if (!handle) {
        LogError("[Stage][Font] " + file + " can't be read; other fonts replace it");
        return nullptr;
    }
    const float em = handle->units_per_EM ? static_cast<float>(handle->units_per_EM) : 1;
    // The new entry is already counted, so ids start at 1. Unreadable files use up a number too.
    face->_id = static_cast<std::uint32_t>(opened.size());
    const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(handle, FT_SFNT_OS2));
    const float capital =
        os2 && os2->version >= 2 && os2->sCapHeight > 0 ? static_cast<float>(os2->sCapHeight) / em : 0.7f;
    const float line = static_cast<float>(std::max<long>(handle->height, handle->ascender - handle->descender)) / em;
    // Leaves the same space above the capitals as below the baseline. With a line of 1.2 and
    // capitals of 0.7, the ascent is 0.95 and the descent 0.25, so 0.25 is free on both sides.
    face->_ascent = (line + capital) / 2;
    face->_descent = (line - capital) / 2;
    face->_hasColors = FT_HAS_COLOR(handle);
    face->_handles->Close();
    return entry->second = face;
}

bool Face::Has(char32_t letter) const { return FT_Get_Char_Index(_handles->Open(), letter) != 0; }

std::vector<Face::Glyph> Face::Shape(
    std::string_view text, std::size_t begin, std::size_t end, bool isRightToLeft) const {
    _handles->Open();
    hb_buffer_t* buffer = _handles->buffer;
    hb_buffer_clear_contents(buffer);
    // HarfBuzz gets the whole text, not just the part, so that letters join correctly with their
    // neighbours outside it. Glyph places are therefore bytes of the whole text.
    hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), static_cast<unsigned>(begin),
        static_cast<int>(end - begin));
    hb_buffer_set_direction(buffer, isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    // Fills in the script and language but keeps the direction, which is already set.
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(_handles->font, buffer, nullptr, 0);

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
    const float em = static_cast<float>(hb_face_get_upem(hb_font_get_face(_handles->font)));
    std::vector<Glyph> glyphs(count);
    for (unsigned i = 0; i < count; ++i)
        glyphs[i] = {infos[i].codepoint, infos[i].cluster, static_cast<float>(positions[i].x_advance) / em,
            Vector2{static_cast<float>(positions[i].x_offset), static_cast<float>(positions[i].y_offset)} * (1 / em)};
    // The glyphs are ordered from left to right. Put them into reading order.
    if (isRightToLeft) std::ranges::reverse(glyphs);
    return glyphs;
}

Face::Picture Face::Draw(std::uint32_t index, float pixels, FaceStyle style, float shift) const {
    // The size and the glyph slot belong to the shared face, so the lock must last until the glyph
    // has been copied out of the slot.
    std::unique_lock lock(reading);
    const FT_Face face = _handles->Open();
    if (!FT_IS_SCALABLE(face)) {
        // Emojis are stored as pictures of a single size.
        FT_Select_Size(face, 0);
        if (FT_Load_Glyph(face, index, FT_LOAD_COLOR | FT_LOAD_RENDER) != 0) return {};
        const FT_GlyphSlot slot = face->glyph;
        // With a stored size of 128, drawing at 32 pixels gives 0.25. The corner shrinks by the
        // same factor as the picture.
        const float scale = pixels / static_cast<float>(face->size->metrics.y_ppem);
        Picture picture{ColorsToTexture(slot->bitmap), {}, true};
        picture.corner = Vector2{static_cast<float>(slot->bitmap_left), static_cast<float>(slot->bitmap_top)} * scale;
        lock.unlock();
        picture.texture.Scale(static_cast<int>(std::lround(static_cast<float>(picture.texture.Width()) * scale)),
            static_cast<int>(std::lround(static_cast<float>(picture.texture.Height()) * scale)));
        return picture;
    }

    // A resolution of 0 means 72 dpi, at which a point is exactly a pixel.
    FT_Set_Char_Size(face, 0, std::lround(pixels * Fixed), 0, 0);
    // Embedded bitmaps are skipped because slanting and thickening need an outline.
    if (FT_Load_Glyph(face, index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0) return {};
    FT_Glyph glyph = nullptr;
    if (FT_Get_Glyph(face->glyph, &glyph) != 0) return {};
    lock.unlock();
    if (style.slant != 0) {
        // The matrix is in 16.16 fixed point, where 0x10000 is 1. With a slant of 0.2, a point 10
        // pixels above the baseline moves 2 pixels to the right.
        FT_Matrix lean{0x10000, std::lround(style.slant * 0x10000), 0, 0x10000};
        FT_Glyph_Transform(glyph, &lean, nullptr);
    }
    if (style.weight > 0) {
        FT_Stroker stroker = nullptr;
        FT_Stroker_New(Library(), &stroker);
        FT_Stroker_Set(stroker, std::lround(style.weight * pixels * Fixed), FT_STROKER_LINECAP_ROUND,
            FT_STROKER_LINEJOIN_ROUND, 0);
        // Replaces the glyph with its outer border and frees the old one. This comes after the
        // slant, so that the added weight is equally thick on all sides.
        FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
        FT_Stroker_Done(stroker);
    }
    FT_Vector origin{std::lround(shift * Fixed), 0};
    // On success, this frees the outline and puts the bitmap glyph in its place. On failure, the
    // outline is still there and has to be freed.
    if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &origin, true) != 0) {
        FT_Done_Glyph(glyph);
        return {};
    }
    const auto* bitmap = reinterpret_cast<FT_BitmapGlyph>(glyph);
    // The rim moves the corner one pixel left and one up. The pixels must be copied before the
    // glyph is freed.
    Picture picture{CoverToTexture(bitmap->bitmap),
        {static_cast<float>(bitmap->left - Rim), static_cast<float>(bitmap->top + Rim)}};
    FT_Done_Glyph(glyph);
    return picture;
}

}  // namespace stage
