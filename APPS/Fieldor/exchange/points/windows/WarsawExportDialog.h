#pragma once
#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/ui/Form.h"

class QCheckBox;
class QComboBox;
class QLineEdit;
class QPlainTextEdit;

namespace fieldor {

class Session;

// "Eksport w formacie ODGiK warszawskiego": the points of a survey as a folder of catalogues, one for each register.
class TDlgExportWwa : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgExportWwa(Session& session);
    void ExportOdgikWarsawCatalogues();

private:
    void MakeControls();
    void BuildHeaderLines();
    QString ExportFolder() const;
    QString CatalogueFile(const QString& book, const QString& suffix) const;  // makes its folder
    std::vector<Punkt> ChoosePoints();                                        // transformed

    // False: the user chose no points.
    bool WriteCatalogue(const QString& book);
    bool WriteG5AttributeList(const QString& suffix);

    Session& fSession;
    int fWorkOf = 0;  // the job's number
    QLineEdit *DER, *Ark, *Data;
    QComboBox *Uklad, *Transformacja, *dYSK;
    QCheckBox *AddH, *AddKod;
    QPlainTextEdit* Lines;
};

}  // namespace fieldor
