#pragma once
#include <QByteArray>
#include <QString>
#include <expected>

#include "PLATFORM/text/CodePage.h"

namespace platform {

// Replaces `path` once the new file is complete, so a full disk leaves the old one whole. The error is the system's.
std::expected<void, QString> WriteFile(const QString& path, const QByteArray& bytes);

// Lines end with CR LF in the file, whatever they end with in `text`. Characters that the page lacks are an error that
// names them; nothing is written then.
std::expected<void, QString> WriteTextFile(const QString& path, const QString& text,
                                           CodePage page = CodePage::Windows1250);

// The same for notes and reports, which may hold any character: see EncodeFile.
std::expected<void, QString> WriteNotes(const QString& path, const QString& text);

}  // namespace platform
