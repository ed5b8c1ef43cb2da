#pragma once
#include <QStringList>
#include <initializer_list>
#include <string>
#include <string_view>

namespace misc {

// The texts of one row of a table, and its mark. They stand in one block of UTF-8, so that a million rows are made in a
// moment and take a hundred bytes each. Cells that were never written are empty.
class GridRow {
public:
    GridRow() = default;
    GridRow(std::initializer_list<std::string_view> cells);

    // Good until the row changes.
    std::string_view Utf8(int column) const {
        const std::size_t begin = StartOf(column);
        return std::string_view(fCells).substr(begin, EndOf(begin) - begin);
    }
    QString Text(int column) const { return QString::fromUtf8(QByteArrayView(Utf8(column))); }
    void SetUtf8(int column, std::string_view text);
    void SetText(int column, const QString& text) { SetUtf8(column, text.toStdString()); }
    // Many cells in one go: a row may have a hundred thousand.
    QStringList Texts(int count) const;
    void SetTexts(int first, const QStringList& texts);
    std::string_view From(int column) const;  // equal for two rows whose cells are equal from there on
    void InsertCells(int at, int count, std::string_view text = {});  // the same in each
    void RemoveCells(int at, int count);

    bool selected = false;

private:
    static constexpr char kEnd = '\xFF';  // after each cell; UTF-8 never holds this byte

    std::size_t EndOf(std::size_t cell) const { return std::min(fCells.find(kEnd, cell), fCells.size()); }
    std::size_t StartOf(int column) const {
        std::size_t at = 0;
        for (; column > 0 && at < fCells.size(); ++at) column -= fCells[at] == kEnd;
        return at;
    }

    std::string fCells;
};

}  // namespace misc
