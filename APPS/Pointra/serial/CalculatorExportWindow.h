#pragma once
#include "APPS/Pointra/serial/CalculatorFiles.h"
#include "APPS/Pointra/serial/ComPort.h"
#include "APPS/Pointra/serial/RowsToSend.h"
#include "PLATFORM/ui/Form.h"

class QGroupBox;
class QLabel;
class QRadioButton;

namespace pointra {

// Hands points to a surveying program on a Casio calculator: as a file, through Casio's link program, or over a port.
class TCasExpFrm : public platform::Form {
    Q_OBJECT
public:
    explicit TCasExpFrm(std::vector<RowToSend> rows, Link link = platform::NewSerialPort());

private:
    QGroupBox* Destinations();
    QGroupBox* LinkProgramSettings();
    CalculatorKind Kind() const;
    void ComboBox1Change();
    void ChooseLinkFolder();
    QString LinkProgram() const;          // empty when the folder has none
    std::optional<QString> ChooseFile();  // empty for the port; nothing when the user gives up
    void Export();
    void BuildCalculatorTransferFile(const QString& file, CalculatorKind kind);
    QStringList Steps(CalculatorKind kind) const;
    void Transmit(const QByteArray& image);

    const std::vector<RowToSend> fRows;
    const Link fLink;
    QComboBox *ComboBox1, *ComboBoxPort;
    QRadioButton *RadioButtonTransmit, *RadioButtonDirectExport, *RadioButtonSaveToFile;
    QLabel* Label2;  // shows, and holds, the link program's folder
};

}  // namespace pointra
