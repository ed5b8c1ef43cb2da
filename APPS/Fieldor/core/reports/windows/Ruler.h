#pragma once
#include <QWidget>

#include "APPS/Fieldor/core/reports/windows/RichTextView.h"

namespace fieldor {

// Centimetres from the margin of the page beside it.
class Ruler : public QWidget {
    Q_OBJECT
public:
    Ruler(Qt::Orientation orientation, RichTextView& view, platform::RichText& text);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    const Qt::Orientation fOrientation;
    RichTextView& fView;
    platform::RichText& fText;
};

}  // namespace fieldor
