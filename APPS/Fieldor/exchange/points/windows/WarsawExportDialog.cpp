#include "APPS/Fieldor/exchange/points/windows/WarsawExportDialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QRegularExpression>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "APPS/Fieldor/exchange/points/PointLetters.h"
#include "APPS/Fieldor/exchange/points/windows/PointFileSteps.h"
#include "APPS/Fieldor/geodesy/ConvertCoords.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/Look.h"

namespace fieldor {

using namespace Qt::StringLiterals;
using platform::DataError;
using platform::ModalResult;

namespace {

const QString kExporting = u"Eksport punktów"_s;

constexpr struct {
    const char* caption;
    CoordSystem from, to;
} kTransformations[] = {
    {"Bez transformacji", {}, {}},
    {"Transformacja 2000->25", CoordSystem::Uklad2000, CoordSystem::Warszawa25},
    {"Transformacja 2000->75", CoordSystem::Uklad2000, CoordSystem::Warszawa75},
    {"Transformacja 25->2000", CoordSystem::Warszawa25, CoordSystem::Uklad2000},
    {"Transformacja 75->2000", CoordSystem::Warszawa75, CoordSystem::Uklad2000},
};

template <class Control>
Control* Named(const char* name, Control* control) {
    control->setObjectName(QString::fromLatin1(name));
    return control;
}

QComboBox* TypedList(const char* name, const QStringList& items) {
    auto* list = Named(name, new QComboBox);
    list->setEditable(true);
    list->addItems(items);
    return list;
}

// Numbers of works hold strokes: "123/2024".
QString AsFileName(QString text) { return text.replace(QRegularExpression(uR"([/\\:*?"<>|])"_s), u"_"_s); }

QDate Today() { return platform::Clock::The().Now().date(); }

}  // namespace

TDlgExportWwa::TDlgExportWwa(Session& session) : fSession(session) {
    setObjectName(u"DlgExportWwa"_s);
    setWindowTitle(u"Eksport w formacie ODGiK warszawskiego"_s);
    MakeControls();
    auto* all = new QVBoxLayout(this);
    auto* rows = new platform::FieldRows;
    all->addLayout(rows);
    rows->Row({{u"Numer zgł. pracy"_s, DER}})
        .Row({{u"Litera etapu"_s, Ark}})
        .Row({{u"Data zgłoszenia pracy"_s, Data}})
        .Row({{u"Opis układu "_s, Uklad}})
        .Row({{u"Transformacja XY:"_s, Transformacja}})
        .Row({{u"Zapis na dysku:"_s, dYSK}})
        .Wide(AddH)
        .Wide(AddKod);
    all->addWidget(Lines);
    AddButtons(*all, {{u"&OK"_s, ModalResult::Ok}, {u"&Anuluj"_s, ModalResult::Cancel}});
    for (QLineEdit* edit : {DER, Data, Uklad->lineEdit()})
        connect(edit, &QLineEdit::textChanged, this, &TDlgExportWwa::BuildHeaderLines);
    BuildHeaderLines();
    InitCalcForm(session, *this);
    DER->setFocus();
}

void TDlgExportWwa::MakeControls() {
    DER = Named("DER", new QLineEdit);
    Ark = Named("Ark", new QLineEdit);
    Data = Named("Data", new QLineEdit);
    Uklad =
        TypedList("Uklad", {u"Układ W-wa 25, 0-Wisly"_s, u"Układ W-wa 75, 0-Wisły"_s, u"Układ PUWG 2000, EVRS 2007"_s,
                            u"Układ PUWG 2000, K-60"_s, u"Układ PUWG 2000, 0-Wisły"_s});
    Uklad->setEditText(u"Układ W-wa 75, EVRS 2007"_s);
    Transformacja = Named("Transformacja", new QComboBox);
    for (const auto& one : kTransformations) Transformacja->addItem(QString::fromUtf8(one.caption));
    dYSK = TypedList("dYSK", {u".\\"_s});
    for (const QChar drive : u"ABCDEFGH"_s) dYSK->addItem(drive + u":\\"_s);
    AddH = Named("AddH", new QCheckBox(u"Dołącz H"_s));
    AddH->setChecked(true);
    AddKod = Named("AddKod", new QCheckBox(u"Dołącz Kod"_s));
    Lines = Named("Lines", new QPlainTextEdit);
    Lines->setTabChangesFocus(true);
    Lines->setMaximumHeight(6 * fontMetrics().lineSpacing());
}

void TDlgExportWwa::BuildHeaderLines() {
    const QString system = Uklad->currentText();
    Lines->setPlainText(u";BG-ODGiK-OZ.6640 "_s + DER->text() + u"2020.WZL\n;Data zgłoszenia "_s + Data->text() +
                        u'\n' + (system.isEmpty() ? QString() : u';' + system));
}

QString TDlgExportWwa::ExportFolder() const {
    const QDir base(QDir(fSession.Job().Folder()).absoluteFilePath(dYSK->currentText().replace(u'\\', u'/')));
    if (!base.exists()) throw DataError(u"Nie ma katalogu "_s + dYSK->currentText());
    const QDate reported = ReadShortDate(Data->text());
    const QString stage = Ark->text().isEmpty() ? QString() : Ark->text() + u'-';
    const int year = (reported.isValid() ? reported : Today()).year();
    return QDir::cleanPath(base.filePath(AsFileName(DER->text() + u'-' + stage + QString::number(year))));
}

QString TDlgExportWwa::CatalogueFile(const QString& book, const QString& suffix) const {
    const QDir folder(ExportFolder() + u'/' + book);
    folder.mkpath(u"."_s);  // when it fails, so does the file
    return folder.filePath(AsFileName(DER->text()) + u'-' + suffix + u".txt"_s);
}

std::vector<Punkt> TDlgExportWwa::ChoosePoints() {
    std::vector<Punkt> points = fSession.The<TDlgListPkt>().ChoosePlaced();
    const auto& how = kTransformations[Transformacja->currentIndex()];
    for (Punkt& point : points) {
        if (how.from == how.to) continue;
        const auto moved = ConvertCoords(how.from, how.to, {point.X, point.Y, point.H});
        if (!moved) throw DataError(u"Punkt %1: %2"_s.arg(point.Nr, moved.error()));
        point.X = moved->X;
        point.Y = moved->Y;
    }
    return points;
}

bool TDlgExportWwa::WriteCatalogue(const QString& book) {
    const std::vector<Punkt> points = ChoosePoints();
    if (points.empty()) return false;
    const TSetup& setup = fSession.Setup();
    QString text = Lines->toPlainText();
    if (!text.isEmpty()) text += u'\n';
    for (const Punkt& p : platform::Stepping(kExporting, points)) {
        QStringList more;
        if (AddH->isChecked()) more << (p.HasHeight() ? platform::FixedNumber(p.H, setup.ndigh) : QString());
        if (AddKod->isChecked()) more << p.kod;
        text += platform::Format(u"%13s %13s %13s %13s %13s\n",
                                 {p.Nr, platform::FixedNumber(p.X, setup.ndig), platform::FixedNumber(p.Y, setup.ndig),
                                  more.value(0), more.value(1)});
    }
    OrTell(platform::WriteTextFile(CatalogueFile(book, book), text));
    return true;
}

bool TDlgExportWwa::WriteG5AttributeList(const QString& suffix) {
    const std::vector<Punkt> points = ChoosePoints();
    if (points.empty()) return false;
    const Formats& format = fSession.Format();
    QString text;
    for (const Punkt& p : platform::Stepping(kExporting, points)) {
        const auto attribute = [&](QStringView name) { return fSession.Points().GetPktField(p.Nr, name).toInt(); };
        text +=
            platform::Format(u"%12s %12s %12s %12s %12s\n", {p.Nr, format.FloatToStrXY(p.X), format.FloatToStrXY(p.Y),
                                                             SpdText(attribute(u"ZRD")), IsdText(attribute(u"BPP"))});
    }
    OrTell(platform::WriteTextFile(CatalogueFile(u"EGIB"_s, suffix), text));
    return true;
}

void TDlgExportWwa::ExportOdgikWarsawCatalogues() {
    if (std::exchange(fWorkOf, fSession.JobNumber()) != fSession.JobNumber()) {
        for (QLineEdit* edit : {DER, Ark}) edit->clear();
        Data->setText(ShortDate(Today()));
        BuildHeaderLines();  // the user may have changed them
    }
    if (ShowModal() != ModalResult::Ok) return;
    const QString folder = ExportFolder();
    TMesg& mesg = fSession.Mesg();
    mesg.msg(u"Zapis GESUT (katalog GESUT)"_s);
    bool any = WriteCatalogue(u"GESUT"_s);
    mesg.msg(u"Zapis BDOT (katalog BDOT500)"_s);
    any |= WriteCatalogue(u"BDOT500"_s);
    mesg.msg(u"Zapis EGIB (katalog EGIB)"_s);
    mesg.msg(u"Najpierw wszystkie punkty do bazy EGIB"_s);
    any |= WriteG5AttributeList(u"EGIB"_s);
    mesg.msg(u"Teraz punkty graniczne EGIB-PG, z nowymi atrybutami"_s);
    any |= WriteG5AttributeList(u"EGIB-PG"_s);
    if (any) mesg.msg(u"OK, eksport zapisano w  katalogu "_s + QDir::toNativeSeparators(folder + u'/'));
}

namespace {

const KnownRoutine kThis("ExportOdgikWarsawCatalogues", [](const KnownRoutine::Call& call) {
    call.session.The<TDlgExportWwa>().ExportOdgikWarsawCatalogues();
});

}  // namespace

}  // namespace fieldor
