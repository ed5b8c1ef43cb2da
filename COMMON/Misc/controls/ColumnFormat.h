#pragma once
#include <QString>

// What the header cells of a TNvGrid hold before their title.
namespace misc {

constexpr int kFormat = 5;  // characters

QString WithFormat(const QString& header);  // a bare title, as files and forms have them, becomes that of a text column
QString Formatted(const QString& text, const QString& header);
Qt::Alignment AlignmentOf(const QString& header);

}  // namespace misc
