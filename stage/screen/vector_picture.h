// A picture in shapes: an SVG file, crisp at any size. A few attributes of its own stand in the <svg> tag:
//
//     data-border="40"        frame of a nine-slice: one number, or left, right, top and bottom
//     data-bleed="24"         how far the picture reaches beyond the rectangle it fills; room for its shadow
//     data-detail="256"       a soft shape, which needs no more pixels than this on its longer side
//     data-shadow="0 8 12 40" a soft shadow: right, down, blur, strength in percent
//
// "$name" stands for a colour of the theme, or one of those given when it is read.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "stage/screen/texture.h"

namespace stage {

class VectorPicture {
public:
    using Colors = std::map<std::string, std::string, std::less<>>;
    // Nothing, and a line in the log, when the text is no such picture.
    static std::shared_ptr<const VectorPicture> Parse(std::string svg, const Colors& colors, const std::string& name);

    std::uint32_t Id() const { return _id; }
    // The whole picture, bleed and all.
    Vector2 Size() const { return _size; }
    const Border& Frame() const { return _frame; }
    float Bleed() const { return _bleed; }

    // The density at which it is drawn when this one is wished for: no side gets longer than a page of pictures.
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
