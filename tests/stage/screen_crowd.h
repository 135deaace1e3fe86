// A busy screen: 300 pictures of one atlas and 60 labels, as full as any in the game.
#pragma once

#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

// Arranges the pictures in rows, with a label on every fifth one.
inline stage::Object& MakeCrowdedScreen() {
    using namespace stage;
    const auto sheet = std::make_shared<Texture>(512, 512, Pixel{255, 200, 40, 255});
    Object& screen = Object::Create("Screen");
    screen.Add<Canvas>();
    for (int i = 0; i < 300; ++i) {
        const float column = static_cast<float>(i % 25), row = static_cast<float>(i / 25);
        Object& object = Object::Create("Piece", &screen);
        object.GetRect()->SetAnchoredPosition({column * 78 - 936, row * 80 - 440});
        object.GetRect()->SetSize({74, 74});
        const Rect part{static_cast<float>(i % 8) * 64, static_cast<float>(i / 8 % 8) * 64, 64, 64};
        object.Add<Image>().SetSprite(std::make_shared<Sprite>("piece", sheet, part));
        if (i % 5 != 0) continue;
        Object& label = Object::Create("Label", &object);
        label.GetRect()->Stretch();
        Text& text = label.Add<Text>();
        text.SetText("No. " + std::to_string(i));
        text.SetFontSize(28);
    }
    return screen;
}
