#pragma once
#include <QComboBox>
#include <QLineEdit>
#include <QRadioButton>

#include "COMMON/CAD/maptools/ToolDialog.h"

// Each asks what its format wants to know, then for the file, and exports the host's drawing.
namespace morvel {

class TEwMapa_ExportFrm : public cad::ToolDialog {
    Q_OBJECT
public:
    TEwMapa_ExportFrm();
    void Execute();

private:
    QComboBox* const ComboOperat = New<QComboBox>("ComboOperat");
    QLineEdit* const EditOperat = New<QLineEdit>("EditOperat");
};

class TTANGO_ExportFrm : public cad::ToolDialog {
    Q_OBJECT
public:
    TTANGO_ExportFrm();
    void Execute();

private:
    void OfferVersionsOfCatalogue();

    QLineEdit* const EditOperat = New<QLineEdit>("EditOperat");
    QComboBox* const EditCS = New<QComboBox>("EditCS");
    QLineEdit* const EditMPD = New<QLineEdit>("EditMPD", "P");
    QRadioButton* const RadioButtonGIV = New<QRadioButton>("RadioButtonGIV", "Geo-Info V");
    QRadioButton* const RadioButtonGI6 = New<QRadioButton>("RadioButtonGI6", "Geo-Info 6");
};

}  // namespace morvel
