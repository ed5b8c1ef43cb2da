#include "COMMON/Misc/text/GridRow.h"

#include <algorithm>

namespace misc {

GridRow::GridRow(std::initializer_list<std::string_view> cells) {
    std::size_t size = cells.size();
    for (const std::string_view cell : cells) size += cell.size();
    fCells.assign(size, kEnd);
    char* next = fCells.data();
    for (const std::string_view cell : cells) next = std::ranges::copy(cell, next).out + 1;
}

void GridRow::SetUtf8(int column, std::string_view text) {
    std::size_t begin = StartOf(column);
    if (begin == fCells.size()) {
        fCells.append(column + 1 - std::ranges::count(fCells, kEnd), kEnd);
        begin = fCells.size() - 1;
    }
    fCells.replace(begin, EndOf(begin) - begin, text);
}

QStringList GridRow::Texts(int count) const {
    QStringList texts;
    for (std::size_t at = 0; texts.size() < count; at = std::min(EndOf(at) + 1, fCells.size()))
        texts << QString::fromUtf8(QByteArrayView(std::string_view(fCells).substr(at, EndOf(at) - at)));
    return texts;
}

void GridRow::SetTexts(int first, const QStringList& texts) {
    SetUtf8(first, {});  // makes those before it
    RemoveCells(first, int(texts.size()));
    std::string cells;
    for (const QString& text : texts) (cells += text.toStdString()) += kEnd;
    fCells.insert(StartOf(first), cells);
}

std::string_view GridRow::From(int column) const {
    const std::string_view rest = std::string_view(fCells).substr(StartOf(column));
    return rest.substr(0, rest.find_last_not_of(kEnd) + 1);
}

void GridRow::InsertCells(int at, int count, std::string_view text) {
    std::string cells;
    for (int i = 0; i < count; ++i) (cells += text) += kEnd;
    fCells.insert(StartOf(at), cells);
}

void GridRow::RemoveCells(int at, int count) {
    const std::size_t begin = StartOf(at);
    fCells.erase(begin, StartOf(at + count) - begin);
}

}  // namespace misc
