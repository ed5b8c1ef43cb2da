#include "APPS/Morvel/frames/FrameRun.h"

#include <QDir>
#include <QScopeGuard>
#include <cmath>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/frames/LongRun.h"
#include "APPS/Morvel/frames/References.h"
#include "APPS/Morvel/strokes/tools/WholeDrawing.h"
#include "COMMON/CAD/bridge/ActiveProperties.h"
#include "COMMON/CAD/bridge/DrawingFiles.h"
#include "COMMON/CAD/bridge/HostQueries.h"
#include "COMMON/CAD/bridge/Placing.h"
#include "COMMON/CAD/bridge/TextSettings.h"
#include "COMMON/CAD/codes/TextAlignment.h"
#include "COMMON/GisCommons/sheets/SheetNames.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using namespace cad;
using platform::Prompts;

namespace morvel::frames {
namespace {

enum Justification { kCentreTop = 7, kLeftMiddle = 9, kRightMiddle = 11, kLeftBottom = 12, kCentreBottom = 13 };

bool IsSameFile(const QString& a, const QString& b) { return QFileInfo::exists(a) && QFileInfo(a) == QFileInfo(b); }

// Gives each sheet a drawing of its own, made from the seed.
class SheetFiles {
public:
    SheetFiles(const FrameProject& project, const FileQuestions& questions)
        : fProject(project), fQuestions(questions) {}

    QString PathOf(const TFrameSheet& sheet, const QStringList& row, int number) const {
        QString name = row.value(SheetColumn::File).trimmed();
        if (name.isEmpty()) name = sheet.FromEmblem ? sheet.Emblem : sheet.Name;
        if (name.remove(u'"').isEmpty()) name = u"arkusz%1"_s.arg(number);
        QString extension = QFileInfo(fProject.SeedFile).suffix();
        if (extension.isEmpty()) extension = Bridge().IsUstn() ? u"dgn"_s : u"dwg"_s;
        if (QFileInfo(name).suffix() != extension) name += u'.' + extension;
        return platform::ExistingPath(QDir::cleanPath(QDir(fProject.GeRaWorkDir).absolutePath() + u'/' + name));
    }

    // False: the sheet is passed over.
    bool Open(const QString& path) {
        if (fProject.CreateNewFiles && MayReplace(path)) CopySeed(path);
        if (fProject.CreateNewFiles && IsSameFile(path, fProject.SeedFile)) return false;
        if (!QFileInfo::exists(path)) {
            const auto answer =
                Prompts::The().Ask("Nie znalazłem pliku " + path, Prompts::Buttons::OkAbort, Prompts::Icon::Warning);
            if (answer != Prompts::Answer::Ok) throw platform::Abort();
            return false;
        }
        if (CadSwitchDrawing(path) <= 0) throw std::runtime_error("Nie można otworzyć pliku " + path.toStdString());
        return true;
    }

private:
    bool MayReplace(const QString& path) {
        if (!QFileInfo::exists(path)) return true;
        if (fAnswer != FileQuestions::All)
            fAnswer = fQuestions.AskReplace("Czy na pewno chcesz zastąpić plik " + path + '?');
        if (fAnswer == FileQuestions::Abort) throw platform::Abort();
        return fAnswer != FileQuestions::No;
    }

    // The host would write its open drawing back over the copy.
    bool IsInUse(const QString& path) const {
        return IsSameFile(path, fProject.SeedFile) || IsSameFile(path, CadGetActiveFileName());
    }

    void CopySeed(const QString& path) const {
        while (IsInUse(path) || !platform::CopyFileWithDate(fProject.SeedFile, path))
            if (!QFileInfo::exists(path) || !fQuestions.AskRetry("Nie mogę zastąpić pliku " + path)) return;
        if (const auto writable = platform::ClearReadOnly(path); !writable)
            throw std::runtime_error(writable.error().toStdString());
    }

    const FrameProject& fProject;
    const FileQuestions& fQuestions;
    FileQuestions::Replace fAnswer = FileQuestions::Yes;
};

// Draws the frames, texts and lines of one sheet after another.
class SheetPainter {
public:
    SheetPainter(const FrameProject& project, LongRun& run) : fProject(project), fRun(run) {}

    void Draw(const TFrameSheet& sheet) {
        if (fProject.MultiFiles || !std::exchange(fHasSnapshot, true)) TakeSnapshot();
        const auto restore = qScopeGuard([this] { Try([this] { RestoreSnapshot(); }); });
        s = sheet;
        DrawFrames();
        if (fProject.Sketch) DrawSketch();
        if (!s.FromEmblem) s.Emblem = gis::MapSheetNamesInRectangle(s.Scale, s.X, s.Y, s.X + s.H, s.Y + s.W);
        for (const QStringList& row : fProject.Texts) DrawText(row);
        for (const QStringList& row : fProject.Lines) DrawLine(row);
    }

private:
    void TakeSnapshot() {
        if (CadGetActiveSettings(fActive) == 0)
            fActive = {.Weight = 0, .TextHeight = 1.8, .TextWidth = 1.8, .Alignment = kLeftBottom};
    }

    void RestoreSnapshot() const {
        CadSetActiveAngle(0);
        if (fActive.Level.isEmpty()) return;
        Use({});
        CadSetTextSize(fActive.TextHeight, fActive.TextWidth, -1);
        CadSetTextJustification(fActive.Alignment);
        UseFont({});
    }

    void UseInk(const Pen& pen) const {
        // With the star, a level that MicroStation reported by its number is taken as one.
        if (!pen.Layer.isEmpty() || !fActive.Level.isEmpty())
            CadSetActiveLayer(pen.Layer.isEmpty() ? u'*' + fActive.Level : pen.Layer);
        const double weight = pen.Weight.isEmpty() ? fActive.Weight : misc::StrToFloatLoose(pen.Weight);
        CadSetLineWeight(int(std::nearbyint(std::clamp(weight, -3.0, 31.0))));
        if (pen.Color.isEmpty())
            CadSetColorFromUstnIndex(fActive.Color);
        else
            CadSetColor(CadColorSpecToIndex(pen.Color));
    }

    void Use(const Pen& pen) const {
        UseInk(pen);
        if (const QString& style = pen.Style.isEmpty() ? fActive.LineStyle : pen.Style; !style.isEmpty())
            CadSetLineStyle(style);
    }

    void UseFont(const QString& own) const {
        if (const QString& font = own.isEmpty() ? fActive.Font : own; !font.isEmpty()) CadSetTextStyle(font);
    }

    void DrawRectangle(const Pen& pen, double X1, double Y1, double X2, double Y2) const {
        Use(pen);
        CheckPlaced(CadPlaceRectangle(X1, Y1, X2, Y2));
    }

    void DrawFrames() {
        if (fProject.MapRect) DrawRectangle(*fProject.MapRect, s.X, s.Y, s.X + s.H, s.Y + s.W);
        if (fProject.SheetRect)
            DrawRectangle(*fProject.SheetRect, s.X - s.MarginBottom, s.Y - s.MarginLeft, s.X + s.H + s.MarginTop,
                          s.Y + s.W + s.MarginRight);
        if (!fProject.Grid) return;
        Use(*fProject.Grid);
        for (const TCadVector3D& mark : CrossMarks(s)) {
            fRun.Step();
            PlaceStrokes({mark});
        }
    }

    // The sheet at a twentieth of its size, among the emblems of its neighbours.
    void DrawSketch() const {
        const double h = s.H / 20, w = s.W / 20, gap = s.Metres(2);
        double X = s.X + s.Metres(fProject.SketchX), Y = s.Y + s.Metres(fProject.SketchY);
        if (!s.FromEmblem) {  // its size is its own, and the frame around it too
            X = std::max(std::min(X, s.X + s.H + s.MarginTop - h), s.X - s.MarginBottom);
            Y = std::max(std::min(Y, s.Y + s.W + s.MarginRight - w), s.Y - s.MarginLeft);
        }
        DrawRectangle(*fProject.Sketch, X, Y, X + h, Y + w);
        if (!s.FromEmblem) return;
        CadSetActiveAngle(0);
        CadSetTextSize(s.Metres(3.5), s.Metres(3.5), -1);
        CadSetLineWeight(3);
        constexpr double kOutside = 0.01;
        LabelNeighbour(s.X + s.H + kOutside, s.Y + s.W / 2, kCentreBottom, X + h + gap, Y + w / 2);
        LabelNeighbour(s.X - kOutside, s.Y + s.W / 2, kCentreTop, X - gap, Y + w / 2);
        LabelNeighbour(s.X + s.H / 2, s.Y - kOutside, kRightMiddle, X + h / 2, Y - gap);
        LabelNeighbour(s.X + s.H / 2, s.Y + s.W + kOutside, kLeftMiddle, X + h / 2, Y + w + gap);
    }

    void LabelNeighbour(double inX, double inY, int justification, double X, double Y) const {
        const QString system = gis::SheetSystemName();
        const QString emblem = gis::MapSheetNameAtPoint(s.Scale, inX, inY);
        // The same coordinates may lie in another local system or zone; that gives no neighbour, nor renames the
        // system.
        const QString name = gis::SheetSystemName().section(u'/', 0, 0), zone = gis::SheetSystemName().section(u'/', 1);
        if (emblem.isEmpty() || !system.startsWith(name) || !s.Emblem.startsWith(zone)) {
            gis::SheetSystemName() = system;
            return;
        }
        CadSetTextJustification(justification);
        CheckPlaced(CadPlaceText(gis::StripCommonSheetPrefix(emblem, s.Emblem), X, Y, 0));
    }

    void UseTextSettings(const QStringList& row) const {
        using C = TextColumn;
        const double height = s.Metres(NumberIn(row, C::Height)), width = s.Metres(NumberIn(row, C::Width));
        const int alignment = AlignmentFromText(row.value(C::Alignment));
        UseInk({row.value(C::Layer), row.value(C::Weight), row.value(C::Color)});
        UseFont(row.value(C::Font));
        if (height > 0)
            CadSetTextSize(height, width > 0 ? width : height, -1);
        else
            CadSetTextSize(fActive.TextHeight, fActive.TextWidth, -1);
        CadSetTextJustification(alignment == kUnknownAlignment ? fActive.Alignment : alignment);
        CadSetActiveAngle(NumberIn(row, C::Rotation));
    }

    void DrawText(const QStringList& row) {
        using C = TextColumn;
        fRun.Step();
        const QString text = FillPlaceholders(row.value(C::Text), s, fProject.Constants, gis::SheetSystemName(),
                                              platform::Clock::The().Now().date());
        if (text.isEmpty()) return;
        if (const QString corner = row.value(C::Corner); QStringList{"LD", "LG", "PD", "PG"}.contains(corner))
            fCorner = corner;
        UseTextSettings(row);
        CheckPlaced(CadPlaceText(text, s.X + (fCorner[1] == u'G' ? s.H : 0) + s.Metres(NumberIn(row, C::X)),
                                 s.Y + (fCorner[0] == u'P' ? s.W : 0) + s.Metres(NumberIn(row, C::Y)), 0));
    }

    void DrawLine(const QStringList& row) {
        using C = LineColumn;
        fRun.Step();
        for (const int column : {C::X1, C::Y1, C::X2, C::Y2})
            if (row.value(column).trimmed().isEmpty()) return;
        const auto offset = [&](int column) { return s.Metres(NumberIn(row, column)); };
        Use({row.value(C::Layer), row.value(C::Weight), row.value(C::Color), row.value(C::Style)});
        CheckPlaced(
            CadPlaceLine(s.X + offset(C::X1), s.Y + offset(C::Y1), 0, s.X + offset(C::X2), s.Y + offset(C::Y2), 0));
    }

    const FrameProject& fProject;
    LongRun& fRun;
    TFrameSheet s;               // the one being drawn
    TCadActiveSettings fActive;  // as the user had them
    bool fHasSnapshot = false;
    QString fCorner = u"LD"_s;  // serves the texts that name none
};

}  // namespace

int KreslRamki(const FrameProject& project, const FileQuestions& questions) {
    HostCommand command(u"Generator ramek"_s, HostCommand::kPaletteStays);
    LongRun run(u"Trwa kreślenie ramek"_s, u"Tandem_br.tmp"_s, 0, 30);
    SheetFiles files(project, questions);
    SheetPainter painter(project, run);
    QStringList unknown, notAttached;
    int done = 0;
    for (int number = 1; const QStringList& row : project.Sheets) {
        run.Step();
        auto sheet = ReadSheet(project, row);
        if (!sheet) unknown << row.value(SheetColumn::Name).trimmed();
        if (sheet && project.MultiFiles) sheet->FilePath = files.PathOf(*sheet, row, number);
        ++number;
        if (project.MultiFiles) command.EndUndoStep();
        if (!sheet || (project.MultiFiles && !files.Open(sheet->FilePath))) continue;
        DrawWhole({}, [&] {
            if (project.Draw) painter.Draw(*sheet);
            if (!project.AttachReferences) return;
            for (const QStringList& reference : project.References) {
                run.Step();
                if (!AttachReference(project, *sheet, reference))
                    notAttached << reference.value(ReferenceColumn::File).trimmed();
            }
        });
        ++done;
    }
    for (auto& [problem, names] : {std::pair(u"Nie narysowano arkuszy o nieznanym godle i bez narożnika: "_s, &unknown),
                                   std::pair(u"Nie dołączono odnośników: "_s, &notAttached)}) {
        names->removeDuplicates();
        names->removeAll(QString());
        if (!names->isEmpty()) Prompts::The().Tell(problem + names->join(u", "), Prompts::Icon::Warning);
    }
    return done;
}

}  // namespace morvel::frames
