#pragma once
#include <QTextBlock>

namespace platform {

inline constexpr QChar kStartOfTable{0xfdd0}, kEndOfTable{0xfdd1};

// Qt puts a paragraph before, between and after tables, also where the text has none. Such a joint carries this
// property and takes no room until something is typed into it.
inline constexpr int kJoint = QTextFormat::UserProperty + 1;
bool IsJoint(const QTextBlock& block);

}  // namespace platform
