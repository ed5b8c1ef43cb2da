#include "APPS/Fieldor/sketch/SketchCalls.h"

#include <algorithm>
#include <array>

namespace fieldor {
namespace {

template <class... Fields>
std::optional<std::array<double, sizeof...(Fields)>> Values(const Fields&... fields) {
    const std::array values{fields.Number()...};
    if (std::ranges::any_of(values, [](const auto& v) { return !v; })) return {};
    std::array<double, sizeof...(Fields)> numbers;
    std::ranges::transform(values, numbers.begin(), [](const auto& v) { return *v; });
    return numbers;
}

KnownSketchEditor::Maker& Editor() {
    static KnownSketchEditor::Maker maker;
    return maker;
}

}  // namespace

void SketchCalls::LineXY(const Field& x1, const Field& y1, const Field& x2, const Field& y2, const QString& txt) {
    if (const auto v = Values(x1, y1, x2, y2)) Line((*v)[0], (*v)[1], (*v)[2], (*v)[3], txt);
}

void SketchCalls::PktXY(const Field& name, const Field& x, const Field& y, int typ) {
    if (const auto v = Values(x, y)) Pkt(name.Text(), (*v)[0], (*v)[1], 0, typ);
}

void SketchCalls::LukXY(const Field& xc, const Field& yc, const Field& xl, const Field& yl, const Field& xp,
                        const Field& yp, const QString& txt) {
    if (const auto v = Values(xc, yc, xl, yl, xp, yp)) Luk((*v)[0], (*v)[1], (*v)[2], (*v)[3], (*v)[4], (*v)[5], txt);
}

void SketchCalls::OkragXY(const Field& xc, const Field& yc, const Field& R) {
    if (const auto v = Values(xc, yc, R)) Okrag((*v)[0], (*v)[1], (*v)[2]);
}

KnownSketchEditor::KnownSketchEditor(Maker maker) : fBefore(std::exchange(Editor(), std::move(maker))) {}
KnownSketchEditor::~KnownSketchEditor() { Editor() = std::move(fBefore); }
const KnownSketchEditor::Maker& KnownSketchEditor::Now() { return Editor(); }

}  // namespace fieldor
