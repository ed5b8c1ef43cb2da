#include "COMMON/Misc/controls/TextReport.h"

#include <QClipboard>
#include <QGuiApplication>

#include "COMMON/Misc/text/WindowsFiles.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace misc {
namespace {

void WriteReport(const QString& path, const QString& text) {
    if (const auto written = platform::WriteNotes(path, text); !written)
        throw std::runtime_error(u"Nie można zapisać pliku %1: %2"_s.arg(path, written.error()).toStdString());
}

}  // namespace

TtxtreportF::TtxtreportF(QWidget* parent) : Form(parent), Memo1(new QPlainTextEdit) {
    setObjectName(u"txtreportF"_s);
    setWindowTitle(u"Raport"_s);
    resize(760, 520);
    QFont font(u"Courier New"_s);
    font.setStyleHint(QFont::Monospace);
    Memo1->setObjectName(u"Memo1"_s);
    Memo1->setFont(font);
    Memo1->setLineWrapMode(QPlainTextEdit::NoWrap);

    auto* column = new QVBoxLayout(this);
    auto* row = new QHBoxLayout;
    column->addWidget(Memo1);
    column->addLayout(row);
    const auto add = [row](const QString& name, const QString& caption) {
        auto* button = new QPushButton(caption);
        button->setObjectName(name);
        row->addWidget(button);
        return button;
    };
    BtnSave = add(u"BtnSave"_s, u"Zapisz..."_s);
    BtnEdit = add(u"BtnEdit"_s, u"Otwórz w edytorze"_s);
    BtnCopy = add(u"BtnCopy"_s, u"Kopiuj do schowka"_s);
    row->addStretch();
    BtnOK = add(u"BtnOK"_s, u"OK"_s);
    platform::OnClick(BtnSave, [this] { Save(); });
    platform::OnClick(BtnEdit, [this] { Edit(); });
    platform::OnClick(BtnCopy, [this] { QGuiApplication::clipboard()->setText(Memo1->toPlainText()); });
    SetResultOf(BtnOK, platform::ModalResult::Ok);
}

void TtxtreportF::Save() {
    Prompts::FileQuestion question{
        .title = u"Zapisz raport"_s, .filter = u"Pliki tekstowe (*.txt)"_s, .extension = u"txt"_s};
    if (const auto path = Prompts::The().SaveFile(question)) WriteReport(*path, Memo1->toPlainText());
}

void TtxtreportF::Edit() {
    const QString path = UniqueTempFileName() + u".txt"_s;
    WriteReport(path, Memo1->toPlainText());
    if (!platform::OpenFile(path)) Prompts::The().Tell(u"Nie można otworzyć edytora tekstu."_s, Prompts::Icon::Error);
}

}  // namespace misc
