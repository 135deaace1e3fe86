#include "tests/framework/showroom_fixture.h"

namespace Showroom {

TEST_F(ShowroomTest, ListRemovesRowsAndTileOpensPrizes) {
    Press("Game widgets");
    EXPECT_TRUE(Sees("Rosalind"));
    Press("Greet");
    EXPECT_FALSE(Sees("Rosalind"));
    Press("Greet");
    Press("Greet");
    EXPECT_TRUE(Sees("Everybody is greeted"));
    SavePictures("game-widgets");
    // This presses the tile for prizes, which shows the first "Claim" on the screen.
    Press("Claim");
    EXPECT_TRUE(Sees("Your prizes"));
    PressBack();
    Press("Hall");
    EXPECT_TRUE(Sees("Gifts"));
}

}  // namespace Showroom
