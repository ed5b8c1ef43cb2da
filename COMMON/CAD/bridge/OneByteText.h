#pragma once
#include <QString>

// Any text as one line of Windows-1250, for the files that hold attribute texts.
namespace cad {

// Control characters, those that the code page lacks, blanks at either end and the backslash of a literal "\U+" are
// written as "\U+XXXX". Ordinary texts stay as they are.
QString ToOneByteLine(QStringView text);
QString FromOneByteLine(QStringView line);

}  // namespace cad
