// Two places to be, and everything that can pop up in them: written as features write it. Tests walk through it, and
// tools/showroom shows it in a window.
#pragma once

#include <memory>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/client.h"
#include "stage/core/enum.h"

namespace Showroom {

enum class Place { Hall, Garden };
BOOST_DESCRIBE_ENUM(Place, Hall, Garden)
enum class Way { ToHall, ToGarden };
BOOST_DESCRIBE_ENUM(Way, ToHall, ToGarden)

struct Gift {
    std::string From;
};

class GiftFeature final : public Foundation::BaseFeature {
public:
    void ShowGift(Gift gift);
    // In front of the one that is open.
    void ShowGiftOnTop(Gift gift);
};

// Registers and starts what a client needs for its screens, and enters the hall.
class Client final : public Foundation::Client {
public:
    Client();
};

}  // namespace Showroom
