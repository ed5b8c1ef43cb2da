#include "COMMON/CAD/standin/core/Copies.h"

#include <QHash>

namespace cad::standin {
namespace {

void Pair(const std::vector<Ref>& originals, const std::vector<Ref>& copies, QHash<QString, Ref>& byOriginal) {
    for (size_t i = 0; i < std::min(originals.size(), copies.size()); ++i) {
        byOriginal.insert(originals[i]->Handle(), copies[i]);
        Pair(originals[i]->parts, copies[i]->parts, byOriginal);
    }
}

}  // namespace

void FollowCopies(const std::vector<Ref>& originals, const std::vector<Ref>& copies) {
    QHash<QString, Ref> byOriginal;
    Pair(originals, copies, byOriginal);
    for (const Ref& copy : std::as_const(byOriginal))
        for (auto& [application, groups] : copy->xdata)
            for (Group& group : groups)
                if (const Ref meant = group.code == 1005 ? byOriginal.value(group.value.Text().toUpper()) : nullptr)
                    group.value = meant->Handle();
}

}  // namespace cad::standin
