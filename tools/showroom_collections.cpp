// Every kind of collection: empty, half full, complete, and another player's.
#include "game/catalogue/collection.h"
#include "game/collections/collection_feature.h"
#include "tests/game/collections/sample_collections.h"
#include "tools/showroom_game.h"

namespace Showroom {

using namespace Engine;

// Adds a button for each pair of a sample collection and a state of holdings once the guest is in
// the lobby. Pressing one opens the popup of that collection.
class CollectionsTable final : public PlayedGame {
    void OnSignedIn() override {
        InstallSampleCollections(*GetFeature<GameContentFeature>());
        // The number of the holdings picks the row, so SampleHoldings may only have the values 0,
        // 1 and 2. These names must match rows of the panel in PlayedGame.
        constexpr const char* Rows[] = {"Round", "Bonuses", "Rides"};
        for (const SampleCollection& sample : SampleCollections)
            stage::ForEachEnumerator<SampleHoldings>([&](SampleHoldings holdings, std::string_view name) {
                AddButton(
                    std::string(name) + " " + std::to_string(sample.Id) + ": " + stage::EnumName(sample.Kind),
                    [this, &sample, holdings] { Show(sample, holdings); }, Rows[static_cast<int>(holdings)]);
            });
        AddButton("Mine or a friend's", [this] { _isMine = !_isMine; });
    }

    void Show(const SampleCollection& sample, SampleHoldings holdings) {
        const auto collections = GetFeature<CollectionFeature>();
        // Relies on OnSignedIn having installed the samples before it added the buttons; the
        // result isn't checked.
        const GameContentCollection& collection = *collections->TryGetCollection(sample.Id);
        collections->ShowCollectionPopup(collection, HoldingsOf(collection, holdings), _isMine);
    }

    // Read when a popup opens, so the switch affects the next popup and not one already on the
    // screen.
    bool _isMine = true;
};

const Door collections{"Collections", [](ServiceResolver&) {}, EnterGame<CollectionsTable>};

}  // namespace Showroom
