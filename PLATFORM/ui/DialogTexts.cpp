#include "PLATFORM/ui/DialogTexts.h"

namespace platform {
namespace {

std::optional<QHash<QString, QString>> given;

}  // namespace

QString DialogText(const char* english) {
    static const QHash<QString, QString> polish{{"&Yes", "&Tak"},       {"&No", "&Nie"},     {"Cancel", "Anuluj"},
                                                {"&Abort", "Przerwij"}, {"&Help", "&Pomoc"}, {"&Ignore", "&Ignoruj"}};
    return (given ? *given : polish).value(english, english);
}

void SetDialogTexts(QHash<QString, QString> texts) { given = std::move(texts); }
bool HasDialogTexts() { return given.has_value(); }

}  // namespace platform
