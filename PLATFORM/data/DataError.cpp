#include "PLATFORM/data/DataError.h"

#include <sqlite3.h>

#include <QDir>

namespace platform {
namespace {

struct Sentence {
    int code;
    DataError::Reason reason;
    const char16_t* text;  // %1: the file
};

constexpr char16_t kOnlyRead[] = u"Obiekt jest otwarty tylko do odczytu. Niczego nie zmieniono.";

// The longer codes stand before the general ones they belong to.
const Sentence kSentences[] = {
    {SQLITE_CONSTRAINT_UNIQUE, DataError::Reason::Duplicate,
     u"Taki numer już istnieje w pliku %1. Wiersza nie zapisano."},
    {SQLITE_CONSTRAINT_PRIMARYKEY, DataError::Reason::Duplicate,
     u"Taki numer już istnieje w pliku %1. Wiersza nie zapisano."},
    {SQLITE_CONSTRAINT_NOTNULL, DataError::Reason::Other, u"Wiersza bez numeru nie zapisano w pliku %1."},
    {SQLITE_FULL, DataError::Reason::Full,
     u"Brak miejsca na dysku, na którym leży %1. Tego polecenia nie zapisano, wcześniejsze dane są nienaruszone."},
    {SQLITE_READONLY_DBMOVED, DataError::Reason::Missing,
     u"Plik %1 usunięto lub przeniesiono, gdy był otwarty. Niczego nie zapisano."},
    {SQLITE_READONLY, DataError::Reason::ReadOnly, kOnlyRead},
    {SQLITE_CORRUPT, DataError::Reason::Damaged,
     u"Plik %1 jest uszkodzony. Nie zapisuj w nim niczego więcej i przywróć go z kopii."},
    {SQLITE_NOTADB, DataError::Reason::NotData, u"Plik %1 nie jest bazą danych obiektu. Pozostał bez zmian."},
    {SQLITE_BUSY, DataError::Reason::Locked,
     u"Plik %1 jest właśnie zajęty przez inny program. Niczego nie zapisano; powtórz polecenie za chwilę."},
    {SQLITE_LOCKED, DataError::Reason::Locked,
     u"Plik %1 jest właśnie zajęty. Niczego nie zapisano; powtórz polecenie za chwilę."},
    {SQLITE_CANTOPEN, DataError::Reason::Missing, u"Nie mogę otworzyć pliku %1 albo pisać w jego folderze."},
    {SQLITE_IOERR, DataError::Reason::Damaged,
     u"Błąd dysku przy pliku %1. Tego polecenia nie zapisano, wcześniejsze dane są nienaruszone."},
};

const Sentence* Find(int extendedCode) {
    for (const Sentence& s : kSentences)
        if (s.code == extendedCode || s.code == (extendedCode & 0xff)) return &s;
    return nullptr;
}

}  // namespace

DataError DataError::OnlyRead() { return DataError(QString::fromUtf16(kOnlyRead), Reason::ReadOnly); }

DataError DataError::Last(sqlite3* db, const QString& unopened) {
    const QString name = unopened.isEmpty() ? QString::fromUtf8(sqlite3_db_filename(db, "main")) : unopened;
    const QString file = QDir::toNativeSeparators(name);
    const QString detail = QString::fromUtf8(sqlite3_errmsg(db));
    if (const Sentence* s = Find(sqlite3_extended_errcode(db)))
        return DataError(QString::fromUtf16(s->text).replace(QLatin1String("%1"), file), s->reason);
    if (detail.startsWith(u"no such table") || detail.startsWith(u"no such column"))
        return DataError(QStringLiteral("Plik %1 zastąpiono innym, gdy był otwarty, na przykład starszą kopią. Proszę "
                                        "otworzyć obiekt ponownie.")
                             .arg(file),
                         DataError::Reason::Damaged);
    return DataError(QStringLiteral("Błąd bazy danych w pliku %1: %2").arg(file, detail));
}

}  // namespace platform
