#include "COMMON/CAD/tools/Chain.h"

#include <algorithm>

#include "COMMON/CAD/tools/SamePlaces.h"

namespace cad {
namespace {

// The segments keep their bulges, which now turn the other way.
void Reverse(ChainLink& link) {
    std::ranges::reverse(link);
    for (std::size_t i = 0; i + 1 < link.size(); ++i) link[i].Bulge = -link[i + 1].Bulge;
    link.back().Bulge = 0;
}

std::vector<SamePlaces::Place> EndsOf(const std::vector<ChainLink>& links) {
    std::vector<SamePlaces::Place> ends;
    for (const ChainLink& link : links) {
        ends.push_back({link.front().Point});
        ends.push_back({link.back().Point});
    }
    return ends;
}

}  // namespace

std::deque<ChainVertex> JoinChain(std::vector<ChainLink> links) {
    const SamePlaces ends(EndsOf(links));
    std::deque<ChainVertex> chain(links.front().begin(), links.front().end());
    std::vector<bool> isJoined(links.size());
    isJoined[0] = true;

    const auto touches = [&](int i, const TCadPoint3D& end) {
        return SameCadPoint3D(links[i].front().Point, end) || SameCadPoint3D(links[i].back().Point, end);
    };
    // The links are gone through in their order, again and again.
    const auto nextFrom = [&](int start) {
        int next = -1;
        for (const TCadPoint3D& end : {chain.front().Point, chain.back().Point}) {
            const int found =
                ends.First({end}, [&](int k) { return k / 2 >= start && !isJoined[k / 2] && touches(k / 2, end); });
            if (found >= 0 && (next < 0 || found / 2 < next)) next = found / 2;
        }
        return next;
    };

    int last = 0;
    for (std::size_t count = 1; count < links.size(); ++count) {
        int next = nextFrom(last);
        if (next < 0) next = nextFrom(0);
        if (next < 0) return {};
        ChainLink& link = links[next];
        const bool goesToEnd = touches(next, chain.back().Point);
        const TCadPoint3D joint = goesToEnd ? chain.back().Point : chain.front().Point;
        const bool beginsThere = SameCadPoint3D(link.front().Point, joint);
        if (beginsThere != goesToEnd) Reverse(link);
        if (goesToEnd) {
            chain.back().Bulge = link.front().Bulge;
            chain.insert(chain.end(), link.begin() + 1, link.end());
        } else {
            chain.insert(chain.begin(), link.begin(), link.end() - 1);
        }
        isJoined[next] = true;
        last = next;
    }
    return chain;
}

}  // namespace cad
