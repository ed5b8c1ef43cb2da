#include "APPS/Fieldor/network/adjustment/NetworkLoops.h"

#include <algorithm>
#include <numbers>

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {

int TGraf::VertexIndex(const QString& name) {
    const auto known = fIndex.constFind(name);
    if (known != fIndex.constEnd()) return *known;
    numery << name;
    lista.emplace_back();
    return fIndex[name] = int(lista.size()) - 1;
}

void TGraf::dopiszLuk(const QString& nr1, const QString& nr2) {
    const int a = VertexIndex(nr1), b = VertexIndex(nr2);
    const auto join = [this](int from, int to) {
        auto& neighbours = lista[size_t(from)];
        if (std::ranges::find(neighbours, to) == neighbours.end()) neighbours.insert(neighbours.begin(), to);
    };
    join(a, b);
    join(b, a);
}

std::vector<TGraf::Loop> TGraf::FindCykle() {
    num = 0;
    WGN.assign(lista.size(), 0);
    fLoops.clear();
    for (int v = 0; v < int(lista.size()); ++v)
        if (WGN[size_t(v)] == 0) VisitVertex(v);
    return std::move(fLoops);
}

void TGraf::VisitVertex(int v) {
    const int from = stos.empty() ? -1 : stos.back();
    stos.push_back(v);
    WGN[size_t(v)] = ++num;
    for (int w : lista[size_t(v)]) {
        if (WGN[size_t(w)] == 0) {
            VisitVertex(w);
        } else if (w != from && WGN[size_t(w)] < WGN[size_t(v)]) {
            Loop& loop = fLoops.emplace_back();
            for (auto at = stos.rbegin(); loop.isEmpty() || *std::prev(at) != w; ++at) loop << numery[*at];
        }
    }
    stos.pop_back();
}

LoopClosure CloseLoop(const MeasuredAngles& angles, const TGraf::Loop& loop) {
    const qsizetype n = loop.size();
    LoopClosure closure;
    for (qsizetype i = 0; i < n; ++i) {
        const QString &before = loop[i], &station = loop[(i + 1) % n], &next = loop[(i + 2) % n];
        if (const auto angle = angles.AngleBetween(station, before, next))
            closure.sum = closure.sum + *angle;
        else
            closure.missing << QStringList{station, before, next}.join(u' ');
    }
    const auto off = [&](qsizetype halfTurns) {
        return Angle::FromRadians(double(halfTurns) * std::numbers::pi) - closure.sum;
    };
    const Angle inner = off(n - 2), outer = off(n + 2);
    closure.misclosure = std::abs(inner.Radians()) > std::abs(outer.Radians()) ? outer : inner;
    return closure;
}

void CheckNetworkLoops(Session& session) {
    TMesg& mesg = session.Mesg();
    const MessageMode collecting(mesg, TMsgType::mtWsad);
    const MeasuredAngles angles(ReadPlaneObservations(session));
    TGraf graph;
    for (auto link = angles.Links().rbegin(); link != angles.Links().rend(); ++link) {
        graph.dopiszLuk(link->station, link->left);
        graph.dopiszLuk(link->station, link->right);
    }
    const auto text = [&](Angle angle) { return session.Format().FloatToStrAngle(angle); };
    for (const TGraf::Loop& loop : graph.FindCykle()) {
        mesg.msg(QStringLiteral("Oczko: ") + loop.join(u','));
        const LoopClosure closure = CloseLoop(angles, loop);
        for (const QString& angle : closure.missing) mesg.msg(QStringLiteral("Brak kąta: ") + angle);
        if (!closure.missing.isEmpty()) continue;
        mesg.msg(QStringLiteral("Suma kątów: %1 Ilość kątów %2").arg(text(closure.sum)).arg(loop.size()));
        mesg.msg(QStringLiteral("Odchyłka domknięcia: ") + text(closure.misclosure));
    }
}

}  // namespace fieldor
