#include "APPS/Fieldor/areas/terrain/windows/TerrainViewDialog.h"

#include <QBuffer>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <numbers>

#include "APPS/Fieldor/areas/terrain/windows/VolumeTexts.h"
#include "APPS/Fieldor/core/services/windows/DrawingPrinter.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Icons.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace fieldor {
namespace {

constexpr double kStep = std::numbers::pi / 18;
constexpr double kSmallest = 0.01, kLargest = 1e9;  // metres, of what can be shown

double LongerSide(const QRectF& extent) { return std::max(extent.width(), extent.height()); }

}  // namespace

TDlg3D::TDlg3D(Session& session, terrain::TTriangulation surface)
    : fSession(session),
      Triangulation(std::move(surface)),
      fRising(Triangulation.Trojkaty),
      SkalaHEd(new QLineEdit(u"10"_s)),
      PrintImg(new QWidget) {
    setObjectName(u"Dlg3D"_s);
    setWindowTitle(u"Trójwymiarowy model terenu"_s);
    std::ranges::stable_sort(fRising, {}, [&](const terrain::Trojkat& t) { return Triangulation.Centroid(t).z; });
    PrintImg->setObjectName(u"PrintImg"_s);
    PrintImg->setMinimumSize(320, 240);
    PrintImg->installEventFilter(this);

    auto* side = new QVBoxLayout;
    side->addWidget(MakeTurning());
    side->addWidget(MakeScale());
    side->addStretch();
    const auto add = [side](const QString& name, const QString& caption) {
        auto* button = new QPushButton(caption);
        button->setObjectName(name);
        side->addWidget(button);
        return button;
    };
    platform::OnClick(add(u"PrintBtn"_s, u"&Drukuj"_s), [this] { Print(); });
    platform::OnClick(add(u"BitBtn1"_s, u"&Zapisz"_s), [this] { Save(); });
    SetResultOf(add(u"CloseBtn"_s, u"&Zamknij"_s), platform::ModalResult::Cancel);

    auto* all = new QHBoxLayout(this);
    all->addWidget(PrintImg, 1);
    all->addLayout(side);
    resize(860, 560);
    InitCalcForm(session, *this);
    OnShow = [this] { Redraw(); };
}

QWidget* TDlg3D::MakeTurning() {
    const struct {
        const char *name, *icon;
        int row, column, turn, tilt;
    } arrows[] = {{"SpeedButton1", "up", 0, 1, 0, 1},
                  {"SpeedButton2", "down", 2, 1, 0, -1},
                  {"SpeedButton3", "left", 1, 0, -1, 0},
                  {"SpeedButton4", "right", 1, 2, 1, 0}};
    auto* group = new QGroupBox(u"Obracanie"_s);
    auto* cross = new QGridLayout(group);
    for (const auto& arrow : arrows) {
        auto* button = new platform::SpeedButton(QString::fromLatin1(arrow.name), {}, {}, [this, arrow] {
            fTurn += arrow.turn, fTilt += arrow.tilt;
            Redraw();
        });
        platform::ShowIconAlone(*button, arrow.icon);
        cross->addWidget(button, arrow.row, arrow.column);
    }
    return group;
}

QWidget* TDlg3D::MakeScale() {
    SkalaHEd->setObjectName(u"SkalaHEd"_s);
    SkalaHEd->setMaximumWidth(80);
    connect(SkalaHEd, &QLineEdit::editingFinished, this, [this] {
        if (!SkalaHEd->isModified()) return;
        SkalaHEd->setModified(false);
        platform::Guard([this] { Redraw(); });
    });
    auto* group = new QGroupBox(u"Przeskalowanie H"_s);
    auto* row = new QHBoxLayout(group);
    row->addWidget(new QLabel(u"x"_s));
    row->addWidget(SkalaHEd, 1);
    return group;
}

void TDlg3D::Redraw() {
    skalaH = terrain::NumberIn(SkalaHEd->text());
    PrintImg->update();
    if (Triangulation.Punkty.empty()) return;
    const double size = LongerSide(Projected().boundingRect());
    if (size < kSmallest) Prompts::The().Tell(u"Zbyt duże powiększenie !"_s, Prompts::Icon::Error);
    if (size > kLargest) Prompts::The().Tell(u"Zbyt duże oddalenie !"_s, Prompts::Icon::Error);
}

// Metres to the right and down from the first point.
QPolygonF TDlg3D::Projected() const {
    const double alfa_horiz = std::numbers::pi + fTurn * kStep, alfa_vert = -std::numbers::pi / 4 + fTilt * kStep;
    const double sinH = std::sin(alfa_horiz), cosH = std::cos(alfa_horiz);
    const double sinV = std::sin(alfa_vert), cosV = std::cos(alfa_vert);
    QPolygonF projected;
    for (const terrain::TerrainPoint& p : Triangulation.Punkty) {
        const terrain::TerrainPoint& first = Triangulation.Punkty.front();
        const double x = p.x - first.x, y = p.y - first.y, z = skalaH * (p.z - first.z);
        projected << QPointF(-(y * cosH + x * sinH), -z * cosV - (x * cosH - y * sinH) * sinV);
    }
    return projected;
}

QImage TDlg3D::Picture() const {
    constexpr int kMargin = 12;  // pixels
    QImage picture(PrintImg->size(), QImage::Format_RGB32);
    picture.fill(Qt::white);
    const QPolygonF projected = Projected();
    const QRectF extent = projected.boundingRect();
    if (LongerSide(extent) >= kSmallest && LongerSide(extent) <= kLargest) {
        const double scale = 1 / std::max(extent.width() / (picture.width() - 2 * kMargin),
                                          extent.height() / (picture.height() - 2 * kMargin));
        const auto pixel = [&](int i) {
            return ((projected[i] - extent.center()) * scale).toPoint() + picture.rect().center();
        };
        QPainter canvas(&picture);
        canvas.setPen(Qt::black);
        canvas.setBrush(Qt::white);
        for (const terrain::Trojkat& t : fRising) {
            const QPoint corners[] = {pixel(t.a), pixel(t.b), pixel(t.c)};
            canvas.drawConvexPolygon(corners, 3);
        }
    }
    return picture.convertToFormat(QImage::Format_Mono, Qt::ThresholdDither);
}

bool TDlg3D::eventFilter(QObject* watched, QEvent* event) {
    if (watched != PrintImg || event->type() != QEvent::Paint) return Form::eventFilter(watched, event);
    QPainter(PrintImg).drawImage(0, 0, Picture());
    return true;
}

void TDlg3D::Print() {
    constexpr char kFailed[] = "Drukowanie nie powiodło się";
    const platform::BusyCursor busy;
    const QImage picture = Picture();
    QPrinter& printer = fSession.The<DrawingPrinter>();
    QPainter canvas;
    if (!canvas.begin(&printer)) throw std::runtime_error(kFailed);
    canvas.setWorldTransform({});
    const QSize room = canvas.viewport().size() - QSize(30, 30);
    canvas.drawImage(QRect(QPoint(10, 10), picture.size().scaled(room, Qt::KeepAspectRatio)), picture);
    if (!canvas.end() || printer.printerState() == QPrinter::Error) throw std::runtime_error(kFailed);
}

void TDlg3D::Save() {
    Prompts::FileQuestion question{
        .title = u"Zapisz jako"_s, .filter = u"Bitmapy (*.bmp);;Wszystkie pliki (*)"_s, .extension = u"bmp"_s};
    const auto file = AskFileToSave(fSession, question);
    if (!file) return;
    QBuffer bytes;
    Picture().save(&bytes, "BMP");
    terrain::OrFail(platform::WriteFile(*file, bytes.data()));
}

}  // namespace fieldor
