#include "COMMON/CAD/store/Trailer.h"

#include <QtEndian>
#include <algorithm>
#include <functional>
#include <numeric>
#include <ranges>
#include <span>
#include <stdexcept>

namespace cad {
namespace {

// How an array of integers is written. A reader takes all of them.
enum class Layout { Fixed, Variable, SignedVariable, Sorted, Offsets, SignedOffsets };

constexpr size_t kValuesOfChunk = 13000;  // of at most 5 bytes: a chunk stays below 64 KiB
constexpr qsizetype kBytesOfChunk = 65536;
constexpr qint64 kLargestGap = 65535;          // between neighbours in the sorted layout
constexpr qint64 kLargest32BitData = 1 << 30;  // from here on offsets have 64 bits

// More is damage, and would only eat the memory or run over.
constexpr quint64 kMostRecords = 100'000'000;
constexpr qint64 kLargestRecord = 1LL << 35;

// A byte that begins a code of the sorted layout; others are the difference itself.
enum SortedCode : uchar { Difference16 = 0, Run16 = 254, Run8 = 255 };

using Values = std::vector<qint64>;

class Writer {
public:
    void Byte(int value) { fBytes += char(value); }

    template <typename T>
    void Fixed(T value) {
        value = qToLittleEndian(value);
        fBytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    }

    void Variable(quint64 value) {
        for (; value >= 0x80; value >>= 7) Byte(int(value & 0x7F) | 0x80);
        Byte(int(value));
    }

    void Chunk(const QByteArray& bytes) {
        Fixed(quint32(bytes.size()));
        fBytes += bytes;
    }

    void Chunks(const Values& values, void (Writer::*write)(std::span<const qint64>)) {
        for (size_t begin = 0; begin < values.size(); begin += kValuesOfChunk) {
            Writer chunk;
            (chunk.*write)(std::span(values).subspan(begin, std::min(kValuesOfChunk, values.size() - begin)));
            Chunk(chunk.fBytes);
        }
    }

    void Integers(const Values& values) {
        Variable(values.size());
        if (values.empty()) return;
        Byte(int(Layout::Variable));
        Chunks(values, &Writer::EachVariable);
    }

    void Sorted(const Values& values) {
        const auto tooFar = [](qint64 a, qint64 b) { return b - a > kLargestGap; };
        if (std::ranges::adjacent_find(values, tooFar) != values.end()) return Integers(values);
        Variable(values.size());
        if (values.empty()) return;
        Byte(int(Layout::Sorted));
        Chunks(values, &Writer::EachSorted);
    }

    void Offsets(const Values& values, bool are64Bit) {
        Variable(values.size());
        if (values.empty()) return;
        Byte(are64Bit ? 1 : int(Layout::Offsets));
        Variable(values.front());
        if (values.size() == 1) return;
        Values steps(values.size());
        std::adjacent_difference(values.begin(), values.end(), steps.begin());
        steps.erase(steps.begin());
        const bool isEven = std::ranges::all_of(steps, [&](qint64 s) { return s == steps[0]; });
        const bool hasStep = isEven && steps[0] > 0 && steps[0] < std::numeric_limits<int>::max();
        Variable(hasStep ? steps[0] : 0);
        if (!hasStep) Chunks(steps, &Writer::EachVariable);
    }

    void Texts(const std::vector<QByteArray>& texts) {
        Variable(texts.size());
        if (texts.empty()) return;
        const qsizetype size = texts[0].size();
        const bool sameSize = std::ranges::all_of(texts, [&](const QByteArray& t) { return t.size() == size; });
        Variable(sameSize ? size : 0);
        Writer chunk;
        for (const QByteArray& text : texts) {
            if (!chunk.fBytes.isEmpty() && chunk.fBytes.size() + text.size() + 5 > kBytesOfChunk)
                Chunk(std::exchange(chunk.fBytes, {}));
            if (!sameSize || size == 0) chunk.Variable(text.size());
            chunk.fBytes += text;
        }
        Chunk(chunk.fBytes);
    }

    QByteArray fBytes;

private:
    void EachVariable(std::span<const qint64> values) {
        for (const qint64 value : values) Variable(value);
    }

    void EachSorted(std::span<const qint64> values) {
        Fixed(quint32(values[0]));
        for (size_t i = 1; i < values.size();) {
            const qint64 difference = values[i] - values[i - 1];
            size_t run = 0;
            while (i + run < values.size() && values[i + run] == values[i - 1] + qint64(run) + 1) ++run;
            if (run > 2) {
                Run(run);
                i += run;
                continue;
            }
            if (difference > 0 && difference < Run16) {
                Byte(int(difference));
            } else {
                Byte(Difference16);
                Fixed(quint16(difference));
            }
            ++i;
        }
    }

    void Run(size_t length) {
        if (length < 256) {
            Byte(Run8);
            Byte(int(length));
        } else {
            Byte(Run16);
            Fixed(quint16(length));
        }
    }
};

struct Damaged : std::runtime_error {
    Damaged() : std::runtime_error("damaged trailer") {}
};

void Require(bool condition) {
    if (!condition) throw Damaged();
}

qint64 Unfolded(quint64 value) { return value % 2 ? qint64(value / 2) + 1 : -qint64(value / 2); }

class Reader {
public:
    explicit Reader(QByteArrayView bytes) : fBytes(bytes) {}

    bool AtEnd() const { return fBytes.isEmpty(); }

    QByteArrayView Take(quint64 size) {
        Require(size <= quint64(fBytes.size()));
        const QByteArrayView taken = fBytes.first(size);
        fBytes = fBytes.sliced(size);
        return taken;
    }

    template <typename T>
    T Fixed() {
        return qFromLittleEndian<T>(Take(sizeof(T)).data());
    }

    quint64 Variable() {
        quint64 value = 0;
        for (int shift = 0; shift < 64; shift += 7) {
            const auto byte = Fixed<uchar>();
            value |= quint64(byte & 0x7F) << shift;
            if (byte < 0x80) return value;
        }
        throw Damaged();
    }

    size_t Count() {
        const quint64 count = Variable();
        Require(count <= kMostRecords);
        return count;
    }

    Values Integers(size_t count) {
        Require(Count() == count);
        if (count == 0) return {};
        const auto layout = Layout(Fixed<uchar>());
        Values values;
        switch (layout) {
            case Layout::Fixed:
                while (values.size() < count) values.push_back(Fixed<quint32>());
                return values;
            case Layout::Variable:
                return Chunks(std::move(values), count, [](Reader& r, Values& v) { v.push_back(r.Variable()); });
            case Layout::SignedVariable:
                return Chunks(std::move(values), count,
                              [](Reader& r, Values& v) { v.push_back(Unfolded(r.Variable())); });
            case Layout::Sorted:
                return Sorted(count);
            case Layout::Offsets:
            case Layout::SignedOffsets:
                return Offsets(count, layout == Layout::SignedOffsets);
        }
        throw Damaged();
    }

    Values LongOffsets(size_t count) {
        Require(Count() == count);
        if (count == 0) return {};
        Require(Fixed<uchar>() == 1);
        return Offsets(count, false);
    }

    std::vector<QByteArray> Texts(size_t count) {
        Require(Count() == count);
        std::vector<QByteArray> texts;
        if (count == 0) return texts;
        const quint64 size = Variable();
        return Chunks(std::move(texts), count, [size](Reader& r, std::vector<QByteArray>& all) {
            all.push_back(r.Take(size ? size : r.Variable()).toByteArray());
        });
    }

private:
    // Each chunk holds whole values; `next` reads one or more of them.
    template <typename List, typename Next>
    List Chunks(List values, size_t count, Next next) {
        while (values.size() < count) {
            Reader chunk(Take(Fixed<quint32>()));
            Require(!chunk.AtEnd());
            while (!chunk.AtEnd() && values.size() < count) next(chunk, values);
        }
        Require(values.size() == count);
        return values;
    }

    Values Sorted(size_t count) {
        Values values;
        while (values.size() < count) {
            Reader chunk(Take(Fixed<quint32>()));
            values.push_back(chunk.Fixed<quint32>());
            while (!chunk.AtEnd() && values.size() < count) chunk.SortedValues(values, count);
        }
        return values;
    }

    void SortedValues(Values& values, size_t count) {
        const auto code = Fixed<uchar>();
        if (code == Run8 || code == Run16) {
            const size_t run = code == Run8 ? Fixed<uchar>() : Fixed<quint16>();
            Require(run <= count - values.size());
            for (size_t i = 0; i < run; ++i) values.push_back(values.back() + 1);
        } else {
            values.push_back(values.back() + (code == Difference16 ? Fixed<quint16>() : code));
        }
    }

    static qint64 Step(qint64 value) {
        Require(value >= -kLargestRecord && value <= kLargestRecord);
        return value;
    }

    Values Offsets(size_t count, bool areSigned) {
        Values values{Step(Variable())};
        if (count == 1) return values;
        if (const qint64 step = Step(Variable()); step > 0) {
            while (values.size() < count) values.push_back(values.back() + step);
            return values;
        }
        return Chunks(std::move(values), count, [areSigned](Reader& r, Values& v) {
            const quint64 difference = r.Variable();
            v.push_back(v.back() + Step(areSigned ? Unfolded(difference) : qint64(difference)));
        });
    }

    QByteArrayView fBytes;
};

template <typename Range>
Values ToValues(const Range& range) {
    return Values(std::ranges::begin(range), std::ranges::end(range));
}

std::vector<int> ToIDs(const Values& values) {
    Require(std::ranges::all_of(values, [](qint64 v) { return v > 0 && v <= std::numeric_limits<int>::max(); }));
    return std::vector<int>(values.begin(), values.end());
}

bool Ascends(const auto& values) { return std::ranges::adjacent_find(values, std::greater_equal()) == values.end(); }

StoreIndex Read(Reader reader, StoreLayout layout) {
    const size_t count = reader.Count(), deleted = reader.Count(), aliases = reader.Count();
    Require(count >= deleted + aliases);
    StoreIndex index;
    if (layout == StoreLayout::Keyed) {
        const size_t live = count - deleted - aliases;
        const std::vector<int> ids = ToIDs(reader.Integers(live));
        const std::vector<QByteArray> keys = reader.Texts(live);
        for (size_t i = 0; i < live; ++i) index.keys.emplace(keys[i], ids[i]);
        Require(index.keys.size() == live);
    }
    if (count == 0) return index;
    index.currentID = ToIDs({qint64(reader.Variable())})[0];
    index.ids = ToIDs(reader.Integers(count));
    for (const int id : ToIDs(reader.Integers(deleted))) index.deleted.insert(id);
    const std::vector<int> sources = ToIDs(reader.Integers(aliases)), targets = ToIDs(reader.Integers(aliases));
    for (size_t i = 0; i < aliases; ++i) index.SetAlias(sources[i], targets[i]);
    index.ends = reader.Fixed<uchar>() == 1 ? reader.LongOffsets(count) : reader.Integers(count);
    Require(Ascends(index.ids) && index.ids.back() <= index.currentID);
    Require(index.ends.front() >= 0 && std::ranges::is_sorted(index.ends));
    Require(index.deleted.size() == deleted && index.visible.size() == aliases);
    return index;
}

}  // namespace

void StoreIndex::SetAlias(int id, int newest) {
    RemoveAlias(id);
    aliases[id] = newest;
    visible[newest] = id;
}

void StoreIndex::RemoveAlias(int id) {
    const auto alias = aliases.find(id);
    if (alias == aliases.end()) return;
    visible.erase(alias->second);
    aliases.erase(alias);
}

StoreFooter ReadStoreFooter(const QByteArray& lastBytes) {
    if (lastBytes.size() != StoreFooter::kSize) return {};
    return {qFromLittleEndian<quint32>(lastBytes.data()), qFromLittleEndian<quint32>(lastBytes.data() + 4)};
}

QByteArray WriteStoreTrailer(const StoreIndex& index, StoreLayout layout) {
    Writer writer;
    writer.Variable(index.ids.size());
    writer.Variable(index.deleted.size());
    writer.Variable(index.aliases.size());
    if (layout == StoreLayout::Keyed) {
        writer.Integers(ToValues(index.keys | std::views::values));
        std::vector<QByteArray> keys;
        std::ranges::copy(index.keys | std::views::keys, std::back_inserter(keys));
        writer.Texts(keys);
    }
    writer.Variable(index.currentID);
    writer.Sorted(ToValues(index.ids));
    writer.Sorted(ToValues(index.deleted));
    writer.Sorted(ToValues(index.aliases | std::views::keys));
    writer.Integers(ToValues(index.aliases | std::views::values));
    const bool are64Bit = index.DataEnd() > kLargest32BitData;
    writer.Byte(are64Bit);
    writer.Offsets(index.ends, are64Bit);
    writer.Fixed(quint32(writer.fBytes.size() + StoreFooter::kSize));
    writer.Fixed(quint32(layout));
    return writer.fBytes;
}

std::optional<StoreIndex> ReadStoreTrailer(const QByteArray& trailer, StoreLayout layout, qint64 dataEnd) {
    try {
        const StoreIndex index = Read(Reader(trailer), layout);
        return index.DataEnd() == dataEnd ? std::optional(index) : std::nullopt;
    } catch (const Damaged&) {
        return std::nullopt;
    }
}

}  // namespace cad
