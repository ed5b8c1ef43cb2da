#include "PLATFORM/ui/Icons.h"

#include <QApplication>
#include <QBuffer>
#include <QFile>
#include <QIconEngine>
#include <QImageReader>
#include <QPainter>
#include <QPixmapCache>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace platform {
namespace {

QByteArray InColoursOf(const QPalette& palette, QByteArray drawing) {
    const QColor ink = palette.color(QPalette::WindowText), paper = palette.color(QPalette::Base);
    if (ink.lightness() < paper.lightness()) return drawing;
    const std::pair<const char*, QByteArray> darkDesktop[] = {{"\"#fff\"", '"' + paper.name().toLatin1() + '"'},
                                                              {"#334155", ink.name().toLatin1()},
                                                              {"#2563eb", "#60a5fa"},
                                                              {"#dc2626", "#f87171"},
                                                              {"#16a34a", "#4ade80"},
                                                              {"#fcd34d", "#a16207"},
                                                              {"#fde68a", "#854d0e"},
                                                              {"#bfdbfe", "#1e40af"},
                                                              {"#cbd5e1", "#475569"}};
    for (const auto& [light, dark] : darkDesktop) drawing.replace(light, dark);
    return drawing;
}

class PaletteIcon : public QIconEngine {
public:
    explicit PaletteIcon(QString file) : fFile(std::move(file)) {}
    QIconEngine* clone() const override { return new PaletteIcon(fFile); }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State) override {
        const QPalette palette = QApplication::palette();
        const bool faded = mode == QIcon::Disabled;
        const QString key = u"%1 %2 %3 %4"_s.arg(fFile).arg(size.height()).arg(faded).arg(palette.cacheKey());
        QPixmap picture;
        if (QPixmapCache::find(key, &picture)) return picture;
        picture = Drawn(palette, std::min(size.width(), size.height()), faded);
        QPixmapCache::insert(key, picture);
        return picture;
    }
    void paint(QPainter* painter, const QRect& place, QIcon::Mode mode, QIcon::State state) override {
        painter->drawPixmap(place, pixmap(place.size() * painter->device()->devicePixelRatio(), mode, state));
    }

private:
    QPixmap Drawn(const QPalette& palette, int side, bool faded) const {
        QFile file(fFile);
        QBuffer drawing;
        if (file.open(QIODevice::ReadOnly)) drawing.setData(InColoursOf(palette, file.readAll()));
        QImageReader reader(&drawing, "svg");
        reader.setScaledSize({side, side});
        QPixmap picture(side, side);
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        painter.setOpacity(faded ? 0.3 : 1);
        painter.drawImage(0, 0, reader.read());
        return picture;
    }

    const QString fFile;
};

enum Shows { kBoth, kIconAlone };
const struct {
    QStringView word;  // the caption; or the hint, where the caption says too little
    const char* icon;
    Shows shows = kBoth;
} kWords[] = {
    {u"Nowy", "new"},
    {u"Odczyt", "open"},
    {u"Oblicz", "calculate"},
    {u"Przelicz", "calculate"},
    {u"Raport", "report"},
    {u"Szkic", "sketch"},
    {u"Wyczyść", "clear"},
    {u"Import", "import"},
    {u"Eksport", "export"},
    {u"Dopisz", "append"},
    {u"Do bufora", "buffer"},
    {u"Przenumeruj", "renumber"},
    {u"Przenumerowanie", "renumber"},
    {u"Tabela", "table"},
    {u"Otwórz zadanie", "open"},
    {u"Import zadań", "import"},
    {u"Import GML", "import"},
    {u"Eksport GML", "export"},
    {u"Atrybuty", "properties"},
    {u"Eksport...", "export"},
    {u"Import z modułu Rejestrator", "import"},
    {u"Transmisja", "import"},
    {u"Do pliku", "export"},
    {u"Eksport do Niwelacji Precyzyjnej", "heights"},
    {u"Zapis punktów do bazy", "save"},
    {u"Zapisz  zmiany", "save"},
    {u"Raport z wszystkich stanowisk", "report"},
    {u"Z raportem", "report"},
    {u"Masowo", "list"},
    {u"Z listy...", "list"},
    {u"Lewa strona...", "leftside"},
    {u"Prawa strona...", "rightside"},
    {u"Kopiowanie", "copy"},
    {u"Przenieś", "copy"},
    {u"Kasuj wiersz", "remove"},
    {u"Usuń nie-nawiązania", "remove"},
    {u"Wyłącz z obliczeń", "exclude"},
    {u"Szukaj...", "find"},
    {u"Szukaj pikiety", "find"},
    {u"Wyszukiwanie duplikatów", "findany"},
    {u"Generowanie numerów dla prawej strony porównania", "renumber"},
    {u"Oblicz stanowisko", "target"},
    {u"Tachimetria", "station"},
    {u"Wyrównanie", "adjust"},
    {u"Wyrównaj", "adjust"},
    {u"Baza działek", "plots"},
    {u"Przelicz Kąt V <-> Przewyższenie", "replace"},
    {u"Przelicz odległości Poziome <-> Skośne", "replace"},
    {u"Odwróć", "replace"},
    {u"Domiary...", "offsets"},
    {u"Pikiety...", "arc"},
    {u"Szkic H", "heights"},
    {u"Trójkąty", "triangles"},
    {u"Szkic trójwymiarowy", "solid"},
    {u"Zmiana kodu", "codes"},
    {u"Zmiana typu", "edit"},
    {u"Baza dodatkowa", "database"},
    {u"Zamknij", "close"},
    {u"Otwórz", "open", kIconAlone},
    {u"Zachowaj", "save", kIconAlone},
    {u"Drukuj", "print", kIconAlone},
    {u"Wytnij", "cut", kIconAlone},
    {u"Kopiuj", "copy", kIconAlone},
    {u"Wklej", "paste", kIconAlone},
    {u"Dodaj", "add", kIconAlone},
    {u"Kasuj", "remove", kIconAlone},
    {u"Usuń obwodnicę", "delete", kIconAlone},
    {u"Anuluj zmiany", "exclude", kIconAlone},
    {u"Odśwież", "refresh", kIconAlone},
    {u"Szukaj", "find", kIconAlone},
    {u"Szukaj nr..", "find", kIconAlone},
    {u"Szukaj po dowolnej kolumnie...", "findany", kIconAlone},
    {u"Statystyka", "statistics", kIconAlone},
    {u"Zaznacz wszystko", "selectall", kIconAlone},
    {u"Odznacz", "selectnone", kIconAlone},
    {u"Wyłącz wszystko", "selectnone", kIconAlone},
    {u"Usuń zaznaczenie", "selectnone", kIconAlone},
    {u"Na wierzchu", "pin", kIconAlone},
    {u"Zamień", "replace", kIconAlone},
    {u"Zamień lewy z prawym", "swap", kIconAlone},
    {u"Zamień punkty kierunku cięcia", "swap", kIconAlone},
    {u"Zamień układy miejscami", "replace", kIconAlone},
    {u"|◂", "first", kIconAlone},
    {u"◂", "left", kIconAlone},
    {u"Poprzednie zadanie", "left", kIconAlone},
    {u"▸", "right", kIconAlone},
    {u"Następne zadanie", "right", kIconAlone},
    {u"▸|", "last", kIconAlone},
    {u"Indeks górny", "superscript", kIconAlone},
    {u"Indeks dolny", "subscript", kIconAlone},
    {u"Kolor liter", "ink", kIconAlone},
    {u"Kolor tła", "highlight", kIconAlone},
    {u"Punktory", "list", kIconAlone},
    {u"Numeracja", "numbered", kIconAlone},
    {u"Pogrubienie", "bold", kIconAlone},
    {u"Kursywa", "italic", kIconAlone},
    {u"Podkreślenie", "underline", kIconAlone},
    {u"Wstaw opis elementu", "text", kIconAlone},
    {u"Kreśl odnosnik", "textleader", kIconAlone},
    {u"Wyrównaj do lewej", "alignleft", kIconAlone},
    {u"Wyśrodkuj", "aligncenter", kIconAlone},
    {u"Wyrównaj do prawej", "alignright", kIconAlone},
    {u"Wyjustuj", "justify", kIconAlone},
    {u"Przesunięcia dx, dy, dh", "mover", kIconAlone},
    {u"Chowanie poszczególnych kolumn", "columns", kIconAlone},
};

}  // namespace

QIcon Icon(const char* name) { return QIcon(new PaletteIcon(u":/platform/icons/%1.svg"_s.arg(QLatin1String(name)))); }

void ShowIconAlone(QToolButton& button, const char* icon) {
    button.setIcon(Icon(icon));
    button.setIconSize({20, 20});
    button.setAutoRaise(true);
    button.setToolButtonStyle(Qt::ToolButtonIconOnly);
    if (button.toolTip().isEmpty()) button.setToolTip(button.text());
}

void GiveIconByCaption(QToolButton& button) {
    if (button.text().isEmpty()) return;
    for (const auto& [word, icon, shows] : kWords) {
        if (button.text() != word && button.toolTip() != word) continue;
        ShowIconAlone(button, icon);
        if (shows == kBoth) button.setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
        return;
    }
}

}  // namespace platform
