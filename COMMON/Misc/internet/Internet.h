#pragma once
#include <QString>
#include <QStringList>

namespace misc {

// Whether this machine is in a network at all; a server may still be out of reach.
bool IsInternetConnected();

// Fetches an address into a file, which is written once the answer is complete. False: it stays as it was. Header lines
// are such as "Accept: text/xml"; credentials in "Authorization: Basic" go to no other server than that of the address.
bool DownloadFile(const QString& address, const QString& file, const QStringList& headers = {});

}  // namespace misc
