#pragma once
#include <QString>

namespace misc {

QString InterfaceLanguage();  // "Polski"

// From the list of countries that came with the programs. Empty and -1 when it has none.
QString CountryForLanguage(const QString& language);
int CountryImageIndex(const QString& country);

// A file that came with the programs: in the folder of the maker's shared data, else beside the program.
QString CommonDataFile(const QString& folder, const QString& name);

}  // namespace misc
