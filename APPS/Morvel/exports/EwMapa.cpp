#include "APPS/Morvel/exports/EwMapa.h"

#include <set>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/exports/MapExport.h"
#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/Strings.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

using namespace exports;

const QString kTitle = u"Eksport do EWMAPA"_s;

// " 1.00000000000000E+0000"
QString Number(double value) {
    const QString text = QString::number(std::abs(value), 'E', 14);
    const qsizetype exponent = text.indexOf(u'E') + 2;
    return (value < 0 ? u'-' : u' ') + text.left(exponent) + text.mid(exponent).rightJustified(4, u'0');
}

QString Place(const TCadPoint3D& p) { return Number(p.Y) + u' ' + Number(p.X); }

QString Turn(const ICadModelRotatedEntity& entity) { return Number(2 * std::numbers::pi - entity.Get_Rotation()); }

// 1 to 9, row by row from the bottom left.
int Justification(int alignment) {
    static const QHash<int, int> codes{{1, 2},  {13, 2}, {2, 3}, {14, 3}, {9, 4},
                                       {10, 5}, {11, 6}, {6, 7}, {7, 8},  {8, 9}};
    return codes.value(alignment, 1);
}

// The records of the entities that one rule takes.
class Records {
public:
    Records(const TEWM_rule& rule, const QString& document, QStringList& lines)
        : fRule(rule), fDocument(document), fLines(lines) {}

    bool Take(const ICadModelEntity& entity) {
        const int type = entity.Get_EntityType();
        if (fRule.TypWarstwy == u'L' && (type == kPolyline || type == kPolyarc))
            Line(dynamic_cast<const ICadModelPolylineEntity&>(entity));
        else if (fRule.TypWarstwy == u'L' && (type == kArc || type == kCircle))
            Curve(dynamic_cast<const ICadModelCircleEntity&>(entity));
        else if (fRule.TypWarstwy == u'T' && type == kText)
            Text(dynamic_cast<const ICadModelTextEntity&>(entity));
        else if (fRule.TypWarstwy == u'S' && type == kSymbol &&
                 (fRule.Symbol.isEmpty() || fRule.Symbol == SymbolNameOf(entity)))
            Symbol(dynamic_cast<const ICadModelSymbolEntity&>(entity));
        else
            return false;
        return true;
    }

private:
    void Add(const QStringList& fields) {
        fLines << u"1 "_s + QString::number(fRule.Podwarstwa) + u' ' + fields.join(u' ') + u' ' + fDocument;
    }

    void AddArc(const TCadPoint3D& from, const TCadPoint3D& to, double radius, double sweep) {
        Add({u"21"_s, Place(from), Place(to), Number(sweep > 0 ? radius : -radius), u"0 1"_s});
    }

    // Two ends and a radius can't tell an arc from the rest of its circle, so a long one goes in halves.
    void AddArcs(const TCadPoint3D& from, const TCadPoint3D& to, const Arc& arc) {
        if (std::abs(arc.Sweep) <= std::numbers::pi + 1e-9) return AddArc(from, to, arc.Radius, arc.Sweep);
        const TCadPoint3D middle = arc.At(arc.Start + arc.Sweep / 2);
        AddArc(from, middle, arc.Radius, arc.Sweep);
        AddArc(middle, to, arc.Radius, arc.Sweep);
    }

    void Line(const ICadModelPolylineEntity& line) {
        const auto* polyarc = dynamic_cast<const ICadModelPolyarcEntity*>(&line);
        const Edges edges(line.Coordinates(), line.Get_Closed());
        for (int i = 0; i < edges.Count(); ++i)
            if (const auto arc = ArcFromBulge(edges.Start(i), edges.End(i), polyarc ? polyarc->GetBulge(i) : 0))
                AddArcs(edges.Start(i), edges.End(i), *arc);
            else
                Add({u"20"_s, Place(edges.Start(i)), Place(edges.End(i)), u"0 1"_s});
    }

    void Curve(const ICadModelCircleEntity& circle) {
        const auto* arc = dynamic_cast<const ICadModelArcEntity*>(&circle);
        if (!arc) return Add({u"22"_s, Place(circle.Get_InsertionPoint()), Number(circle.Get_Radius()), u"0 1"_s});
        AddArcs(arc->Get_StartPoint(), arc->Get_EndPoint(),
                {arc->Get_InsertionPoint(), arc->Get_Radius(), arc->Get_StartAngle(), arc->Get_SweepAngle()});
    }

    void Text(const ICadModelTextEntity& text) {
        constexpr int kUnderlined = 16, kWithLeader = 48;
        const auto leader = text.Get_Leader();
        const int marks = !leader ? 0 : leader->CoordinatesCount() == 2 ? kUnderlined : kWithLeader;
        QStringList fields{Place(text.Get_InsertionPoint()), Number(text.Get_Height()), Turn(text),
                           QString::number(Justification(text.Get_Alignment()) + marks)};
        if (marks == kWithLeader) fields << Place(leader->Coordinates().LastPoint());
        Add(fields << Quoted(text.Get_TextString()));
    }

    void Symbol(const ICadModelSymbolEntity& symbol) {
        Add({Place(symbol.Get_InsertionPoint()), Number(symbol.Get_XScale()), Turn(symbol), u"0"_s,
             Quoted(u'ţ' + fRule.NazwaSymbolu)});
    }

    const TEWM_rule& fRule;
    const QString& fDocument;
    QStringList& fLines;
};

// The lines of the file; none when no rule takes anything.
QStringList EwMapaLines(Untaken& untaken, const std::vector<TEWM_rule>& rules, const QString& document) {
    QStringList keys;
    QHash<QString, QStringList> groups;
    platform::Progress progress(kTitle, untaken.Count());
    for (const TEWM_rule& rule : rules) {
        const QString key = rule.Warstwa + (rule.TypWarstwy == u'L' ? u" 151"_s : u" 249"_s);
        Records records(rule, document, groups[key]);
        untaken.Offer(rule.Layer, [&](const ICadModelEntity& entity) {
            const bool isTaken = records.Take(entity);
            if (isTaken) progress.Step();
            return isTaken;
        });
        if (!groups[key].isEmpty() && !keys.contains(key)) keys << key;
    }
    if (keys.isEmpty()) return {};
    QStringList lines{u"mtTypExportu=2"_s, u"****"_s};
    for (const QString& key : keys) lines << key << groups[key] << u"**"_s;
    return lines;
}

}  // namespace

std::vector<TEWM_rule> EwMapaRules(const TCadObjTemplateBase& templates) {
    std::vector<TEWM_rule> rules, ofLabels;
    std::set<std::tuple<QString, QString, QChar>> known;
    const auto add = [&](const TEWM_rule& rule) {
        if (known.emplace(rule.Layer, rule.Symbol, rule.TypWarstwy).second) rules.push_back(rule);
    };
    for (const TCadObjTemplate& t : templates) {
        const QStringList fields = FieldsOfExtra(t.Extras, u"warstwa EwMapa"_s);
        if (fields.size() != 3 || fields[2].isEmpty()) continue;
        TEWM_rule rule{
            misc::UpperCasePolish(t.CadProperties.Layer), {}, fields[0], quint8(fields[1].toInt()), fields[2][0]};
        if (t.GeometryType == u"Symbol") {
            const QString own = misc::GetXDataValue(t.Extras, u"symbol EwMapa");
            rule.NazwaSymbolu = misc::UpperCasePolish(own.isEmpty() ? t.SymbolName : own);
            if (!rule.NazwaSymbolu.isEmpty()) rule.TypWarstwy = u'S';
        }
        if (rule.TypWarstwy == u'S') rule.Symbol = misc::UpperCasePolish(t.SymbolName);
        add(rule);
        if (HasTemplateTextHeight(t) && !t.TextCadProperties.Layer.isEmpty())
            ofLabels.push_back(
                {misc::UpperCasePolish(t.TextCadProperties.Layer), {}, rule.Warstwa, rule.Podwarstwa, u'T'});
    }
    // Labels go where their objects go, unless a template names a place for the texts of their layer.
    std::ranges::for_each(ofLabels, add);
    return rules;
}

QString EwMapaDocument(int kind, const QString& number) {
    const QString text = OneLine(number).trimmed();
    return text.isEmpty() ? u"_"_s : QString::number(kind) + u'#' + text;
}

void EwMapaExport(const QString& path, const QString& document) {
    const HostCommand command(kTitle, HostCommand::kPaletteStays);
    const Ref<ICadModelEntities> entities = ReadMap();
    if (!entities) return;
    Untaken untaken(*entities);
    const QStringList lines = EwMapaLines(untaken, EwMapaRules(Morvel().Templates()), document);
    if (lines.isEmpty()) return TellThatNothingWasTaken();
    WriteMapFile(path, lines);
    untaken.TellOfRest();
    command.Prompt(u"Zakończono."_s);
}

}  // namespace morvel
