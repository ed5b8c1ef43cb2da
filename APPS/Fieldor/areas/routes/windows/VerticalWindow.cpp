#include "APPS/Fieldor/areas/routes/windows/VerticalWindow.h"

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {

void VerticalWindow::DtBeforePost() {
    ComputeRow();
    if (const auto height = Dt[u"F2"].Number())
        Program().Points().SavePktFieldH(Dt[u"Nr"], *height, PointMaker::KeepsNumber);
    else
        Program().Points().NoteUnmeasured({&Dt, QStringLiteral("Nr")});
}

std::vector<TaskColumn> HeightRows(const char* caption) {
    return {{.name = "Nr", .caption = "Nr", .kind = kNumber, .width = 12},
            {"F1", "Bieżąca"},
            {"F2", caption, kHeight, true, 12}};
}

void DrawProfile(SketchCalls& szkic, TaskWindow& window) {
    const Formats& format = window.Program().Format();
    const auto point = [&](const platform::Field& height, double chainage) {
        // A comma would begin a code.
        const QString label = format.FieldToStrH(height).replace(u',', u'.');
        if (const auto h = height.Number()) szkic.Pkt(label, *h, chainage, 0, 0);
    };
    platform::Table& rows = window.Dt;
    point(window.Ms[u"H1"], window.Ms[u"F5"].Number().value_or(0));
    for (rows.First(); !rows.Eof(); rows.Next()) point(rows[u"F2"], rows[u"F1"].Number().value_or(0));
}

}  // namespace fieldor
