#pragma once
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/reports/ReportTable.h"
#include "APPS/Fieldor/core/services/Formats.h"

namespace fieldor {

struct ReportText {
    QString title;
    QString origin;  // "/jobs/Lipowa [12]": the job and the task, if it is of one
    std::vector<platform::TextBlock> body, pageHeader;
};

// Where reports end: the editor window.
class ReportDesk {
public:
    virtual ~ReportDesk() = default;
    virtual void ClearText() = 0;  // throws Abort when the user wants to keep what it shows
    virtual void ShowReport(const ReportText& report) = 0;
    virtual void FileReport(const ReportText& report) = 0;  // into the buffer
};

class ReportWriter : public Report {
public:
    ReportWriter(const TSetup& setup, const Formats& formats) : fSetup(setup), fFormats(formats) {}

    // What the program around it knows. Without a desk a report stays here, in Text().
    struct Place {
        QString folder, task;     // of the job; the number of the task whose window reports
        QString descriptionFile;  // of the job, may be missing
    };
    std::function<Place()> Where;
    std::function<ReportDesk*()> Desk;

    const ReportText& Text() const { return fText; }

    void ReportBegin(std::optional<AngleUnit> angles = {}) override;
    void ReportLine(const QString& text, bool lastRow = false) override;
    void ReportPageBreak() override;
    void ReportGrid(platform::Table& table, const std::vector<platform::GridColumn>& columns) override;
    void ReportGridRows(platform::Table& table, const std::vector<platform::GridColumn>& columns,
                        const std::vector<platform::Field*>& fields) override;
    void ReportEnd() override;

protected:
    platform::NumberStyle Style() const override { return fFormats.Style(); }

private:
    using Columns = std::vector<platform::GridColumn>;
    ReportDesk* TheDesk() const { return Desk ? Desk() : nullptr; }
    void WriteHeader(AngleUnit angles);
    void EndTable();
    void Append(platform::TextBlock block);
    void AppendParagraph(const QString& text, Qt::Alignment alignment, bool bold);
    void WalkRecords(platform::Table& table, const std::function<void(bool last)>& write) const;
    QString ValueOf(const platform::Field& field) const;

    const TSetup& fSetup;
    const Formats& fFormats;
    ReportText fText;
    std::vector<platform::TextBlock>* fTarget = &fText.body;
    std::optional<ReportTable> fTable;  // while lines with "|" follow each other
    bool fHeaderWritten = false, fTitlePending = false, fNewPage = false;
};

}  // namespace fieldor
