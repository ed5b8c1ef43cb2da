#include "APPS/Morvel/shell/AttributeWindow.h"

#include <QComboBox>
#include <QFormLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpression>
#include <QScreen>
#include <QScrollArea>
#include <limits>

#include "APPS/Morvel/base/CommandTable.h"
#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/MapReading.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/catalogue/TemplateAttributes.h"
#include "APPS/Morvel/exchange/LabelUpdate.h"
#include "APPS/Morvel/gml/AttributeStructure.h"
#include "APPS/Morvel/gml/Features.h"
#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/Pasted.h"
#include "COMMON/CAD/objects/SlopeEnds.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/data/Typed.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Look.h"

using namespace Qt::StringLiterals;
using namespace cad;
using namespace platform;

namespace morvel {
namespace {

struct ShownAttribute {
    QString key, qualifier, value;
    bool isRequired = false, isLocked = false;
};

bool IsHidden(const QString& key) {
    return key.isEmpty() || key.contains(u'$') || key == u"KOD" || key == u"RULE" || IsGmlWorkingKey(key);
}

// What the program and the register keep, rather than the surveyor.
bool IsOfLifeCycle(const ShownAttribute& attribute) {
    static const QRegularExpression keys(
        u"^(idIIP$|LINK$|start|podstawa|dokument2|operatTechniczny2|koniec(Wersja)?Obiekt)"_s);
    return attribute.key.contains(keys);
}

QLabel* CaptionOf(const ShownAttribute& attribute) {
    auto* caption = new QLabel(misc::AttributeCaption(attribute.key) + (attribute.isRequired ? u" *"_s : QString()));
    caption->setTextFormat(Qt::PlainText);
    caption->setToolTip(attribute.key.toHtmlEscaped() + (attribute.isRequired ? u" - wymagany"_s : QString()));
    return caption;
}

QLabel* Heading(const QString& text = {}) {
    auto* label = new QLabel(text);
    label->setTextFormat(Qt::PlainText);
    QFont bold;
    bold.setBold(true);
    label->setFont(bold);
    return label;
}

// No part of the window may have the focus inside of it: "Zapisz" itself must not ask.
class UnsavedAttributes : public QWidget, public Typed {
public:
    explicit UnsavedAttributes(TAtrybutyFrm& window) : QWidget(&window), fWindow(window) { hide(); }
    void Flush() override { fWindow.OfferToSave(); }

private:
    TAtrybutyFrm& fWindow;
};

// Groups and attributes that occur several times are shown, but can't be typed over.
std::vector<ShownAttribute> AttributesToShow(const TCadObjTemplate& t, const QString& text) {
    std::vector<ShownAttribute> shown;
    for (const TemplateAttribute& attribute : AttributesOf(t)) {
        const auto item = misc::ParseXDataValue(t.GML_Childs, attribute.Name, u';', false);
        const QString unit = item && misc::HasGeomReference(text) ? item->Qualifier : QString();
        shown.push_back({attribute.Name, unit, {}, !attribute.IsOptional, attribute.IsFixed});
    }
    for (const auto& [key, qualifier, value] : misc::SplitXDataToKeysValues(text)) {
        if (IsHidden(key)) continue;
        auto known = std::ranges::find(shown, key, &ShownAttribute::key);
        if (known == shown.end()) known = shown.insert(known, {key});
        const bool isRepeated = !known->value.isEmpty();
        known->isLocked |= isRepeated || key == u"idIIP" || key == u"LINK";
        known->value += isRepeated ? u", "_s + value : value;
        if (!value.isEmpty()) known->qualifier = qualifier;
    }
    std::ranges::stable_partition(shown, std::not_fn(IsOfLifeCycle));
    return shown;
}

// An object that goes out as it was read has the attributes of its file, whatever it looks like.
TCadObjTemplate TemplateOfAttributes(const ICadModelEntity& element) {
    return gml::IsKeptAsRead(element) ? TCadObjTemplate() : Morvel().GetTemplateForEntity(element);
}

// An imported object goes out as it stands, so nothing would fill such an attribute in again.
bool IsRequired(const TCadObjTemplate& t, const QString& key) {
    return std::ranges::any_of(AttributesOf(t), [&](const auto& one) { return one.Name == key && !one.IsOptional; });
}

// A height or a number that stands in a text of the drawing is shown as that text has it.
QString AttributesInWords(const Ref<ICadModelEntity>& element) {
    QString attributes = AsReadWithMap(element)->Get_XDataString();
    if (attributes.contains(u"$texthandle["))
        ResolveTextHandleReferences(*ReadMapAround(*element), *element, attributes);
    return attributes;
}

// Handles are unique only within a drawing, and the user may have gone to another one.
bool IsSameObject(const ICadModelEntity& shown, const ICadModelEntity& present) {
    const QString before = shown.Get_XDataString(), now = present.Get_XDataString();
    for (const QStringView key : {u"KOD", u"lokalnyId"}) {
        const auto was = gml::FindItemInside(before, key), is = gml::FindItemInside(now, key);
        if (was && !(is && is->Value == was->Value)) return false;
    }
    return shown.Get_EntityType() == present.Get_EntityType();
}

void Write(const ICadModelEntity& element) {
    if (CadWriteElementXDataByHandle(element.Get_Handle(), element.Get_XDataString())) return;
    throw std::runtime_error(Bridge().IsUstn() && !Bridge().HasObjects()
                                 ? "To połączenie z programem CAD nie przenosi atrybutów. Potrzebna jest wersja V8 i "
                                   "ustawienie „użyj OLE Automation”."
                                 : kAttributesRefused);
}

bool IsRelation(const QString& key) { return IsHandleReferenceKey(key.section(u':', -1)); }

QString NumberOf(const ICadModelEntity& element) {
    static const QRegularExpression number(uR"(;id(?!IIP)\w+=([^;]+))"_s);
    return number.match(element.Get_XDataString()).captured(1);
}

// A relation names its objects by their handles. The user knows their numbers.
QString WithHandles(const QString& typed) {
    QStringList targets = typed.split(u'|', Qt::SkipEmptyParts);
    if (std::ranges::all_of(targets, misc::IsIntOrHexText)) return typed;
    const auto map = ReadMapFromHost().Entities;
    for (QString& target : targets) {
        QStringList named;
        for (const Ref<ICadModelEntity>& entity : *map)
            if (target == NumberOf(*entity) || target == gml::IdentityOf(entity->Get_XDataString()))
                named << entity->Get_Handle();
        if (named.size() == 1 && !misc::IsIntOrHexText(target)) target = named[0];
    }
    return targets.join(u'|');
}

QString TargetInWords(const QString& target) {
    if (!misc::IsIntOrHexText(target))
        return u"obiekt o identyfikatorze %1, którego nie rozpoznano w rysunku"_s.arg(target);
    const auto element = CadReadElementByHandle(target);
    if (!element) return u"element %1, którego nie ma w rysunku"_s.arg(target);
    const TCadObjTemplate t = Morvel().GetTemplateForEntity(*element);
    const QString name = IsTemplateAssigned(t) ? t.Description : u"nierozpoznany obiekt"_s;
    return u"%1 %2 (element %3)"_s.arg(name, NumberOf(*element), target).simplified();
}

QString RelationInWords(const QString& value) {
    QStringList targets = value.split(u'|', Qt::SkipEmptyParts);
    for (QString& target : targets) target = TargetInWords(target);
    return targets.isEmpty() ? u"brak"_s : targets.join(u", ");
}

// The element as it can name them: each by its handle, and by a note that lets them find each other also where they are
// pasted together. A target on a locked layer takes no note, and is named all the same.
Ref<ICadModelEntity> NotedWithTargets(const ICadModelEntity& element, const QStringList& targets) {
    AllOrNothing edit;
    const auto map = ReadMapToChange();
    const auto naming = CadReadElementByHandle(element.Get_Handle());
    if (!naming) throw std::runtime_error(kAttributesRefused);
    for (const QString& target : targets) {
        const auto named = misc::IsIntOrHexText(target) ? CadReadElementByHandle(target) : nullptr;
        if (!named) continue;
        const QString attributes = named->Get_XDataString();
        NoteTogether(*naming, *named, *map);
        if (named->Get_XDataString() != attributes)
            CadWriteElementXDataByHandle(named->Get_Handle(), named->Get_XDataString());
    }
    edit.Keep();
    return naming;
}

// A parcel's number, typed into a relation, would pass for the handle of some other element.
void ConfirmRelation(const QString& key, const QString& before, const QString& after) {
    const QString question =
        u"\"%1\" to relacja do innego obiektu.\nDotąd: %2\nPo zmianie: %3\nCzy zmienić relację?"_s.arg(
            misc::AttributeCaption(key), RelationInWords(before), RelationInWords(after));
    if (!Prompts::The().AskToLose(question)) throw Abort();
}

bool IsStructured(const QString& value) { return value.startsWith(u'(') || value.startsWith(u'$'); }

struct Editor {
    QWidget* control;
    std::function<QString()> value;  // as it stands in the attribute string
};

Editor ListEditor(const misc::Dictionary& list, const QString& value) {
    auto* box = new QComboBox;
    box->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    box->addItem({}, QString());
    for (const auto& [code, shortCode, caption] : list.Entries())
        box->addItem(caption.isEmpty() ? code : code + u" - "_s + caption, code);
    if (!value.isEmpty() && box->findData(value) < 0) box->addItem(value, value);
    box->setCurrentIndex(std::max(0, box->findData(value)));
    return {box, [box] { return box->currentData().toString(); }};
}

Editor TextEditor(const QString& value, bool isRelation) {
    const bool isRaw = IsStructured(value) || (value.contains(u'|') && !isRelation);
    auto* edit = new QLineEdit;
    edit->setMaxLength(std::numeric_limits<int>::max());  // remarks have several lines, and lists may be long
    edit->setText(isRaw ? value : gml::UnescapeText(value));
    edit->setCursorPosition(0);
    return {edit, [edit, isRaw, isRelation] {
                if (isRaw) return edit->text();
                QString text = gml::EscapeText(edit->text().trimmed());
                return isRelation ? text.replace(gml::EscapeText(u"|"), u"|"_s) : text;  // between its targets
            }};
}

// It can be read and copied, which a control that is switched off can't.
Editor Locked(const Editor& editor) {
    const auto* box = qobject_cast<QComboBox*>(editor.control);
    auto* text = new QLineEdit(box ? box->currentText() : static_cast<QLineEdit*>(editor.control)->text());
    text->setReadOnly(true);
    text->setFrame(false);
    text->setFocusPolicy(Qt::ClickFocus);
    QPalette plain;
    plain.setColor(QPalette::Base, Qt::transparent);
    text->setPalette(plain);
    text->setCursorPosition(0);
    const QString value = editor.value();
    delete editor.control;
    return {text, [value] { return value; }};
}

}  // namespace

TAtrybutyFrm::TAtrybutyFrm(QWidget* parent) : Form(parent), fTitle(Heading()), fArea(new QScrollArea) {
    setWindowTitle(u"Atrybuty"_s);
    setWindowFlag(Qt::Tool);
    setAttribute(Qt::WA_ShowWithoutActivating);  // or a command typed for the host next would change the attributes
    resize(480, 440);
    fArea->setWidgetResizable(true);

    auto *pick = new QPushButton(u"Wskaż element"_s), *save = new QPushButton(u"Zapisz"_s);
    auto* tools = new QPushButton(u"Narzędzia"_s);
    new UnsavedAttributes(*this);
    OnClick(pick, [this] { Pick(); });
    OnClick(save, [this] { Save(); });
    tools->setMenu(new QMenu(this));
    for (const auto& group : Commands::Of(Menu::Element))
        for (const MenuCommand& row : group)
            AddItem(*tools->menu(), row.Name, row.Caption, row.Shortcut, [this, run = row.Run] {
                OfferToSave();
                run();
            });
    fActions = tools;

    auto* buttons = new QHBoxLayout;
    buttons->addWidget(pick);
    buttons->addWidget(tools);
    buttons->addStretch();
    buttons->addWidget(save);
    auto* column = new QVBoxLayout(this);
    column->addWidget(fTitle);
    column->addWidget(fArea);
    column->addLayout(buttons);
    OnKeyDown = [save](QKeyEvent& key) {
        const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
        if (isEnter) save->click();
        return isEnter;
    };
    Fill();
}

void TAtrybutyFrm::ShowElement() {
    fElement = Morvel().ShownElement;
    Fill();
    fAwaitsEndOfCommand = fElement && !isEnabled();
    if (fElement && isEnabled()) Present();
}

void TAtrybutyFrm::changeEvent(QEvent* event) {
    Form::changeEvent(event);
    if (event->type() == QEvent::EnabledChange && isEnabled() && std::exchange(fAwaitsEndOfCommand, false)) Present();
}

// At first it stands over the foot of the palette, where it hides nothing of the drawing.
void TAtrybutyFrm::Present() {
    if (!std::exchange(fIsPlaced, true) && parentWidget()) {
        const QRect palette = parentWidget()->frameGeometry(), desktop = parentWidget()->screen()->availableGeometry();
        const int frame = palette.height() - parentWidget()->height();
        resize(width(), std::min(height(), palette.height() / 2));  // on a small screen
        move(std::min(palette.left(), desktop.right() - width()), palette.bottom() - height() - frame);
    }
    show();
    raise();
    if (fFirstEditor) fFirstEditor->setFocus();
}

void TAtrybutyFrm::Pick() {
    OfferToSave();
    const HostCommand command(u"Atrybuty"_s);
    const auto picked = PickElement(u"Wskaż element:"_s);
    if (!picked) return Morvel().ShowElement(nullptr);  // or what is typed next would change the one before
    const bool isPart = picked->Entity->Get_XDataString().startsWith(u"LINK=");
    const QString link =
        isPart ? misc::GetXDataValue(AsReadWithMap(picked->Entity)->Get_XDataString(), u"LINK") : QString();
    const auto object = link.isEmpty() ? nullptr : CadReadElementByHandle(link);  // of a label or a hole
    Morvel().ShowElement(object ? object : picked->Entity);
}

void TAtrybutyFrm::Fill() {
    fRows.clear();
    fFirstEditor = nullptr;
    const TCadObjTemplate t = fElement ? Morvel().GetTemplateForEntity(*fElement) : TCadObjTemplate();
    fTitle->setText(IsTemplateAssigned(t) ? u"%1 (%2)"_s.arg(t.Description, t.Code)
                    : fElement            ? u"Nie rozpoznano elementu"_s
                                          : u"Nie wskazano elementu"_s);
    fActions->setEnabled(fElement != nullptr);
    auto* sheet = new QWidget;
    auto* form = new QFormLayout(sheet);
    bool hasHeading = false;
    const TCadObjTemplate own = fElement ? TemplateOfAttributes(*fElement) : TCadObjTemplate();
    const QString attributes = fElement ? AttributesInWords(fElement) : QString();
    for (const ShownAttribute& shown : AttributesToShow(own, attributes)) {
        if (IsOfLifeCycle(shown) && !std::exchange(hasHeading, true)) {
            form->addItem(new QSpacerItem(0, fontMetrics().height() / 2));
            form->addRow(Heading(u"Cykl życia obiektu"_s));
        }
        const misc::Dictionary* list = misc::FindDictionary(own.GML_NsId.toUpper(), own.GML_El_Name, shown.key);
        Editor editor = list ? ListEditor(*list, shown.value) : TextEditor(shown.value, IsRelation(shown.key));
        if (shown.isLocked) editor = Locked(editor);
        if (!shown.isLocked && !fFirstEditor) fFirstEditor = editor.control;
        editor.control->setObjectName(shown.key);
        if (IsRelation(shown.key))
            editor.control->setToolTip(
                u"Relacja: numer obiektu, uchwyt elementu rysunku albo identyfikator obiektu z pliku GML"_s);
        form->addRow(CaptionOf(shown), editor.control);
        fRows.push_back({shown.key, shown.qualifier, editor.value(), editor.value});
    }
    fArea->setWidget(sheet);
    SetTabOrderAsLaidOut(*sheet);
}

bool TAtrybutyFrm::IsChanged() const {
    return std::ranges::any_of(fRows, [](const Row& row) { return row.value() != row.shown; });
}

void TAtrybutyFrm::OfferToSave() {
    if (!IsChanged()) return;
    switch (Prompts::The().Ask(u"Zapisać zmienione atrybuty elementu?"_s, Prompts::Buttons::YesNoCancel)) {
        case Prompts::Answer::Yes:
            return Save();
        case Prompts::Answer::No:
            return Fill();
        default:
            throw Abort();
    }
}

void TAtrybutyFrm::Save() {
    if (!fElement) return;
    const HostCommand command(u"Atrybuty"_s, HostCommand::kPaletteStays);
    Morvel().RequireShownElement();
    auto element = CadReadElementByHandle(fElement->Get_Handle());
    if (!element || !IsSameObject(*fElement, *element)) throw std::runtime_error("Tego elementu nie ma już w rysunku.");
    QStringList targets;
    for (const Row& row : fRows)
        if (row.value() != row.shown && IsRelation(row.key)) {
            const QString handles = WithHandles(row.value());
            ConfirmRelation(row.key, row.shown, handles);
            if (auto* edit = findChild<QLineEdit*>(row.key); edit && handles != row.value())
                edit->setText(gml::UnescapeText(handles));
            targets += handles.split(u'|', Qt::SkipEmptyParts);
        }
    if (!targets.isEmpty()) element = NotedWithTargets(*element, targets);
    const TCadObjTemplate t = TemplateOfAttributes(*element);
    const QString before = AsReadWithMap(element)->Get_XDataString();
    QString text = element->Get_XDataString();
    const bool isNew = text.isEmpty() && IsTemplateAssigned(t);
    if (isNew) text = Morvel().AttributesOfNew(t, WithItsHoles(CadReadElementByHandle(element->Get_Handle())));
    for (const Row& row : fRows) {
        if (row.value() == row.shown) continue;
        if (row.value().isEmpty() && misc::HasGeomReference(text) && IsRequired(t, row.key))
            throw std::runtime_error(MissingAttribute(row.key).toStdString());
        if (row.value().isEmpty())
            misc::DeleteXDataValue(text, row.key);
        else
            SetAttributeInSchemaOrder(text, row.key, row.qualifier, row.value(), t.GML_Childs);
    }
    element->Set_XDataString(text);
    RememberSlopeEnds(*element);
    HostCommand::BeginUndoStep();
    Write(*element);
    fElement = Morvel().ShownElement = element;
    for (Row& row : fRows) row.shown = row.value();
    if (isNew) Fill();  // also shows what was filled in while saving
    if (HasTemplateTextHeight(t)) {
        const auto map = ReadMapAround(*element);
        const auto inMap = FindEntityByHandle(*map, element->Get_Handle(), true);
        UpdateEntityLabels(*map, inMap ? *inMap : *element, before);
    }
    command.Prompt(u"Zapisano atrybuty."_s);
}

}  // namespace morvel
