#pragma once
#include <ranges>

#include "PLATFORM/system/Progress.h"

namespace platform {

// A loop that shows its progress and that the user may stop, which throws Progress::Stopped and so takes the command
// back. The items must outlive the loop.
//
//     for (const Punkt& point : Stepping("Zapis punktów", points)) ...
template <std::ranges::sized_range Items>
class Stepping {
public:
    Stepping(QString title, const Items& items) : fItems(items), fProgress(std::move(title), std::ssize(items)) {}
    Stepping(QString title, const Items&& items) = delete;

    struct Iterator {
        std::ranges::iterator_t<const Items> at;
        Progress* progress;
        decltype(auto) operator*() const {
            progress->Step();
            return *at;
        }
        void operator++() { ++at; }
        bool operator==(const Iterator&) const = default;
    };
    Iterator begin() { return {fItems.begin(), &fProgress}; }
    Iterator end() { return {fItems.end(), &fProgress}; }

private:
    const Items& fItems;
    Progress fProgress;
};

}  // namespace platform
