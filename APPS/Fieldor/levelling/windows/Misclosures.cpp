#include "APPS/Fieldor/levelling/windows/Misclosures.h"

#include "APPS/Fieldor/core/geometry/Misclosure.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {

static void Tell(TaskWindow& line, const char* misclosure, const QString& text, bool isSeen) {
    line.TellOnce(QByteArray(misclosure) + "OverLimit", text, isSeen);
}

bool Spreads(TaskWindow& line, const Misclosure& misclosure) {
    using platform::Prompts;
    const auto& [name, text, isOverLimit, wasSpread] = misclosure;
    const QVariant before = line.State(name);
    const bool asks = !line.IsUnattended();
    bool spreads = before.toBool();
    if (asks) {
        const QString limit = isOverLimit ? QStringLiteral("\r\nPrzekracza odchyłkę dopuszczalną") : QString();
        spreads = Prompts::The().AskYesNo(text + limit + QStringLiteral("\r\nrozrzucić?"),
                                          isOverLimit ? Prompts::Icon::Loss : Prompts::Icon::Information);
    } else if (!before.isValid()) {
        spreads = wasSpread();
    }
    line.SetState(name, spreads);
    Tell(line, name, isOverLimit ? OverLimit(text) : spreads ? QString() : LeftUnspread(text), asks);
    return spreads;
}

bool ClosesInHeight(TaskWindow& line, double misclosure) {
    return platform::RoundAsShown(misclosure, std::max(line.Program().Setup().ndigh, 3)) == 0;
}

void TellOverLimit(TaskWindow& line, const Misclosure& misclosure) {
    Tell(line, misclosure.name, misclosure.isOverLimit ? OverLimit(misclosure.text) : QString(), false);
}

// A free station has its place from others.
void TellOwnEnds(TaskWindow& line, const QStringList& ends, size_t part) {
    QStringList own;
    platform::Query stations(line.Program().Database(),
                             "select ID, N1 from MASTER where Type = 'STN' and N1 in "
                             "(select Nr from DETAIL where Master = :line union "
                             "select Nr1 from DETAIL where Master = :line)");
    for (stations.Bind("line", line.Ms.Id()).Open(); !stations.Eof(); stations.Next())
        for (const QString& nr : ends)
            if (PktNrOf(stations.Text(u"N1")) != nr &&
                line.Program().Points().IsPlacedBy(nr, stations.Integer(u"ID"), part))
                own << nr;
    own.removeDuplicates();
    const QString text = NamePoints(
        u"Ciąg nawiązano do punktów wyznaczonych z jego własnych stanowisk, więc odchyłki niczego nie sprawdzają", own);
    line.TellOnce("ownEnds", own.isEmpty() ? QString() : text);
}

}  // namespace fieldor
