#pragma once
#include <QToolButton>
#include <functional>

namespace misc {

using TColor = quint32;  // $00BBGGRR
constexpr TColor clNone = 0x1FFFFFFF, clDefault = 0x20000000, clGray = 0x808080;

// A button that shows a colour: as a bar under its picture, beside its caption, or all over.
class TColBtn : public QToolButton {
    Q_OBJECT
public:
    explicit TColBtn(TColor colour = 0, QWidget* parent = nullptr);
    TColor Color() const { return fColor; }
    void SetColor(TColor colour);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    TColor fColor;
};

enum class TGlyphType { gtForeground, gtBackground, gtLines, gtCustom };

// Two buttons side by side: one applies the colour that it shows, the other drops down a palette. The colours that the
// user adds there are kept for all such buttons.
class TColorBtn : public QWidget {
    Q_OBJECT
public:
    explicit TColorBtn(QWidget* parent = nullptr);

    TColor ActiveColor() const { return fButton->Color(); }
    void SetActiveColor(TColor colour) { fButton->SetColor(colour); }
    TColor AutomaticColor = 0;                         // what the automatic entry stands for
    TColor TargetColor = 0;                            // marked when the palette opens
    bool IsAutomatic = true;                           // there is an automatic entry
    bool AutoClicked() const { return fAutoClicked; }  // it was the last choice
    QString AutoBtnCaption, OtherBtnCaption;

    void SetFlat(bool flat);
    bool DropDownFlat = true;
    int DDArrowWidth() const { return fArrowWidth; }
    void SetDDArrowWidth(int pixels);  // 7 at least
    void SetGlyphType(TGlyphType type);
    void SetGlyph(const QIcon& glyph) { fButton->setIcon(glyph); }
    const QString& RegKey() const { return fRegKey; }
    void SetRegKey(const QString& key);  // where the user's colours are kept; empty: the usual place

    // Run in the command guard.
    std::function<void()> OnClick;  // the left button, or a new choice
    std::function<void()> BeforeDropDown;

    QSize sizeHint() const override;

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    friend class TColPickDlg;
    void DropDown();
    void Choose(TColor colour, bool automatic);

    TColBtn* fButton;
    QToolButton* fArrow;
    int fArrowWidth = 12;
    bool fAutoClicked = false;
    QString fRegKey;
};

}  // namespace misc
