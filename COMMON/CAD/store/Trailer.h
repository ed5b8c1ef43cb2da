#pragma once
#include <QByteArray>
#include <map>
#include <optional>
#include <set>
#include <vector>

// What stands behind the records of a store and tells all about them.
namespace cad {

enum class StoreLayout : quint32 { Numbered = 0xABAB0006, Keyed = 0xABAB0007 };

struct StoreIndex {
    int currentID = 0;               // the last one handed out
    std::vector<int> ids;            // of the records in the file, ascending
    std::vector<qint64> ends;        // of each record; it begins where the one before it ends
    std::set<int> deleted;           // their bytes stay in the file
    std::map<int, int> aliases;      // an updated ID and the one under which its newest data stand
    std::map<int, int> visible;      // the same the other way round
    std::map<QByteArray, int> keys;  // of a keyed store, for all live records

    void SetAlias(int id, int newest);
    void RemoveAlias(int id);
    qint64 DataEnd() const { return ends.empty() ? 0 : ends.back(); }
};

// The last bytes of every store: the length of its trailer and its layout.
struct StoreFooter {
    static constexpr qsizetype kSize = 8;
    qint64 trailerLength = 0;
    quint32 magic = 0;
};
StoreFooter ReadStoreFooter(const QByteArray& lastBytes);

QByteArray WriteStoreTrailer(const StoreIndex& index, StoreLayout layout);

// Nothing when the trailer is damaged or does not fit a data area that ends at `dataEnd`.
std::optional<StoreIndex> ReadStoreTrailer(const QByteArray& trailer, StoreLayout layout, qint64 dataEnd);

}  // namespace cad
