/*
 * Picks the look of a square from the set of its daubed sides. Both functions walk the same kind
 * of table, which links a set of sides to a member of `PerNeighbours`, but they match differently:
 * objects accept the first entry that lies within the given sides, sprites need an equal set.
 */
#include "game/room/board/square_neighbours.h"

#include "stage/scene/object.h"
#include "stage/screen/texture.h"

namespace Engine {

namespace {

using Sides = SquareSidesPerNeighbours;

// The pointer to a member names a field without an instance, so one table serves every set of
// objects or sprites.
template <class T>
struct Entry {
    Sides sides;
    T PerNeighbours<T>::*member;
};

// Entries with more sides come first, so that the first match covers as many sides as possible.
template <class T>
constexpr Entry<T> Entries[] = {
    {Sides::AllSides, &PerNeighbours<T>::AllSides},
    {Sides::BottomLeftRight, &PerNeighbours<T>::BottomLeftRight},
    {Sides::TopBottomLeft, &PerNeighbours<T>::TopBottomLeft},
    {Sides::TopBottomRight, &PerNeighbours<T>::TopBottomRight},
    {Sides::TopLeftRight, &PerNeighbours<T>::TopLeftRight},
    {Sides::TopLeft, &PerNeighbours<T>::TopLeft},
    {Sides::TopRight, &PerNeighbours<T>::TopRight},
    {Sides::BottomLeft, &PerNeighbours<T>::BottomLeft},
    {Sides::BottomRight, &PerNeighbours<T>::BottomRight},
    {Sides::LeftRight, &PerNeighbours<T>::LeftRight},
    {Sides::TopBottom, &PerNeighbours<T>::TopBottom},
    {Sides::Top, &PerNeighbours<T>::Top},
    {Sides::Bottom, &PerNeighbours<T>::Bottom},
    {Sides::Left, &PerNeighbours<T>::Left},
    {Sides::Right, &PerNeighbours<T>::Right},
    {Sides::None, &PerNeighbours<T>::None},
};

// True if `some` adds no bit to `all`. With `all` 0110, `some` 0010 leaves 0110 and fits, while
// 0001 gives 0111 and doesn't.
bool Contains(Sides all, Sides some) { return (all | some) == all; }

}  // namespace

void ActivateGOPerNeighbours(SquareGOPerNeighbours& objects, SquareSidesPerNeighbours sides) {
    // Hide first: the search may choose the same object again, and hiding it afterwards would
    // leave the square without a look.
    if (objects.Active) objects.Active->Hide();
    for (const auto& entry : Entries<stage::Ref<stage::Object>>) {
        const auto& object = objects.*entry.member;
        // Objects that the template lacks are skipped, so the search goes on to entries with fewer
        // sides.
        if (!object || !Contains(sides, entry.sides)) continue;
        object->Show();
        objects.Active = object;
        return;
    }
}

const std::shared_ptr<const stage::Sprite>& GetSpritePerNeighbours(
    const SquareSpritesPerNeighbours& sprites, SquareSidesPerNeighbours sides) {
    // A missing image is returned as null, without trying fewer sides. The result refers into
    // `sprites`, which must outlive it.
    for (const auto& entry : Entries<std::shared_ptr<const stage::Sprite>>)
        if (entry.sides == sides) return sprites.*entry.member;
    return sprites.None;
}

}  // namespace Engine
