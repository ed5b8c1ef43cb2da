#pragma once
#include "APPS/Fieldor/core/pointlist/Screening.h"
#include "APPS/Fieldor/exchange/points/PointTextImport.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/RadioGroup.h"

class QComboBox;

namespace fieldor {

class Session;
class TypedTextBox;

// "Import punktów z pliku": how a text file is read and which of its points are taken.
class TDlgImpPkt : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgImpPkt(Session& session);
    void Import();  // asks, then reads the file and stores its points

private:
    void MakeFormat(QBoxLayout& to);
    void MakeScreening(QBoxLayout& to);
    void MakeButtons(QBoxLayout& to);
    PointLayout Layout() const;
    PointQueue ImportFile(const QString& file);
    bool PassesScreening(const Punkt& point) const;
    PointQueue Choose(PointQueue all);
    StoredPoints Store(PointQueue lines);

    Session& fSession;
    platform::RadioGroup *TypDanych, *Przesiewanie, *TypKolizji;
    TypedTextBox* Specyfikacja;
    QComboBox* SeparatorCB;
    Screening fScreening;
    int fScreenedOut = 0;       // points of the file read last
    QString fFurther;           // the first text that its columns left out
    bool fThroughList = false;  // the user chooses among the points of the file
};

}  // namespace fieldor
