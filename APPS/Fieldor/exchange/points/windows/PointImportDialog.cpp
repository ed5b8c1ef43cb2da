#include "APPS/Fieldor/exchange/points/windows/PointImportDialog.h"

#include <QPushButton>
#include <QScopeGuard>

#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/pointlist/windows/PointFilterDialog.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/exchange/points/PointLetters.h"
#include "APPS/Fieldor/exchange/points/windows/FormatLettersDialog.h"
#include "APPS/Fieldor/exchange/points/windows/PointFileSteps.h"
#include "APPS/Fieldor/exchange/points/windows/TypedTextBox.h"
#include "PLATFORM/data/LargeCache.h"
#include "PLATFORM/text/PointReader.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Look.h"

namespace fieldor {

using platform::DataError;
using platform::ModalResult;
using platform::RadioGroup;
using platform::ReadError;

namespace {

constexpr int kBySpecification = 3;

RadioGroup* MakeGroup(const char* name, const QString& title, const QStringList& items) {
    auto* group = new RadioGroup(title, items);
    group->setObjectName(QString::fromLatin1(name));
    group->SetItemIndex(0);
    return group;
}

}  // namespace

TDlgImpPkt::TDlgImpPkt(Session& session) : fSession(session) {
    setObjectName(QStringLiteral("DlgImpPkt"));
    setWindowTitle(QStringLiteral("Import punktów z pliku"));
    auto* all = new QVBoxLayout(this);
    auto* columns = new QHBoxLayout;
    all->addLayout(columns);
    auto *left = new QVBoxLayout, *right = new QVBoxLayout;
    columns->addLayout(left);
    columns->addLayout(right);
    MakeFormat(*left);
    MakeScreening(*right);
    MakeButtons(*all);
    all->setSizeConstraint(QLayout::SetFixedSize);
    OnShow = [this] {
        Specyfikacja->Offer();
        TypKolizji->SetItemIndex(0);
    };
    OnCloseQuery = [this] {
        if (Result() != ModalResult::Ok) return true;
        if (const auto usable = CheckReadable(Layout().columns); !usable) {
            Specyfikacja->setFocus();
            throw DataError(usable.error());
        }
        return true;
    };
}

void TDlgImpPkt::MakeFormat(QBoxLayout& to) {
    TypDanych = MakeGroup("TypDanych", QStringLiteral("Typ danych"),
                          {QStringLiteral("Nr X Y H"), QStringLiteral("Nr X Y"), QStringLiteral("Nr X Y H Kod"),
                           QStringLiteral("Według specyfikacji")});
    to.addWidget(TypDanych);
    Specyfikacja = new TypedTextBox(
        "Specyfikacja", QStringLiteral("ImportComboSpec"),
        {QStringLiteral("nxy"), QStringLiteral("nkxy"), QStringLiteral("nkxyh"), QStringLiteral("nkxy*"),
         QStringLiteral("nxyk"), QStringLiteral("nxyhk"), QStringLiteral("nxyqzpr")});
    Specyfikacja->SetText(QStringLiteral("nxyhk"));
    connect(Specyfikacja, &QComboBox::textActivated, this, [this] { TypDanych->SetItemIndex(kBySpecification); });
    connect(Specyfikacja->lineEdit(), &QLineEdit::textEdited, this,
            [this] { TypDanych->SetItemIndex(kBySpecification); });
    auto* letters = new platform::SpeedButton(QStringLiteral("SpeedButton1"), QStringLiteral("..."),
                                              QStringLiteral("Ściągawka symboli"), [this] {
                                                  const auto chosen = fSession.The<TDlgLiterki>().Ask();
                                                  if (!chosen) return;
                                                  Specyfikacja->SetText(*chosen);
                                                  TypDanych->SetItemIndex(kBySpecification);
                                              });
    auto* row = new QHBoxLayout;
    row->addWidget(Specyfikacja, 1);
    row->addWidget(letters);
    to.addWidget(new QLabel(QStringLiteral("Specyfikacja:")));
    to.addLayout(row);
    SeparatorCB = new QComboBox;
    SeparatorCB->setObjectName(QStringLiteral("SeparatorCB"));
    SeparatorCB->addItems({QStringLiteral("kropka"), QStringLiteral("przecinek")});
    to.addWidget(new QLabel(QStringLiteral("Separator dziesiętny:")));
    to.addWidget(SeparatorCB);
    to.addStretch();
}

void TDlgImpPkt::MakeScreening(QBoxLayout& to) {
    Przesiewanie = MakeGroup("Przesiewanie", QStringLiteral("Przesiewanie"),
                             {QStringLiteral("Brak"), QStringLiteral("Prostokątem"), QStringLiteral("Okręgiem")});
    connect(Przesiewanie, &RadioGroup::Chosen, this, [this](int area) { fScreening.area = Screening::Area(area); });
    to.addWidget(Przesiewanie);
    auto* limits = new QPushButton(QStringLiteral("&Przesiewanie..."));
    limits->setObjectName(QStringLiteral("Button1"));
    platform::OnClick(limits, [this] {
        auto& dialog = fSession.The<TDlgPrzesiewanie>();
        dialog.ShowArea(fScreening);
        if (const auto wanted = dialog.Ask()) fScreening = *wanted;
        Przesiewanie->SetItemIndex(fScreening.area);
    });
    to.addWidget(limits);
    TypKolizji = MakeGroup("TypKolizji", QStringLiteral("Przy kolizji numerów"),
                           {QStringLiteral("domyślne działanie"), QStringLiteral("zostaw XY, kopiuj H"),
                            QStringLiteral("zostaw H, kopiuj XY")});
    to.addWidget(TypKolizji);
    to.addStretch();
}

void TDlgImpPkt::MakeButtons(QBoxLayout& to) {
    auto* row = new QHBoxLayout;
    row->addStretch();
    const auto add = [&](const char* name, const char* caption) {
        auto* button = new QPushButton(QString::fromUtf8(caption));
        button->setObjectName(QString::fromLatin1(name));
        row->addWidget(button);
        return button;
    };
    SetResultOf(add("OKBtn", "&OK"), ModalResult::Ok);
    platform::OnClick(add("ListaBtn", "&Lista"), [this] {
        fThroughList = true;
        SetResult(ModalResult::Ok);
    });
    SetResultOf(add("CancelBtn", "&Anuluj"), ModalResult::Cancel);
    to.addLayout(row);
}

PointLayout TDlgImpPkt::Layout() const {
    const QString columns[] = {QStringLiteral("nxyh"), QStringLiteral("nxy"), QStringLiteral("nxyhk"),
                               Specyfikacja->currentText()};
    using platform::DecimalMark;
    return {columns[TypDanych->ItemIndex()],
            SeparatorCB->currentIndex() == 0 ? DecimalMark::Point : DecimalMark::Comma};
}

void TDlgImpPkt::Import() {
    fThroughList = false;
    if (ShowModal() != ModalResult::Ok) return;
    Specyfikacja->Remember();
    const auto file = AskFileToOpen(fSession);
    if (!file) return;
    const platform::BusyCursor busy;
    PointQueue lines = ImportFile(*file);
    if (fThroughList) lines = Choose(std::move(lines));
    const PointImportReport report(fSession);
    StoredPoints stored = Store(std::move(lines));
    // The screening of the import before may still be on.
    if (fScreenedOut > 0)
        stored.remarks.insert(stored.remarks.begin(),
                              {QStringLiteral("przesiewanie pominęło punkty (%1)").arg(fScreenedOut)});
    // So may be the data type of another file.
    if (!fFurther.isEmpty())
        stored.remarks.insert(stored.remarks.begin(),
                              {QStringLiteral("nie wczytano dalszych kolumn, np. \"%1\". Jeżeli to wysokości lub kody, "
                                              "wczytaj plik ponownie według specyfikacji, np. nxyhk")
                                   .arg(fFurther)});
    report.Tell(std::move(stored));
}

// The user hears of each line that can't be read, before anything is stored. "Przerwij" leaves out what follows it.
PointQueue TDlgImpPkt::ImportFile(const QString& file) {
    const PointLayout layout = Layout();
    PointQueue lines;
    fScreenedOut = 0;
    fFurther.clear();
    const auto take = [&](const PointLine& line) {
        if (fFurther.isEmpty()) fFurther = line.further;
        if (PassesScreening(line.point))
            lines.Push(line);
        else
            ++fScreenedOut;
    };
    const auto errors = ForEachPointLine(file, layout, take);
    if (!errors) throw DataError(errors.error().Message());
    for (const ReadError& error : *errors) {
        if (platform::AreColumnsInDoubt(error)) {
            AskAboutColumns(error);
            continue;
        }
        QString text = QStringLiteral("Linia %1 %2").arg(QString::number(error.line), error.what);
        if (const PointLetter* letter = error.field > 0 ? FindPointLetter(layout.columns[error.field - 1]) : nullptr)
            text += QStringLiteral("\nPole %1: %2")
                        .arg(QString::number(error.field), QString::fromUtf8(letter->heading).trimmed());
        if (!fSession.Mesg().errorAsk(text)) continue;
        lines.DropAfter(error.line);
        break;
    }
    return lines;
}

bool TDlgImpPkt::PassesScreening(const Punkt& point) const { return fScreening.przesiane(fSession.Setup(), point); }

// A number may stand in several lines: those chosen are found again by all that the list knows of them.
PointQueue TDlgImpPkt::Choose(PointQueue all) {
    std::vector<PointLine> lines;
    while (all.Size() > 0) lines.push_back(all.Pop());
    std::vector<Punkt> points;
    QMultiHash<QString, size_t> places;
    for (size_t i = lines.size(); i-- > 0;) places.insert(lines[i].point.Nr, i);  // the first one is found first
    for (const PointLine& line : lines) points.push_back(line.point);
    PointQueue chosen;
    for (const Punkt& point : fSession.The<TDlgListPkt>().ChooseFrom(points)) {
        const auto same = [&](const Punkt& p) {
            return std::tie(p.X, p.Y, p.H, p.kod, p.typ) == std::tie(point.X, point.Y, point.H, point.kod, point.typ);
        };
        auto place = places.find(point.Nr);
        while (!same(lines[*place].point)) ++place;
        chosen.Push(lines[*place]);
        places.erase(place);
    }
    return chosen;
}

StoredPoints TDlgImpPkt::Store(PointQueue lines) {
    constexpr Heights kTold[] = {Heights::FromPoint, Heights::Alone, Heights::KeepOld};
    const platform::LargeCache cache(fSession.Database());
    return StorePoints(fSession.Points(), std::move(lines), {.heights = kTold[TypKolizji->ItemIndex()]});
}

namespace {
const KnownRoutine kThis("TDlgImpPkt", [](const KnownRoutine::Call& call) { call.session.The<TDlgImpPkt>().Import(); });
}

}  // namespace fieldor
