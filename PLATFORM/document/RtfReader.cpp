/*
 * Turns the bytes of an RTF file into an RtfText in one pass. Read() saves the state at an opening
 * brace and restores it at a closing one; Control() splits off words, which Word() looks up in a
 * table of actions; other bytes gather in fBytes. Flush() decodes these with the font then in
 * force, so it has to run before font, letters or kind of group change. Paragraphs, cells and rows
 * collect in the Story that the state points at. Finish() hands them over once the outermost group
 * is closed; a text that ends sooner is an error.
 */
#include <QTextListFormat>
#include <algorithm>
#include <functional>
#include <unordered_map>

#include "PLATFORM/document/Rtf.h"
#include "PLATFORM/text/CodePage.h"

namespace platform {
namespace {

constexpr std::size_t kDeepest = 1000;
constexpr int kLargest = 1'000'000;  // of numbers in the text: some 17 metres
constexpr int kEastEuropean = 238, kAnsi = 0;

// Sizes are in half points, so 24 means 12 points. `script` holds a
// QTextCharFormat::VerticalAlignment, and 0 is normal. Colours are places in the colour table,
// where 0 sets no colour at all. Format() compares these to see whether its last result still
// fits.
struct Letters {
    int font = 0, size = 24, script = 0, color = 0, background = 0;
    bool bold = false, italic = false, underline = false, strike = false;
    bool operator==(const Letters&) const = default;
};

// Lengths are in twips. `list` holds a QTextListFormat style, or 0 outside a list. It stays in
// force from paragraph to paragraph until \\pard puts these defaults back.
struct ParagraphStyle {
    Qt::Alignment alignment = Qt::AlignLeft;
    int left = 0, right = 0, first = 0, above = 0, below = 0, spacing = 0, list = 0;
    bool proportional = false, newPage = false, staysWithNext = false, inTable = false;
    QList<int> tabs;
};

// A body, a header or a footer on its way in.
struct Story {
    // Text climbs step by step: runs gather in `paragraph`, which ends in `blocks` or, within a
    // table, in `cell`; \\cell moves that to `cells`, \\row makes a row of `table` from them, and
    // EndTable puts the table into `blocks`.
    std::vector<TextBlock> blocks;
    Paragraph paragraph;
    bool open = false;  // the paragraph has something, or a break before it
    std::vector<Paragraph> cell;
    std::vector<std::vector<Paragraph>> cells;
    TextTable table;

    // EndRow copies it, so it also serves later rows that come without a definition of their own.
    TableRow shape;  // of the row: its cells without text
    QTextTableCellFormat nextCell;
    int right = 0;  // of the last cell
};

// What a group inherits and gives back at its end. The story is a pointer, so text added within a
// group stays when the state is restored.
struct State {
    Letters letters;
    ParagraphStyle paragraph;
    Story* story = nullptr;
    enum class Kind { Text, Fonts, Colors, Picture, Skipped } kind = Kind::Text;
    int fallback = 1;  // characters after \u that stand for it
};

// The setters for one edge of a cell. The words for a border's style, width and colour don't name
// the edge; they use the one chosen last. All are null while none is chosen.
struct Side {
    void (QTextTableCellFormat::*width)(qreal);
    void (QTextTableCellFormat::*style)(QTextFrameFormat::BorderStyle);
    void (QTextTableCellFormat::*brush)(const QBrush&);
};

class Reader {
public:
    explicit Reader(const QByteArray& rtf) : fText(rtf) {}

    std::expected<RtfText, QString> Read() {
        if (!fText.trimmed().startsWith("{\\rtf")) return std::unexpected(QStringLiteral("To nie jest plik RTF"));
        fState.story = &fBody;
        while (fAt < fText.size()) {
            const char c = fText[fAt++];
            if (c == '{') {
                // Stops a damaged file from piling up states without limit.
                if (fOuter.size() > kDeepest) return std::unexpected(QStringLiteral("Plik RTF jest uszkodzony"));
                // The bytes so far belong to the state outside the group.
                Flush();
                fOuter.push_back(fState);
                fSkip = 0;
            } else if (c == '}') {
                if (fOuter.empty()) break;
                EndGroup();
                // The outermost group is closed; anything behind it isn't read.
                if (fOuter.empty()) return Finish();
            } else if (c == '\\') {
                // Bare line ends, passed over below, are no text in RTF: paragraphs end with
                // \\par.
                Control();
            } else if (c != '\r' && c != '\n') {
                Byte(c);
            }
        }
        return std::unexpected(QStringLiteral("Plik RTF jest uszkodzony: brakuje jego końca"));
    }

private:
    using Kind = State::Kind;
    struct Font {
        QString name;
        // Neither of the two known charsets, so Decoded() goes by the code page of the file.
        int charset = 1;
    };

    std::expected<RtfText, QString> Finish() {
        for (Story* story : {&fBody, &fHeader, &fFooter, &fSubject}) {
            // The last paragraph may have no \\par behind it, and a table ends when something
            // follows it; at the end of the file both are closed here.
            if (story->open) EndParagraph(*story);
            EndTable(*story);
        }
        QString subject;
        for (const TextBlock& block : fSubject.blocks)
            if (const auto* line = std::get_if<Paragraph>(&block)) subject += line->Text();
        return RtfText{fPage, std::move(fBody.blocks), std::move(fHeader.blocks), std::move(fFooter.blocks), subject};
    }

    void EndGroup() {
        Flush();
        // Groups within a picture inherit its kind. The picture ends with the group whose
        // surroundings are no picture, while fState still has its letters and story.
        if (fState.kind == Kind::Picture && fOuter.back().kind != Kind::Picture) EndPicture();
        const Story* story = fState.story;
        // Leaving a header, footer or subject: its last paragraph ends now, before its style is
        // lost with the state.
        if (story != fOuter.back().story && fState.story->open) EndParagraph(*fState.story);
        fState = std::move(fOuter.back());
        fOuter.pop_back();
        fSkip = 0;
    }

    void Control() {
        if (fAt >= fText.size()) return;
        const char c = fText[fAt];
        if (!std::isalpha(static_cast<unsigned char>(c))) {
            ++fAt;
            Symbol(c);
            return;
        }
        const qsizetype start = fAt;
        while (fAt < fText.size() && std::isalpha(static_cast<unsigned char>(fText[fAt]))) ++fAt;
        const QByteArrayView word = QByteArrayView(fText).sliced(start, fAt - start);
        // In \\fs24 followed by a space and Tom, the word is fs, the value 24, the space belongs
        // to the word, and reading goes on at T. A second space would be text.
        const qsizetype digits = fAt;
        if (fAt < fText.size() && fText[fAt] == '-') ++fAt;
        while (fAt < fText.size() && std::isdigit(static_cast<unsigned char>(fText[fAt]))) ++fAt;
        bool given = false;
        // Fails without digits and also when the number is too big for an int; the word then
        // counts as one without a number.
        const int value = QByteArrayView(fText).sliced(digits, fAt - digits).toInt(&given);
        if (fAt < fText.size() && fText[fAt] == ' ') ++fAt;
        Word(word, given ? std::optional(value) : std::nullopt);
    }

    void Symbol(char c) {
        switch (c) {
            case '\'': {
                const QByteArray byte = QByteArray::fromHex(fText.mid(fAt, 2));
                // This may step past the end of a text cut short; the loop in Read() then stops
                // with its error.
                fAt += 2;
                // Goes through Byte, so that it is decoded with its neighbours and counts as one
                // character when a fallback is skipped.
                if (!byte.isEmpty()) Byte(byte[0]);
                return;
            }
            case '*':
                // Word() takes this up: if it doesn't know the next word, it skips the group.
                fOptional = true;
                return;
            case '~':
                Text(QChar(QChar::Nbsp));
                return;
            case '_':
                Text(QChar(0x2011));
                return;
            case '-':
                Text(QChar(QChar::SoftHyphen));
                return;
            case '\r':
            case '\n':
                // A backslash before a line end means the same as \\par.
                EndParagraph(*fState.story);
                return;
            default:
                // Such as an escaped brace or backslash, which stands for itself.
                Byte(c);
        }
    }

    // One byte of text in the code page of its font.
    void Byte(char c) {
        if (fSkip > 0) {
            --fSkip;
            return;
        }
        // What the bytes are depends on the kind: text, the name of a font, or the hex digits of a
        // picture. Those of a colour table are thrown away at its semicolon.
        if (fState.kind != Kind::Skipped) fBytes += c;
        if (fState.kind == Kind::Colors && c == ';') EndColor();
        if (fState.kind == Kind::Fonts && c == ';') EndFont();
    }

    void Text(QChar c) {
        if (fSkip > 0) {
            --fSkip;
            return;
        }
        // Bytes that came earlier have to stand before this character.
        Flush();
        if (fState.kind == Kind::Text) Add(c);
        if (fState.kind == Kind::Fonts) fFontName += c;
    }

    void Flush() {
        // The digits of a picture stay in fBytes until EndPicture takes them.
        if (fBytes.isEmpty() || (fState.kind != Kind::Text && fState.kind != Kind::Fonts)) return;
        if (fState.kind == Kind::Text) Add(Decoded(fFonts[fState.letters.font].charset));
        if (fState.kind == Kind::Fonts) fFontName += Decoded(fFonts[fFont].charset);
        fBytes.clear();
    }

    QString Decoded(int charset) const {
        // The font goes before the file: charset 238 uses Decode(), charset 0 is western even in a
        // file of code page 1250, and other charsets follow the file.
        if (charset == kEastEuropean || (charset != kAnsi && fCodePage == 1250)) return Decode(fBytes);
        // The western page: Latin 1 with letters in place of control characters.
        static constexpr QStringView western = u"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008dŽ\u008f\u0090‘’“”•–—˜™š›œ\u009džŸ";
        // Latin 1 gives each byte the character of the same number. Those from 0x80 to 0x9f are
        // then replaced by place: 0x80 takes entry 0, the euro sign. So the row above needs all
        // its 32 entries, gaps included.
        QString text = QString::fromLatin1(fBytes);
        for (QChar& c : text)
            if (c.unicode() >= 0x80 && c.unicode() < 0xa0) c = western[c.unicode() - 0x80];
        return text;
    }

    void Add(const QString& text) {
        Story& story = *fState.story;
        const QTextCharFormat& format = Format();
        // Text in the same format extends the last run, so a paragraph doesn't fall apart at each
        // flush. A run with a picture takes no text.
        if (!story.paragraph.runs.empty() && story.paragraph.runs.back().format == format &&
            story.paragraph.runs.back().picture.isNull())
            story.paragraph.runs.back().text += text;
        else
            story.paragraph.runs.push_back({text, format});
        story.open = true;
    }

    const QTextCharFormat& Format() {
        const Letters& letters = fState.letters;
        // Keeps the last result, since successive pieces mostly share their letters. Only the
        // letters are compared: the font and colour tables have to be read before the text that
        // uses them.
        if (fFormatKnown && letters == fFormatOf) return fFormat;
        fFormatKnown = true;
        fFormatOf = letters;
        fFormat = QTextCharFormat();
        if (const QString& name = fFonts[letters.font].name; !name.isEmpty()) fFormat.setFontFamilies({name});
        fFormat.setFontPointSize(letters.size / 2.0);
        if (letters.bold) fFormat.setFontWeight(QFont::Bold);
        if (letters.italic) fFormat.setFontItalic(true);
        if (letters.underline) fFormat.setFontUnderline(true);
        if (letters.strike) fFormat.setFontStrikeOut(true);
        if (letters.script) fFormat.setVerticalAlignment(QTextCharFormat::VerticalAlignment(letters.script));
        if (letters.color) fFormat.setForeground(Color(letters.color));
        if (letters.background) fFormat.setBackground(Color(letters.background));
        return fFormat;
    }

    // A number outside the table gives black.
    QColor Color(int index) const { return fColors.value(index, Qt::black); }

    void EndColor() {
        fColors.append(fColor);
        // Parts that the next colour leaves out are then 0. An entry with nothing before its
        // semicolon comes out black as well.
        fColor = Qt::black;
        fBytes.clear();
    }

    void EndFont() {
        // The name is decoded with the charset of its own font, which has to stand before it.
        Flush();
        // Drops the semicolon that ended the name, which Byte() had already added.
        fFonts[fFont].name = fFontName.chopped(1).trimmed();
        fFontName.clear();
    }

    QTextBlockFormat BlockFormat() const {
        const ParagraphStyle& style = fState.paragraph;
        QTextBlockFormat format;
        format.setAlignment(style.alignment);
        const int list = style.list ? kListIndent : 0;
        const std::pair<void (QTextBlockFormat::*)(qreal), int> lengths[] = {
            {&QTextBlockFormat::setLeftMargin, style.left - list},
            {&QTextBlockFormat::setRightMargin, style.right},
            {&QTextBlockFormat::setTextIndent, style.first + list},
            {&QTextBlockFormat::setTopMargin, style.above},
            {&QTextBlockFormat::setBottomMargin, style.below}};
        for (const auto& [set, value] : lengths)
            if (value != 0) (format.*set)(FromTwips(value));
        if (style.proportional && style.spacing > 0)
            format.setLineHeight(style.spacing / 2.4, QTextBlockFormat::ProportionalHeight);
        QList<QTextOption::Tab> tabs;
        for (const int tab : style.tabs) tabs.append(QTextOption::Tab(FromTwips(tab), QTextOption::LeftTab));
        if (!tabs.isEmpty()) format.setTabPositions(tabs);
        if (style.newPage) format.setPageBreakPolicy(QTextFormat::PageBreak_AlwaysBefore);
        if (style.staysWithNext) format.setProperty(kStaysWithNext, true);
        return format;
    }

    void EndParagraph(Story& story) {
        // First of all, so that the last bytes still get into the paragraph that is taken away
        // below.
        Flush();
        Paragraph paragraph = std::exchange(story.paragraph, {});
        paragraph.format = BlockFormat();
        // The letters in force at the end of the paragraph, kept even when it has no text.
        paragraph.mark = Format();
        paragraph.listStyle = fState.paragraph.list;
        // Serves one paragraph, the first that ends after \\page. \\pagebb, in contrast, lasts
        // until \\pard or \\pagebb0.
        if (std::exchange(fBreak, false)) paragraph.format.setPageBreakPolicy(QTextFormat::PageBreak_AlwaysBefore);
        story.open = false;
        if (fState.paragraph.inTable) {
            story.cell.push_back(std::move(paragraph));
            return;
        }
        // A paragraph outside a table ends the one before it, which has to come first in the
        // blocks.
        EndTable(story);
        story.blocks.emplace_back(std::move(paragraph));
    }

    void EndCell() {
        Story& story = *fState.story;
        // A cell may come without \\intbl. Its last paragraph would then land in the text and end
        // the table.
        fState.paragraph.inTable = true;
        EndParagraph(story);
        story.cells.push_back(std::exchange(story.cell, {}));
    }

    void EndRow() {
        Story& story = *fState.story;
        TableRow row = story.shape;
        // For cells without a \\cellx. With a text width of 9000, three cells and one definition,
        // the other two get 3000 each. The 1 avoids dividing by zero in a row without cells.
        const int even = fPage.TextWidth() / int(std::max<std::size_t>(1, story.cells.size()));
        while (row.cells.size() < story.cells.size()) row.cells.push_back({{}, {}, even});
        // When there are more definitions than texts, the remaining cells stay empty.
        for (std::size_t i = 0; i < story.cells.size(); ++i) row.cells[i].text = std::move(story.cells[i]);
        story.cells.clear();
        if (row.cells.empty()) return;

        auto& first = row.cells.front().text;
        // A break before the first paragraph of a row becomes a break before a table: the one so
        // far ends, and a new one begins with this row. The paragraph loses its break, since the
        // table now carries it.
        const bool newPage =
            !first.empty() && first.front().format.pageBreakPolicy() & QTextFormat::PageBreak_AlwaysBefore;
        if (newPage) first.front().format.clearProperty(QTextFormat::PageBreakPolicy);
        // Header rows stand at the top of a table. After two header rows and a plain one, another
        // header row begins a second table.
        const bool headerAgain = row.header && !story.table.rows.empty() && !story.table.rows.back().header;
        if (newPage || headerAgain) EndTable(story);
        // Left edge and page break are those of the first row; later rows don't change them.
        if (story.table.rows.empty()) story.table.left = fRowLeft, story.table.newPage = newPage;
        story.table.rows.push_back(std::move(row));
    }

    static void EndTable(Story& story) {
        if (!story.table.rows.empty()) story.blocks.emplace_back(std::exchange(story.table, {}));
    }

    void EndPicture() {
        // Raw data from \\bin goes before hex digits. fromHex passes over whatever is no digit.
        QImage image = QImage::fromData(fBinary.isEmpty() ? QByteArray::fromHex(fBytes) : fBinary);
        // Emptied even when the picture can't be read; the digits would otherwise turn up as text
        // behind the group.
        fBytes.clear();
        fBinary.clear();
        if (image.isNull()) return;
        QTextImageFormat format;
        format.merge(Format());  // for what is typed behind it
        // Without a size in the file none is set.
        if (fPictureWidth > 0) format.setWidth(FromTwips(fPictureWidth));
        if (fPictureHeight > 0) format.setHeight(FromTwips(fPictureHeight));
        fState.story->paragraph.runs.push_back({{}, format, image});
        fState.story->open = true;
    }

    void Enter(Story& story) {
        fState.story = &story;
        // The paragraph style of the body has no say here; it returns with the state at the end of
        // the group.
        fState.paragraph = {};
    }

    void Word(QByteArrayView word, std::optional<int> value) {
        // \\* counts for one word, whatever becomes of it.
        const bool optional = std::exchange(fOptional, false);
        if (word == "bin") {
            // The raw bytes may hold braces and backslashes, so they are jumped over even in a
            // skipped group. This stands before the limit on numbers because pictures can have
            // more than a million bytes. The length is cut to what is left of the text.
            const qsizetype length = std::clamp<qsizetype>(value.value_or(0), 0, fText.size() - fAt);
            if (fState.kind == Kind::Picture) fBinary = fText.mid(fAt, length);
            fAt += length;
            return;
        }
        if (fState.kind == Kind::Skipped && word != "subject") return;  // the only property that is needed
        // Keeps later sums and differences of lengths well within an int.
        if (value) value = std::clamp(*value, -kLargest, kLargest);
        // The action may change letters or kind, and the bytes so far belong to the old ones.
        Flush();
        // Unknown words do nothing by themselves, and the text of their group is kept; after \\*
        // the group is skipped.
        const auto action = Words().find(word.toByteArray());
        if (action != Words().end())
            action->second(*this, value.value_or(1), value.has_value());
        else if (optional)
            fState.kind = Kind::Skipped;
    }

    // What each word does; `n` is 1 for a word without a number.
    using Action = std::function<void(Reader&, int n, bool given)>;
    struct Hash {
        std::size_t operator()(const QByteArray& word) const { return qHash(word); }
    };
    using WordTable = std::unordered_map<QByteArray, Action, Hash>;
    static const WordTable& Words();
    static void AddPageWords(WordTable& words);
    static void AddLetterWords(WordTable& words);
    static void AddParagraphWords(WordTable& words);
    static void AddTableWords(WordTable& words);

    // A reference: the bytes have to outlive the reader.
    const QByteArray& fText;
    qsizetype fAt = 0;
    State fState;
    // Empty before the first brace and after the last.
    std::vector<State> fOuter;
    Story fBody, fHeader, fFooter, fSubject;
    PageSetup fPage;
    int fCodePage = 1252;

    QByteArray fBytes, fBinary;
    int fSkip = 0;           // fallback characters still to come
    bool fOptional = false;  // the next word begins something that may be left out
    bool fBreak = false;     // the next paragraph begins a page

    std::unordered_map<int, Font> fFonts;
    // fFont is the entry of the font table being read, not the font of the text, which is in the
    // state. fDefaultFont is what \\plain returns to.
    int fFont = 0, fDefaultFont = 0;
    QString fFontName;
    QList<QColor> fColors;
    QColor fColor = Qt::black;
    Letters fFormatOf;
    QTextCharFormat fFormat;
    bool fFormatKnown = false;

    // The edge that the next border words are for; \\trowd and \\cellx clear it.
    Side fSide{};
    int fRowLeft = 0;
    int fPictureWidth = 0, fPictureHeight = 0;
};

const Reader::WordTable& Reader::Words() {
    // Built at first use and shared by all readers, so an action keeps nothing of a file in
    // itself: it works on the reader that it is given.
    static const WordTable words = [] {
        WordTable all;
        AddPageWords(all);
        AddLetterWords(all);
        AddParagraphWords(all);
        AddTableWords(all);
        return all;
    }();
    return words;
}

void Reader::AddPageWords(WordTable& words) {
    const auto page = [&](const char* word, int PageSetup::*member) {
        words[word] = [member](Reader& r, int n, bool) { r.fPage.*member = n; };
    };
    page("paperw", &PageSetup::width);
    page("paperh", &PageSetup::height);
    page("margl", &PageSetup::left);
    page("margr", &PageSetup::right);
    page("margt", &PageSetup::top);
    page("margb", &PageSetup::bottom);
    words["ansicpg"] = [](Reader& r, int n, bool) { r.fCodePage = n; };
    // Sets the font of the text as well, for what comes before the first \\f.
    words["deff"] = [](Reader& r, int n, bool) { r.fState.letters.font = r.fDefaultFont = n; };
    words["uc"] = [](Reader& r, int n, bool) { r.fState.fallback = std::max(0, n); };
    // Both words fill the same story; a file that has both gets them one behind the other.
    for (const char* word : {"header", "headerr"}) words[word] = [](Reader& r, int, bool) { r.Enter(r.fHeader); };
    for (const char* word : {"footer", "footerr"}) words[word] = [](Reader& r, int, bool) { r.Enter(r.fFooter); };
    words["subject"] = [](Reader& r, int, bool) {
        // The subject lies within \\info, which is skipped. Its group becomes text again, and at
        // its end the skipping returns.
        r.fState.kind = Kind::Text;
        r.Enter(r.fSubject);
    };
    for (const char* word :
         {"stylesheet", "info",      "pntext",    "fldinst",           "nonshppict", "nonesttables",
          "headerf",    "footerf",   "headerl",   "footerl",           "themedata",  "colorschememapping",
          "datastore",  "xmlnstbl",  "listtable", "listoverridetable", "revtbl",     "rsidtbl",
          "generator",  "bkmkstart", "bkmkend",   "filetbl",           "sp",         "nesttableprops"})
        words[word] = [](Reader& r, int, bool) { r.fState.kind = Kind::Skipped; };
    // Known, though they do nothing: as unknown words behind \\* they would have their group
    // skipped, and with it the pictures and text inside.
    for (const char* word : {"shppict", "shpinst", "shp", "shptxt"}) words[word] = [](Reader&, int, bool) {};

    words["fonttbl"] = [](Reader& r, int, bool) { r.fState.kind = Kind::Fonts; };
    // Otherwise their text would become part of the font's name.
    words["falt"] = words["panose"] = [](Reader& r, int, bool) { r.fState.kind = Kind::Skipped; };
    words["fcharset"] = [](Reader& r, int n, bool) { r.fFonts[r.fFont].charset = n; };
    words["colortbl"] = [](Reader& r, int, bool) { r.fState.kind = Kind::Colors; };
    words["red"] = [](Reader& r, int n, bool) { r.fColor.setRed(std::clamp(n, 0, 255)); };
    words["green"] = [](Reader& r, int n, bool) { r.fColor.setGreen(std::clamp(n, 0, 255)); };
    words["blue"] = [](Reader& r, int n, bool) { r.fColor.setBlue(std::clamp(n, 0, 255)); };

    words["pict"] = [](Reader& r, int, bool) {
        r.fState.kind = Kind::Picture;
        // The size of an earlier picture must not pass to one that gives none.
        r.fPictureWidth = r.fPictureHeight = 0;
    };
    words["picwgoal"] = [](Reader& r, int n, bool) { r.fPictureWidth = n; };
    words["pichgoal"] = [](Reader& r, int n, bool) { r.fPictureHeight = n; };
}

void Reader::AddLetterWords(WordTable& words) {
    const auto flag = [&](const char* word, bool Letters::*member) {
        // \\b comes with n = 1 and turns bold on, \\b0 turns it off.
        words[word] = [member](Reader& r, int n, bool) { r.fState.letters.*member = n != 0; };
    };
    flag("b", &Letters::bold);
    flag("i", &Letters::italic);
    flag("ul", &Letters::underline);
    flag("strike", &Letters::strike);
    words["ulnone"] = [](Reader& r, int, bool) { r.fState.letters.underline = false; };
    // All other letters go back to their defaults, 12 points among them.
    words["plain"] = [](Reader& r, int, bool) { r.fState.letters = {.font = r.fDefaultFont}; };
    // In the font table the word names the entry that follows, in the text the font to use.
    words["f"] = [](Reader& r, int n, bool) { (r.fState.kind == Kind::Fonts ? r.fFont : r.fState.letters.font) = n; };
    words["fs"] = [](Reader& r, int n, bool) { r.fState.letters.size = std::clamp(n, 1, 4000); };
    words["cf"] = [](Reader& r, int n, bool) { r.fState.letters.color = n; };
    words["cb"] = words["chcbpat"] =
        words["highlight"] = [](Reader& r, int n, bool) { r.fState.letters.background = n; };
    words["super"] = [](Reader& r, int n, bool) {
        r.fState.letters.script = n ? QTextCharFormat::AlignSuperScript : 0;
    };
    words["sub"] = [](Reader& r, int n, bool) { r.fState.letters.script = n ? QTextCharFormat::AlignSubScript : 0; };
    words["nosupersub"] = [](Reader& r, int, bool) { r.fState.letters.script = 0; };

    words["u"] = [](Reader& r, int n, bool) {
        r.fSkip = 0;
        // RTF writes numbers above 32767 as negative ones: -3913 becomes 65536 - 3913 = 61623.
        r.Text(QChar(char16_t(n)));
        r.fSkip = r.fState.fallback;
    };
    const std::pair<const char*, char16_t> letters[] = {{"tab", u'\t'},        {"line", QChar::LineSeparator},
                                                        {"emdash", u'—'},      {"endash", u'–'},
                                                        {"bullet", u'•'},      {"lquote", u'‘'},
                                                        {"rquote", u'’'},      {"ldblquote", u'“'},
                                                        {"rdblquote", u'”'},   {"emspace", u'\u2003'},
                                                        {"enspace", u'\u2002'}};
    for (const auto& [word, letter] : letters) words[word] = [letter](Reader& r, int, bool) { r.Text(QChar(letter)); };
}

void Reader::AddParagraphWords(WordTable& words) {
    const auto length = [&](const char* word, int ParagraphStyle::*member) {
        words[word] = [member](Reader& r, int n, bool) { r.fState.paragraph.*member = n; };
    };
    length("li", &ParagraphStyle::left);
    length("ri", &ParagraphStyle::right);
    length("fi", &ParagraphStyle::first);
    length("sb", &ParagraphStyle::above);
    length("sa", &ParagraphStyle::below);
    length("sl", &ParagraphStyle::spacing);
    const std::pair<const char*, Qt::Alignment> alignments[] = {
        {"ql", Qt::AlignLeft}, {"qc", Qt::AlignHCenter}, {"qr", Qt::AlignRight}, {"qj", Qt::AlignJustify}};
    for (const auto& [word, alignment] : alignments)
        words[word] = [alignment](Reader& r, int, bool) { r.fState.paragraph.alignment = alignment; };
    words["slmult"] = [](Reader& r, int n, bool) { r.fState.paragraph.proportional = n != 0; };
    words["pagebb"] = [](Reader& r, int n, bool) { r.fState.paragraph.newPage = n != 0; };
    words["keepn"] = [](Reader& r, int n, bool) { r.fState.paragraph.staysWithNext = n != 0; };
    words["intbl"] = [](Reader& r, int n, bool) { r.fState.paragraph.inTable = n != 0; };
    words["tx"] = [](Reader& r, int n, bool) { r.fState.paragraph.tabs.append(n); };
    words["pard"] = [](Reader& r, int, bool) { r.fState.paragraph = {}; };
    words["par"] = [](Reader& r, int, bool) { r.EndParagraph(*r.fState.story); };
    words["page"] = words["sect"] = [](Reader& r, int, bool) {
        // An open paragraph still belongs to the page before. It has to end before fBreak is set,
        // or it would take the break itself. Without one, no empty paragraph is made.
        if (r.fState.story->open) r.EndParagraph(*r.fState.story);
        r.fBreak = true;
    };

    // The group of a list says its kind for the paragraph around it.
    words["pn"] = [](Reader&, int, bool) {};
    words["pntxta"] = words["pntxtb"] = [](Reader& r, int, bool) { r.fState.kind = Kind::Skipped; };
    const auto list = [](int style) {
        return [style](Reader& r, int, bool) {
            r.fState.paragraph.list = style;
            // The group's own state is gone at its closing brace, so the style is also written
            // into the one around it.
            if (!r.fOuter.empty()) r.fOuter.back().paragraph.list = style;
        };
    };
    words["pnlvlblt"] = list(QTextListFormat::ListDisc);
    words["pnlvlbody"] = list(QTextListFormat::ListDecimal);
}

void Reader::AddTableWords(WordTable& words) {
    words["trowd"] = [](Reader& r, int, bool) {
        Story& story = *r.fState.story;
        story.shape = {};
        story.nextCell = {};
        story.right = r.fRowLeft = 0;
        r.fSide = {};
    };
    // Cells are measured from here: \\trleft100 with \\cellx3100 and \\cellx5100 gives widths of
    // 3000 and 2000.
    words["trleft"] = [](Reader& r, int n, bool) { r.fState.story->right = r.fRowLeft = n; };
    words["trhdr"] = [](Reader& r, int, bool) { r.fState.story->shape.header = true; };
    words["cellx"] = [](Reader& r, int n, bool) {
        Story& story = *r.fState.story;
        // Takes the format gathered since the last cell and leaves an empty one for the next.
        // Edges that don't increase still give a width of 1.
        story.shape.cells.push_back({{}, std::exchange(story.nextCell, {}), std::max(1, n - story.right)});
        story.right = n;
        r.fSide = {};
    };
    words["cell"] = [](Reader& r, int, bool) { r.EndCell(); };
    words["row"] = [](Reader& r, int, bool) { r.EndRow(); };
    // A cell of a nested table comes as a paragraph of the cell around it.
    words["nestcell"] = [](Reader& r, int, bool) { r.EndParagraph(*r.fState.story); };
    words["tableend"] = [](Reader& r, int, bool) { EndTable(*r.fState.story); };

    using Format = QTextTableCellFormat;
    const std::pair<const char*, Side> sides[] = {
        {"clbrdrt", {&Format::setTopBorder, &Format::setTopBorderStyle, &Format::setTopBorderBrush}},
        {"clbrdrb", {&Format::setBottomBorder, &Format::setBottomBorderStyle, &Format::setBottomBorderBrush}},
        {"clbrdrl", {&Format::setLeftBorder, &Format::setLeftBorderStyle, &Format::setLeftBorderBrush}},
        {"clbrdrr", {&Format::setRightBorder, &Format::setRightBorderStyle, &Format::setRightBorderBrush}}};
    for (const auto& [word, side] : sides) words[word] = [side](Reader& r, int, bool) { r.fSide = side; };
    const auto line = [](QTextFrameFormat::BorderStyle style) {
        return [style](Reader& r, int, bool) {
            // Without a chosen edge, as with the border of a paragraph, the word has no effect.
            // The same holds for width and colour below.
            if (r.fSide.style) (r.fState.story->nextCell.*r.fSide.style)(style);
        };
    };
    words["brdrs"] = words["brdrth"] = words["brdrdb"] = line(QTextFrameFormat::BorderStyle_Solid);
    words["brdrdot"] = line(QTextFrameFormat::BorderStyle_Dotted);
    words["brdrdash"] = line(QTextFrameFormat::BorderStyle_Dashed);
    words["brdrnone"] = words["brdrnil"] = line(QTextFrameFormat::BorderStyle_None);
    words["brdrw"] = [](Reader& r, int n, bool) {
        if (r.fSide.width) (r.fState.story->nextCell.*r.fSide.width)(FromTwips(n));
    };
    words["brdrcf"] = [](Reader& r, int n, bool) {
        // Colour 0 means none in particular, and the brush stays unset.
        if (r.fSide.brush && n > 0) (r.fState.story->nextCell.*r.fSide.brush)(r.Color(n));
    };
    words["clvertalc"] = [](Reader& r, int, bool) {
        r.fState.story->nextCell.setVerticalAlignment(QTextCharFormat::AlignMiddle);
    };
    words["clvertalb"] = [](Reader& r, int, bool) {
        r.fState.story->nextCell.setVerticalAlignment(QTextCharFormat::AlignBottom);
    };
    words["clcbpat"] = [](Reader& r, int n, bool) {
        if (n > 0) r.fState.story->nextCell.setBackground(r.Color(n));
    };
}

}  // namespace

std::expected<RtfText, QString> ReadRtf(const QByteArray& rtf) { return Reader(rtf).Read(); }

}  // namespace platform
