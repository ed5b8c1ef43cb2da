#include "APPS/Fieldor/core/reports/ReportWriter.h"
#include "APPS/Fieldor/core/reports/ReportBuffer.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QLocale>
#include <QRegularExpression>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/text/TextReader.h"

namespace fieldor {

using platform::Field;
using platform::GridColumn;
using platform::Table;

namespace {

const QString kTextFrame = QStringLiteral("-----");

// Of a row in which only some cells are ruled off.
QString WithoutFrames(QString row) {
    static const QRegularExpression frame(kTextFrame + u'+');
    for (const QRegularExpressionMatch& found : frame.globalMatch(QString(row)))
        row.replace(found.capturedStart(), found.capturedLength(), QString(found.capturedLength(), u' '));
    return row;
}

QStringList DescriptionLines(const QString& file) {
    QStringList lines;
    auto reader = platform::TextReader::Open(file);
    while (reader && !reader->AtEnd()) lines.append(reader->ReadLine());
    return lines;
}

// The user's headers and footers may have tables like those of reports. In their other lines "|" and "-----" are
// letters: "Sprawdził: ----------" is a place to sign.
QStringList WithTheirWords(QStringList lines) {
    for (QString& line : lines) {
        const bool hasWords = std::ranges::any_of(line, [](QChar c) { return c.isLetterOrNumber(); });
        if (hasWords && !line.trimmed().startsWith(u'|')) line = AsData(line.replace(u'$', u'\t'));
    }
    return lines;
}

QString ZoneLine(int zone) {
    switch (zone) {
        case 1:
        case 2:
        case 3:
        case 4:
        case 5:
            return QStringLiteral("Strefa układu 65: %1").arg(zone);
        case 6:
            return QStringLiteral("Układ 1992");
        case 7:
            return QStringLiteral("Układ 2000");
        case 8:
            return QStringLiteral("Układ lokalny Warszawa");
        default:
            return {};
    }
}

std::vector<GridColumn> Shown(const std::vector<GridColumn>& columns) {
    std::vector<GridColumn> shown;
    std::ranges::copy_if(columns, std::back_inserter(shown), &GridColumn::visible);
    return shown;
}

QString TextFrame(const std::vector<GridColumn>& columns) {
    QString line = QStringLiteral("+");
    for (const GridColumn& column : columns) line += QString(column.width, u'-') + u'+';
    return line;
}

QString TextTitles(const std::vector<GridColumn>& columns) {
    QString line = QStringLiteral("|");
    for (const GridColumn& column : columns) line += column.title.leftJustified(column.width) + u'|';
    return line;
}

// The title has a size of its own.
void FitLinesToPage(std::vector<platform::TextBlock>& text, const TSetup& setup) {
    std::vector<platform::Paragraph*> title, others;
    for (platform::TextBlock& block : text)
        if (auto* line = std::get_if<platform::Paragraph>(&block))
            (line->format.alignment() == Qt::AlignHCenter ? title : others).push_back(line);
    KeepLinesWhole(title, setup);
    KeepLinesWhole(others, setup);
}

}  // namespace

QString AreaUnitName(int unit) {
    const QString names[] = {QStringLiteral("Metry kw."), QStringLiteral("Ary"), QStringLiteral("Hektary")};
    return unit >= 0 && unit < 3 ? names[unit] : QStringLiteral("?");
}

void ReportWriter::ReportBegin(std::optional<AngleUnit> angles) {
    if (ReportDesk* desk = TheDesk()) desk->ClearText();
    fText = {};
    if (const Place place = Where ? Where() : Place(); !place.folder.isEmpty())
        fText.origin = QStringLiteral("%1 [%2]").arg(place.folder, place.task);
    fTable.reset();
    fTitlePending = fNewPage = false;
    const AngleUnit unit = angles.value_or(UnitOfAngles(fSetup));
    if (fSetup.naglowek == 0 || (fSetup.naglowek == 1 && !fHeaderWritten)) WriteHeader(unit);
    if (fSetup.naglowek == 3) {
        fTarget = &fText.pageHeader;
        WriteHeader(unit);
        EndTable();
        fTarget = &fText.body;
    }
    fTitlePending = true;
}

void ReportWriter::WriteHeader(AngleUnit angles) {
    const QDateTime now = QDateTime::currentDateTime();
    const Place place = Where ? Where() : Place();
    QStringList lines;
    if (fSetup.rap_date) lines << QStringLiteral("Data: ") + now.toString(QStringLiteral("dd-MM-yyyy"));
    if (fSetup.rap_czas)
        lines << QStringLiteral("Czas: ") + QLocale::system().toString(now.time(), QLocale::ShortFormat);
    if (fSetup.rap_obiekt)
        lines << AsData(QStringLiteral("Obiekt %1 [%2]").arg(QDir::toNativeSeparators(place.folder), place.task));
    if (fSetup.rap_opis) lines << WithTheirWords(DescriptionLines(place.descriptionFile));
    lines << WithTheirWords(fSetup.RapNaglowek);
    if (const QString zone = ZoneLine(fSetup.nr_strefy); !zone.isEmpty()) lines << zone;
    if (angles == AngleUnit::Dms) lines << QStringLiteral("Jednostka kąta: stopnie");
    if (angles == AngleUnit::Degrees) lines << QStringLiteral("Jednostka kąta: stopnie dziesiętne");
    for (const QString& line : lines) ReportLine(line);
    fHeaderWritten = true;
}

void ReportWriter::ReportLine(const QString& text, bool lastRow) {
    QString line = text;
    if (fSetup.RTFOutput && line.contains(kTextFrame)) {
        if (!line.startsWith(u'|') || std::ranges::none_of(line, [](QChar c) { return c.isLetterOrNumber(); })) return;
        line = WithoutFrames(line);
    }
    line.replace(u'$', u'\t');
    if (fSetup.RTFOutput && (line.contains(u'|') || line.contains(u'¦'))) {
        if (!fTable) fTable.emplace(fSetup, fFormats.DecimalSep());
        fTable->AddLine(line, lastRow);
        return;
    }
    line = AsWritten(line);
    if (!fTitlePending || line.isEmpty()) return AppendParagraph(line, Qt::AlignLeft, false);
    fTitlePending = false;
    fText.title = line;
    AppendParagraph({}, Qt::AlignLeft, false);
    for (platform::TextBlock& block : fText.body)  // the head of the report
        if (auto* above = std::get_if<platform::Paragraph>(&block))
            above->format.setProperty(platform::kStaysWithNext, true);
    AppendParagraph(line, Qt::AlignHCenter, true);
}

void ReportWriter::AppendParagraph(const QString& text, Qt::Alignment alignment, bool bold) {
    EndTable();
    platform::Paragraph paragraph{{}, {}, LettersOf(fSetup.EdytorFont, bold)};
    paragraph.format.setAlignment(alignment);
    if (!text.isEmpty()) paragraph.runs.push_back({text, paragraph.mark});
    Append(std::move(paragraph));
}

void ReportWriter::EndTable() {
    if (fTable && !fTable->IsEmpty()) Append(fTable->Take());
    fTable.reset();
}

void ReportWriter::Append(platform::TextBlock block) {
    if (std::exchange(fNewPage, false)) BeginPage(block);
    fTarget->push_back(std::move(block));
}

void ReportWriter::ReportPageBreak() {
    EndTable();
    fNewPage = !fTarget->empty();
}

void ReportWriter::ReportEnd() {
    EndTable();
    fNewPage = false;  // a break after the last page has nothing to begin
    for (const QString& line : WithTheirWords(fSetup.RapStopka)) ReportLine(line);
    AppendParagraph({}, Qt::AlignLeft, false);
    fTitlePending = false;
    FitLinesToPage(fText.body, fSetup);
    ReportDesk* desk = TheDesk();
    if (!desk) return;
    if (fSetup.DrukDoBufora || ReportBuffer::Batch::IsRunning())
        desk->FileReport(fText);
    else
        desk->ShowReport(fText);
    fText = {};
}

QString ReportWriter::ValueOf(const Field& field) const {
    if (field.Name() == u"Nr" || field.Name() == u"Nr1") return PktNrOf(field.Text());
    const bool isFormatted = field.type() == Field::Type::Number && !field.IsNull() && !field.DisplayFormat.isEmpty();
    return isFormatted ? fFormats.FloatToStrMask(field.DisplayFormat, *field.Number()) : field.DisplayText();
}

// The cursor stays where it is. Rows of type -1 are no records, but for a task's own table.
void ReportWriter::WalkRecords(Table& table, const std::function<void(bool last)>& write) const {
    const platform::ControlsDisabled still(table);
    const Field* type = table.objectName().toUpper() == u"MS" ? nullptr : table.Find(u"TYPE");
    std::vector<int> rows;
    for (int row = 0; row < table.Count(); ++row) {
        bool shown = true;
        if (type) table.Peek(row, [&] { shown = type->Integer() != -1; });
        if (shown) rows.push_back(row);
    }
    platform::Progress progress(QStringLiteral("Raport"), std::ssize(rows));
    for (const int row : rows) {
        progress.Step();
        table.Peek(row, [&] { write(row == rows.back()); });
    }
}

void ReportWriter::ReportGrid(Table& table, const Columns& columns) {
    const Columns shown = Shown(columns);
    if (shown.empty()) return;  // the user may hide them all
    if (!fSetup.RTFOutput) return ReportGridRows(table, columns, {});
    QStringList titles;
    std::vector<int> characters;
    for (const GridColumn& column : shown) {
        titles << column.title;
        characters.push_back(column.width);
    }
    ReportLine({});
    ReportTable grid(fSetup, fFormats.DecimalSep());
    grid.AddHeader(titles, characters);
    WalkRecords(table, [&](bool last) {
        std::vector<ReportTable::Text> texts;
        for (const GridColumn& column : shown)
            texts.push_back(
                {ValueOf(*column.field), column.field->type() == Field::Type::Number && !column.field->IsNull()});
        grid.AddRow(texts, last);
    });
    Append(grid.Take());
    ReportLine({});
}

void ReportWriter::ReportGridRows(Table& table, const Columns& columns, const std::vector<Field*>& fields) {
    const Columns shown = Shown(columns);
    const QString frame = TextFrame(shown);
    const auto line = [&](bool ofFields) {
        QString text = QStringLiteral("|");
        for (const GridColumn& column : shown) {
            const bool filled = (std::ranges::find(fields, column.field) != fields.end()) == ofFields;
            text += AsData(filled ? ValueOf(*column.field) : QString()).rightJustified(column.width) + u'|';
        }
        return text;
    };
    for (const QString& text : {QString(), frame, TextTitles(shown), frame}) ReportLine(text);
    WalkRecords(table, [&](bool) {
        if (!fields.empty()) ReportLine(line(true));
        ReportLine(line(false));
    });
    ReportLine(frame);
    ReportLine({});
}

}  // namespace fieldor
