#pragma once
#include <QStringList>
#include <functional>
#include <optional>

namespace gis {

// Asks the server for NAME.LANGUAGE.upd, whose lines are the version on offer, the address of a page about it and a
// description. Nothing is installed.
class TUpdatesChecker {
public:
    TUpdatesChecker();
    void CheckForUpdates();
    void CheckForUpdatesAsync();  // returns at once; the checker need not outlive it
    void CheckForUpdatesInBackground(bool async);

private:
    struct Offer {
        QString version, page, description;
    };
    bool PrepareAddresses();
    static std::optional<Offer> Download(const QStringList& addresses, const std::function<bool()>& goOn = {});
    void Report(const std::optional<Offer>& offer) const;
    void Propose(const Offer& offer) const;

    double RecentCheckAge;  // days since 30 December 1899
    double IgnoredVersion;
    QStringList URLs;
    bool InBackgroundMode = false;
};

}  // namespace gis
