/*
 * Runs libpng over bytes in memory and keeps a single unpacked line, always as four bytes per
 * pixel. The constructor reads the header and sets up the conversion, then At reads forward on
 * demand. Any library error jumps back into Begin or Read, which turns it into false, and after
 * that no more lines are read.
 */
#include "stage/screen/png_lines.h"

#include <algorithm>
#include <csetjmp>
#include <cstring>

namespace stage {

PngLines::PngLines(std::span<const std::byte> file) : _rest(file) {
    // The library reports errors with longjmp, so there must be no object with a destructor between it and setjmp.
    _png = png_create_read_struct(
        PNG_LIBPNG_VER_STRING, nullptr, [](png_structp png, png_const_charp) { png_longjmp(png, 1); },
        [](png_structp, png_const_charp) {});
    _info = _png ? png_create_info_struct(_png) : nullptr;
    _isGood = _info && Begin();
    if (_isGood) _line.resize(png_get_image_width(_png, _info));
}

PngLines::~PngLines() { png_destroy_read_struct(&_png, &_info, nullptr); }

bool PngLines::Begin() {
    // Each method that calls the library's reading functions sets its own return point, because a
    // jump into a method that has already returned is undefined.
    if (setjmp(png_jmpbuf(_png)) != 0) return false;
    png_set_read_fn(_png, this, [](png_structp png, png_bytep to, std::size_t size) {
        auto& rest = static_cast<PngLines*>(png_get_io_ptr(png))->_rest;
        if (size > rest.size()) png_error(png, "the file ends too early");
        std::memcpy(to, rest.data(), size);
        rest = rest.subspan(size);
    });
    png_read_info(_png, _info);
    const bool isUsual = png_get_bit_depth(_png, _info) == 8 &&
                         png_get_interlace_type(_png, _info) == PNG_INTERLACE_NONE &&
                         png_get_valid(_png, _info, PNG_INFO_gAMA | PNG_INFO_iCCP | PNG_INFO_cHRM) == 0;
    if (!isUsual) return false;
    png_set_expand(_png);
    png_set_gray_to_rgb(_png);
    png_set_add_alpha(_png, 255, PNG_FILLER_AFTER);
    png_read_update_info(_png, _info);
    // The library writes whole rows into _line, which has one Pixel per column. A longer row would
    // overrun it.
    return png_get_rowbytes(_png, _info) == png_get_image_width(_png, _info) * sizeof(Pixel);
}

bool PngLines::Read() {
    if (setjmp(png_jmpbuf(_png)) != 0) return false;
    png_read_row(_png, reinterpret_cast<png_bytep>(_line.data()), nullptr);
    return true;
}

Vector2 PngLines::Size() const {
    return {
        static_cast<float>(png_get_image_width(_png, _info)), static_cast<float>(png_get_image_height(_png, _info))};
}

const Pixel* PngLines::At(int y) {
    // Reads and overwrites all lines up to this one. A request for an earlier line returns the
    // current one.
    for (; _isGood && _next <= y; ++_next) _isGood = Read();
    return _line.data();
}

}  // namespace stage
