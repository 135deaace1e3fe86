// Reads the albums, with their sets and cards, from album.json.
#include "practice/album_text.h"
#include "practice/features/album_parts.h"
#include "practice/json_table.h"

namespace practice {

namespace {

using PlannedAlbum = AlbumPlan::Album;

// The ranks of the cards in a set, in order. Rank 5 is the rarest.
constexpr int Ranks[] = {1, 1, 1, 2, 2, 3, 3, 4, 5};

Album Read(Album::Kind kind, int index, const PlannedAlbum& plan) {
    Album album{.kind = kind, .index = index, .plan = plan, .sets = {}};
    for (const auto& written : plan.sets()) {
        // The reference is valid only until the next set is added, so it must not be kept beyond
        // this pass.
        Set& set = album.sets.emplace_back(Set{written.hri(), written.name(), written.level(), {}});
        for (const std::string& card : written.cards()) {
            const std::size_t space = card.find(' ');
            // Splits at the first space, so a name may contain more of them. The card's position
            // sets its rank: the first gets 1, the ninth 5. A set can therefore have at most nine
            // cards.
            set.cards.push_back({card.substr(0, space), card.substr(space + 1), Ranks[set.cards.size()], 0});
        }
        // Only the last card can be a trophy, and WinTrophy relies on that. A set needs at least
        // one card.
        set.cards.back().room = written.trophyroom();
    }
    return album;
}

}  // namespace

const std::vector<Album>& Albums() {
    // Built once, at the first call, and not changed afterwards, so pointers to albums, sets and
    // cards stay valid.
    static const std::vector<Album> albums = [] {
        const auto plan = ReadTable<AlbumPlan>("album.json", AlbumText);
        // The main album must stay first, because other code takes it with `Albums().front()`.
        std::vector<Album> read{Read(Album::Kind::Main, 0, plan.main())};
        for (int i = 0; i < plan.seasons_size(); ++i) read.push_back(Read(Album::Kind::Season, i, plan.seasons(i)));
        read.push_back(Read(Album::Kind::Weekend, 0, plan.weekend()));
        read.push_back(Read(Album::Kind::Event, 0, plan.event()));
        return read;
    }();
    return albums;
}

AlbumPlace FindCard(const std::string& hri) {
    for (const Album& album : Albums())
        for (const Set& set : album.sets)
            for (const AlbumCard& card : set.cards)
                if (card.hri == hri) return {&album, &set, &card};
    return {};
}

}  // namespace practice
