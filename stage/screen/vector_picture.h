// A picture made of shapes: an SVG file, which is sharp at any size. Its <svg> tag may have a few attributes of our
// own:
//
//     data-border="40"        frame of a nine-slice: one number, or left, right, top and bottom
//     data-bleed="24"         how far the picture reaches beyond the rectangle it fills; room for its shadow
//     data-detail="256"       a soft shape, which needs no more pixels than this on its longer side
//     data-shadow="0 8 12 40" a soft shadow: right, down, blur, strength in percent
//
// "$name" stands for a colour of the theme, or for one that is passed to Parse.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "stage/screen/texture.h"

namespace stage {

class VectorPicture {
public:
    using Colors = std::map<std::string, std::string, std::less<>>;
    // Reads a picture from the text of an SVG file. If that has no valid viewBox, logs an error and returns null.
    static std::shared_ptr<const VectorPicture> Parse(std::string svg, const Colors& colors, const std::string& name);

    std::uint32_t Id() const { return _id; }
    // The size of the whole picture, including its bleed.
    Vector2 Size() const { return _size; }
    const Border& Frame() const { return _frame; }
    float Bleed() const { return _bleed; }

    // Returns the density at which the picture is drawn if `pixelsPerUnit` is requested. It is limited by the picture's
    // `data-detail`, or by 2,048 pixels on the longer side.
    float DensityFor(float pixelsPerUnit) const;
    Texture Draw(float pixelsPerUnit) const;

private:
    struct Shadow {
        Vector2 offset;
        float blur = 0;
        float strength = 0;
        Pixel color;
    };

    std::string _svg;
    std::uint32_t _id = 0;
    Vector2 _size;
    Border _frame;
    float _bleed = 0;
    float _detail = 0;
    Shadow _shadow;
};

}  // namespace stage
