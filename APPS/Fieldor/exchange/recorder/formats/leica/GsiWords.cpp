/*
 * Cuts a line into GSI words and turns their data into names and metres. EachGsiWord takes off the
 * marks at the start of the line, which also tell whether the data have 8 or 16 characters, and
 * then calls SplitGsiWord until the line is used up. Whole words go to the caller one by one,
 * before the rest of the line has been looked at. A damaged piece is skipped, so the words after
 * it still count. The words are views into the line and mustn't be kept longer than its text.
 */
#include "APPS/Fieldor/exchange/recorder/formats/leica/GsiWords.h"

#include "APPS/Fieldor/exchange/recorder/formats/Records.h"

namespace fieldor {

QString GsiWord::Name() const { return NormalizePointNumber(raw::Plain(data)); }

std::optional<double> GsiWord::Length(FieldImport& book) const {
    const QChar unit = information.back();
    book.LengthsAreIn(unit == u'1' || unit == u'7' ? LengthUnit::Foot : LengthUnit::Metre);
    // "+00012345" is 12.345 with unit 0, 1.2345 with unit 6 and 0.12345 with unit 8. Units 1 and 7
    // have the same three and four decimals, but in feet.
    return book.Length(data, unit == u'8' ? 100000 : unit == u'6' || unit == u'7' ? 10000 : 1000);
}

std::expected<GsiWord, QStringView> SplitGsiWord(QStringView& block, bool gsi16) {
    constexpr qsizetype kSignAt = 6;
    while (raw::First(block) == u' ') block = block.sliced(1);
    // The sign follows two digits of index and four characters of information, so a word has 15
    // characters, or 23 with the long data.
    const qsizetype length = kSignAt + 1 + (gsi16 ? 16 : 8);
    const QStringView word = block.left(length);
    // The size is tested first, as the other tests look at fixed places. The last one wants a
    // blank or the end after the word; without it, data with a digit too many would pass as whole.
    const bool whole = word.size() == length && word[0].isDigit() && word[1].isDigit() &&
                       (word[kSignAt] == u'+' || word[kSignAt] == u'-') &&
                       (block.size() == length || block[length] == u' ');
    if (!whole) {
        const QStringView damaged = raw::Before(block, u' ');
        // The piece is dropped up to and including its blank, so that the next call starts at a
        // new word.
        block = raw::From(block, damaged.size() + 1);
        return std::unexpected(damaged);
    }
    block = block.sliced(length);
    // The first word of a block has its number there, whose last digit is no unit.
    QStringView information = word.sliced(2, 4);
    // In "110001+00000101" the information is "0001", and its last digit would be read as feet.
    // Dots stand for no unit.
    if (std::ranges::all_of(information, [](QChar c) { return c.isDigit(); })) information = u"....";
    return GsiWord{word[0].digitValue() * 10 + word[1].digitValue(), information, word.sliced(kSignAt)};
}

bool EachGsiWord(QStringView block, FieldImport& book, const std::function<void(const GsiWord&)>& take) {
    block = block.trimmed();
    if (block.startsWith(u"! ----+")) return true;  // the end of a file
    if (block.startsWith(u'w')) block = block.sliced(1);
    const bool gsi16 = block.startsWith(u'*');
    if (gsi16) block = block.sliced(1);
    QStringView damaged;
    // A "w" can close the line too. Its blank is still there, since a whole word is cut off
    // without the blank after it.
    while (!block.isEmpty() && block != u" w") {
        const auto word = SplitGsiWord(block, gsi16);
        if (word)
            take(*word);
        else if (damaged.isEmpty())
            damaged = word.error();
    }
    // Only the first damaged piece is named, cut to 40 characters, so a spoiled line gives one
    // remark.
    if (!damaged.isEmpty()) book.Remark(QStringLiteral("uszkodzone słowo [%1]").arg(damaged.left(40)));
    return damaged.isEmpty();
}

}  // namespace fieldor
