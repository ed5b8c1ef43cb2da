#include "APPS/Morvel/strokes/tools/WholeDrawing.h"

#include "APPS/Morvel/base/HostCommand.h"
#include "COMMON/CAD/bridge/Placing.h"
#include "PLATFORM/system/Stepping.h"

using namespace Qt::StringLiterals;

namespace morvel {

void DrawWhole(const std::optional<QString>& group, const std::function<void()>& draw) {
    AllOrNothing drawing;
    try {
        const HostBatch batch(group);
        draw();
    } catch (const platform::Abort&) {
        drawing.Keep();
        throw;
    }
    drawing.Keep();
}

void CheckPlaced(int result) {
    if (result <= 0) throw std::runtime_error("Program CAD nie narysował elementu.");
}

void PlaceStrokes(const Strokes& strokes) {
    for (const auto& [a, b] : platform::Stepping(u"Kreślenie wypełnienia"_s, strokes))
        CheckPlaced(cad::CadPlaceLine(a.Y, a.X, a.Z, b.Y, b.X, b.Z));
}

void DrawFill(const Strokes& strokes, const QString& group) {
    if (!strokes.empty()) DrawWhole(HostBatch::Fill(group), [&] { PlaceStrokes(strokes); });
}

}  // namespace morvel
