#include "APPS/Pointra/window/DegreesWindow.h"

#include <QComboBox>
#include <QLabel>
#include <QRadioButton>

namespace pointra {

TWgsTransformFrm::TWgsTransformFrm()
    : Dialog("WgsTransformFrm", "Wczytywanie współrzędnych geograficznych"),
      fTransform(Named<QRadioButton>("RadioButtonTransform", "Transformuj współrzędne do układu geodezyjnego")),
      fDstCS(Named<QComboBox>("ComboBoxDstCS")) {
    auto* note =
        Named<QLabel>("LabelNote", "Źródłowe współrzędne są współrzędnymi geograficznymi w stopniach dziesiętnych.");
    Column.addWidget(note);
    auto* original = Named<QRadioButton>("RadioButtonOriginal", "Wczytaj oryginalne współrzędne (w stopniach)");
    original->setChecked(true);
    auto* label = Named<QLabel>("LabelDstCS", "układ docelowy:");
    auto& options = platform::AddGroup(Column, "Opcje").Wide(original).Wide(fTransform);
    const int row = options.rowCount();
    options.addWidget(label, row, 0);
    options.addWidget(fDstCS, row, 1);
    options.setColumnStretch(1, 1);
    EnableWith(fTransform, {label, fDstCS});
    AddOkCancel(false);
}

QString TWgsTransformFrm::Ask() {
    ListSystems(*fDstCS, fDstCS->currentText());
    if (fDstCS->currentIndex() < 0) fDstCS->setCurrentIndex(0);
    return Execute() && fTransform->isChecked() ? fDstCS->currentText() : QString();
}

}  // namespace pointra
