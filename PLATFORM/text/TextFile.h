#pragma once
#include <QByteArray>
#include <QFileDevice>
#include <QString>
#include <expected>

#include "PLATFORM/text/CodePage.h"

namespace platform {

// Why a file can't be written, for the user: a full disk is named, and other errors are the system's.
QString WritingError(const QFileDevice& file);

// Replaces `path` once the new file is complete, so a full disk leaves the old one whole.
std::expected<void, QString> WriteFile(const QString& path, const QByteArray& bytes);

// Lines end with CR LF in the file, whatever they end with in `text`. Characters that the page lacks are an error that
// names them; nothing is written then.
std::expected<void, QString> WriteTextFile(const QString& path, const QString& text,
                                           CodePage page = CodePage::Windows1250);

// The same for notes and reports, which may hold any character: see EncodeFile.
std::expected<void, QString> WriteNotes(const QString& path, const QString& text);

}  // namespace platform
