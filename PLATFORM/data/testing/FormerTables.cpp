#include "PLATFORM/data/testing/FormerTables.h"

#include <gtest/gtest.h>

#include <QDate>

extern "C" {
#include <paradox.h>
}

#include "PLATFORM/data/Query.h"

namespace platform {
namespace {

struct Kind {
    char type;
    int size;
};

Kind KindOf(const Column& column) {
    static const QStringList small{"Type", "Typ1", "Typ2", "Typ3", "ZRD", "BPP"};
    if (column.isKey) return {pxfAutoInc, 4};
    switch (column.type) {
        case Column::Type::Text:
            return {pxfAlpha, column.size};
        case Column::Type::Number:
            return {pxfNumber, 8};
        case Column::Type::Date:
            return {pxfDate, 4};
        case Column::Type::Integer:
            break;
    }
    return small.contains(column.name) ? Kind{pxfShort, 2} : Kind{pxfLong, 4};
}

void Put(pxdoc_t* table, char* at, Kind kind, const Value& value, CodePage page) {
    if (IsNull(value)) return;
    switch (kind.type) {
        case pxfAlpha: {
            QByteArray text = Encode(ToText(value), page).value();
            return PX_put_data_alpha(table, at, kind.size, text.data());
        }
        case pxfNumber:
            return PX_put_data_double(table, at, 8, *ToNumber(value));
        case pxfShort:
            return PX_put_data_short(table, at, 2, short(*ToNumber(value)));
        case pxfDate: {
            const QDate date = QDate::fromString(ToText(value), Qt::ISODate);
            const long first = PX_GregorianToSdn(1, 1, 1);
            return PX_put_data_long(table, at, 4,
                                    int(PX_GregorianToSdn(date.year(), date.month(), date.day()) - first + 1));
        }
        default:
            return PX_put_data_long(table, at, 4, int(*ToNumber(value)));
    }
}

}  // namespace

void WriteFormerTable(Database& from, const QString& name, const QString& file, const QStringList& without,
                      CodePage page) {
    std::vector<Column> columns = from.Columns(name);
    std::erase_if(columns, [&](const Column& c) { return without.contains(c.name, Qt::CaseInsensitive); });

    pxdoc_t* table = PX_new();
    auto* fields = static_cast<pxfield_t*>(table->malloc(table, columns.size() * sizeof(pxfield_t), ""));
    int rowSize = 0;
    for (size_t i = 0; i < columns.size(); ++i) {
        const Kind kind = KindOf(columns[i]);
        fields[i] = {PX_strdup(table, columns[i].name.toLatin1().constData()), kind.type, kind.size, 0};
        rowSize += kind.size;
    }
    ASSERT_EQ(PX_create_file(table, fields, int(columns.size()), file.toUtf8().constData(), pxfFileTypNonIndexDB), 0);
    PX_set_value(table, "codepage", page == CodePage::Dos852 ? 852 : 1250);

    Query rows(from, "select * from " + Quoted(name) + " order by 1");
    QByteArray row(rowSize, 0);
    for (rows.Open(); !rows.Eof(); rows.Next()) {
        row.fill(0);
        char* at = row.data();
        for (const Column& column : columns) {
            const Kind kind = KindOf(column);
            Put(table, at, kind, rows[column.name], page);
            at += kind.size;
        }
        PX_put_record(table, row.data());
    }
    PX_close(table);
    PX_delete(table);
}

}  // namespace platform
