#pragma once
#include "APPS/Fieldor/network/adjustment/MeasuredAngles.h"

// Whether the angles around the loops of a plane network add up.
namespace fieldor {

// The points of a network, joined where one was seen from the other.
class TGraf {
public:
    using Loop = QStringList;  // its points in their order

    void dopiszLuk(const QString& nr1, const QString& nr2);
    std::vector<Loop> FindCykle();  // so many that each joint of a loop lies on one of them

private:
    int VertexIndex(const QString& name);
    void VisitVertex(int v);

    std::vector<std::vector<int>> lista;  // neighbours, the newest first
    QStringList numery;
    QHash<QString, int> fIndex;
    std::vector<int> WGN;   // in which order the search came to them; 0: not yet
    std::vector<int> stos;  // the way that it has come
    int num = 0;
    std::vector<Loop> fLoops;
};

struct LoopClosure {
    Angle sum, misclosure;  // mean nothing where angles are missing
    QStringList missing;    // that nobody measured: "station left right"
};
// A loop may be walked with its inner or its outer angles.
LoopClosure CloseLoop(const MeasuredAngles& angles, const TGraf::Loop& loop);

void CheckNetworkLoops(Session& session);

}  // namespace fieldor
