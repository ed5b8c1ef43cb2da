/*
 * Turns the records of a drawing into figures whose pieces hold placed coordinates, colours,
 * dashes and hatch lines, so that painting no longer needs the drawing. The Scene constructor goes
 * through the entities, shares unchanged figures with the scene before and has FigureMaker build
 * the others. FigureMaker descends through parts and blocks, handing down placement, layer,
 * linetype and colour as Surroundings. It also notes the table entries it looked up, because a
 * change in one of them makes the old figures unusable.
 */
#include "APPS/StandIn/window/Scene.h"

#include "COMMON/CAD/codes/Colors.h"

namespace cad::standin {
namespace {

constexpr int kColorByBlock = 0, kColorByLayer = 256, kDeepestBlock = 8;
constexpr QRgb kWhite = 0xFFFFFFFF;

// MicroStation's line styles 1 to 7, in pixels.
const QList<double> kNumberedStyles[] = {
    {-1, -4}, {-6, -4}, {-14, -5}, {-9, -4, -1, -4}, {-3, -4}, {-8, -3, -1, -3, -1, -3}, {-11, -3, -4, -3}};

// What a record takes from the block or cell in which it stands.
struct Surroundings {
    Affine placement;
    QString layer = "0", linetype;
    QRgb color = kWhite;
    int depth = 0;
};

// A missing entry counts as 0, so its later appearance is noticed as a change.
size_t FingerprintOf(const Ref& entry) { return entry ? entry->Fingerprint() : 0; }

// Entries are noted for the scene as a whole, not per figure, so one changed layer or block means
// that all figures are made anew.
bool AreUnchanged(const UsedEntries& used, const Drawing& drawing) {
    for (const auto& [key, fingerprint] : used.asKeyValueRange())
        if (FingerprintOf(drawing.Entry(key.first, key.second)) != fingerprint) return false;
    return true;
}

// Makes figures one after another, all noting into the same fUsed. A new table lookup that affects
// the look has to go through Entry(), or figures would be kept after that entry changed.
class FigureMaker {
public:
    FigureMaker(const Drawing& drawing, Family family, UsedEntries& used)
        : fDrawing(drawing), fUsed(used), fIsUstn(family == Family::Ustn) {}

    Figure Make(const Record& entity) {
        // A record that threw halfway leaves its pieces in fFigure; they are dropped here.
        fFigure = {};
        Add(entity, {});
        return std::move(fFigure);
    }

private:
    Ref Entry(const QString& table, const QString& name) const {
        const Ref entry = fDrawing.Entry(table, name);
        if (!fUsed.contains({table, name})) fUsed.insert({table, name}, FingerprintOf(entry));
        return entry;
    }

    void Add(const Record& record, const Surroundings& outer) {
        // Comes before the visibility test so that the layer is noted for hidden records too.
        const Surroundings own = Within(record, outer);
        // In a block, a record on layer "0" takes the layer of the insert, and then a failed test
        // of its own is ignored. With the insert on "ROADS", own.layer is "ROADS" and not "0", so
        // the record is still drawn.
        if (!IsVisible(fDrawing, record) && (!outer.depth || own.layer == record.Get(8).Text())) return;
        AddOwnPiece(record, own);
        for (const Ref& part : record.parts)
            if (part->kind != u"VERTEX") Add(*part, own);
        // The limit also ends a block that contains itself, after eight levels.
        if (record.kind == u"INSERT" && outer.depth < kDeepestBlock) AddBlock(record, own);
    }

    void AddBlock(const Record& insert, Surroundings inner) {
        const Ref block = Entry(u"BLOCK"_qs, insert.Name());
        // An insert whose block is missing is shown as a dot at its insertion point.
        if (!block) return AddOwnPiece({"POINT", {{10, ValueOf(insert.PointAt(10))}}}, inner);
        // The order matters: the block is first placed by its own insert, then by whatever
        // surrounds that insert.
        inner.placement = PlacementOf(insert, *block).Then(inner.placement);
        ++inner.depth;
        for (const Ref& part : block->parts)
            if (part->kind != u"ATTDEF") Add(*part, inner);
    }

    // The surroundings come in as a copy, so what a record sets holds for itself and what is
    // inside it, not for its neighbours.
    Surroundings Within(const Record& record, Surroundings outer) const {
        if (const QString name = record.Get(8, "0").Text(); name != u"0") outer.layer = name;
        const Ref found = Entry(u"LAYER"_qs, outer.layer);
        const Record& layer = found ? *found : fNoLayer;

        const QString linetype = record.Get(6, "ByLayer").Text().toUpper();
        if (linetype != u"BYBLOCK") outer.linetype = linetype == u"BYLAYER" ? layer.Get(6).Text() : linetype;
        const int color = record.Get(62, kColorByLayer).Int();
        // A true colour in group 420 wins over the index in 62. An index of 256 or below 0 takes
        // the layer's colour, whose own sign is dropped because in DXF a negative one marks a
        // layer that is off. Index 0 within a block matches no branch, so the colour of the insert
        // stays: a red insert gives a red part.
        if (!record.Get(420).IsEmpty())
            outer.color = QRgb(record.Get(420).Int()) | 0xFF000000;
        else if (color == kColorByLayer || color < 0)
            outer.color = ColorOf(std::abs(layer.Get(62, 7).Int()), kAciPalette);
        else if (color != kColorByBlock || (fIsUstn && !outer.depth))  // outside of a definition its 0 is white
            outer.color = ColorOf(color, fIsUstn ? kUstnPalette : kAciPalette);
        return outer;
    }

    // Black and the darkest colours could not be seen on the background.
    static QRgb ColorOf(int index, const Palette& palette) {
        const TColor color = palette[index & 0xFF];
        const QRgb rgb = color ? SwapRedBlue(color) | 0xFF000000 : kWhite;
        // Pure blue has a grey value of 39, below 60, and so becomes 0x4060FF.
        return qGray(rgb) >= 60 ? rgb : qRgb(qRed(rgb) | 0x40, qGreen(rgb) | 0x60, qBlue(rgb) | 0x60);
    }

    void AddOwnPiece(const Record& record, const Surroundings& in) {
        Piece piece{.color = in.color};
        for (const Outline& outline : OwnOutlinesOf(record)) {
            const std::vector<Point> vertices = ChordsOf(outline);
            QPolygonF& line = piece.lines.emplace_back();
            line.reserve(std::ssize(vertices));
            for (const Point& vertex : vertices) {
                const Point point = in.placement(vertex);
                line << QPointF(point.x, point.y);
                // The box starts as the first point. A figure without points has none and is left
                // out of painting, extent and selection.
                if (!fFigure.box) fFigure.box = Box{point, point};
                fFigure.box->Add(point);
            }
        }
        // The painter reads the first point of the first line unchecked, so a piece without one
        // must not be stored.
        if (piece.lines.empty() || piece.lines.front().isEmpty()) return;
        if (IsText(record)) {
            TextFrame frame = FrameOf(record);
            frame.placement = frame.placement.Then(in.placement);
            piece.kind = Piece::Text;
            piece.text = std::make_shared<TextFrame>(std::move(frame));
            piece.isMasked = record.Get(90, 0).Int() & 1;
        } else if (record.kind == u"HATCH" || record.kind == u"SOLID") {
            piece.kind = Piece::Area;
            // A nonzero group 70 marks a solid hatch; its list of lines stays empty, which the
            // painter takes as solid.
            if (record.kind == u"HATCH" && !record.Get(70, 0).Int()) piece.hatch = HatchOf(record, in.placement);
        } else {
            constexpr int kWeightPerPixel = 25;
            piece.kind = record.kind == u"POINT" ? Piece::Dot : Piece::Line;
            // Group 370 is in hundredths of a millimetre: 50 gives 2 pixels. Thin lines and the
            // negative special values end at 1.
            piece.width = std::clamp(record.Get(370, 0).Int() / kWeightPerPixel, 1, 8);
            piece.dashes = DashesOf(in.linetype, record.Get(48, 1.0).Number() * fDrawing.variables["LTSCALE"].Number());
        }
        fFigure.pieces.push_back(std::move(piece));
    }

    // In the table a stroke is positive, a gap negative and a dot 0.
    QList<double> DashesOf(const QString& linetype, double scale) const {
        // Strokes sit at even places and gaps at odd ones. 0.5, -0.25, 0, -0.25 gives 0.5, 0.25,
        // 0, 0.25; neighbours of the same sign are added together, and a leading gap gets a stroke
        // of 0 before it.
        QList<double> dashes;
        if (const Ref entry = Entry(u"LTYPE"_qs, linetype))
            for (const auto& [code, value] : entry->groups) {
                if (code != 49) continue;
                const bool isGap = value.Number() < 0;
                if (dashes.isEmpty() && isGap) dashes << 0;
                if (dashes.size() % 2 == isGap) dashes << 0;
                dashes.back() += std::abs(value.Number() * scale);
            }
        if (dashes.size() % 2) dashes << 0;
        // Style "3" picks index 2, but only if the table gave no dashes. A name that is no number
        // becomes -1, which as size_t is past the end, and the line stays solid.
        const auto style = size_t(linetype.toInt() - 1);
        return dashes.isEmpty() && style < std::size(kNumberedStyles) ? kNumberedStyles[style] : dashes;
    }

    // Each family of lines begins with group 53.
    static std::vector<HatchLines> HatchOf(const Record& hatch, const Affine& placement) {
        std::vector<HatchLines> families;
        for (const auto& [code, value] : hatch.groups) {
            if (code == 53) families.push_back({qDegreesToRadians(value.Number())});
            if (families.empty() || code < 43 || code > 46) continue;
            // Groups 43 and 44 are x and y of a point on the line, 45 and 46 those of the step to
            // the next.
            QPointF& point = code < 45 ? families.back().through : families.back().step;
            (code % 2 ? point.rx() : point.ry()) = value.Number();
        }
        const double spacing = hatch.Get(41, 1.0).Number();
        // Without a pattern the lines run at 45 degrees, with a step at right angles to them: a
        // spacing of 2 gives (-1.414, 1.414), which is 2 long.
        if (families.empty()) families.push_back({M_PI / 4, {}, {-spacing * M_SQRT1_2, spacing * M_SQRT1_2}});
        for (HatchLines& lines : families) {
            const Point through = placement({lines.through.x(), lines.through.y()});
            const Point step = placement({lines.step.x(), lines.step.y()});
            // The step is a distance and not a place, so the shift that the placement added is
            // taken off again.
            lines = {lines.radians + std::atan2(placement.yx, placement.xx),
                     {through.x, through.y},
                     {step.x - placement.shift.x, step.y - placement.shift.y}};
        }
        return families;
    }

    const Drawing& fDrawing;
    UsedEntries& fUsed;
    const Record fNoLayer;
    bool fIsUstn;
    Figure fFigure;
};

}  // namespace

Scene::Scene(const Drawing& drawing, Family family, const Scene& before) : fMarked(drawing.highlighted) {
    for (const Ref& entity : drawing.selection) fMarked << entity->handle;
    fLinetypeScale = drawing.variables["LTSCALE"].Number();

    QHash<qint64, std::shared_ptr<const Figure>> known;
    // The linetype scale is a variable and no table entry, so it is compared separately.
    if (fLinetypeScale == before.fLinetypeScale && AreUnchanged(before.fUsedEntries, drawing)) {
        // Figures taken over still depend on these entries, so the notes go with them.
        fUsedEntries = before.fUsedEntries;
        known.reserve(before.fFigures.size());
        for (const auto& figure : before.fFigures) known.insert(figure->handle, figure);
    }
    FigureMaker maker(drawing, family, fUsedEntries);
    for (const Ref& entity : drawing.entities) {
        const size_t fingerprint = entity->Fingerprint(/*withXData*/ false);
        std::shared_ptr<const Figure> figure = known.value(entity->handle);
        if (!figure || figure->fingerprint != fingerprint) {
            Figure made = platform::TryOr(Figure(), [&] { return maker.Make(*entity); });  // a faulty one is not seen
            made.handle = entity->handle;
            // A failed figure gets its fingerprint too, and is not tried again until something
            // changes.
            made.fingerprint = fingerprint;
            figure = std::make_shared<Figure>(std::move(made));
        }
        // The order of the drawing is kept, and with it which figure covers which. Sharing the
        // pointers lets LooksLike compare figures without looking into them.
        fFigures.push_back(std::move(figure));
    }
}

std::optional<Box> Scene::Extent() const {
    std::optional<Box> extent;
    for (const auto& figure : fFigures) {
        if (!figure->box) continue;
        if (!extent) extent = figure->box;
        extent->Add(figure->box->min);
        extent->Add(figure->box->max);
    }
    return extent;
}

std::vector<qint64> Scene::HandlesIn(const Box& box) const {
    std::vector<qint64> handles;
    for (const auto& figure : fFigures)
        if (figure->box && box.Holds(*figure->box)) handles.push_back(figure->handle);
    return handles;
}

}  // namespace cad::standin
