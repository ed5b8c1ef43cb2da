#include <gtest/gtest.h>

#include <random>

#include "COMMON/CAD/model/Document.h"
#include "COMMON/CAD/model/PointEntities.h"

using namespace cad;

namespace {

Ref<ICadModelBaseObject> FirstWithHandle(const ICadModelCollection& items, const QString& handle) {
    for (int i = 0; i < items.Count(); ++i)
        if (items.BaseItem(i)->Get_Handle() == handle) return items.BaseItem(i);
    return nullptr;
}

}  // namespace

// Everything that happens to a drawing, in random order, against a search from the first item to the last.
TEST(Collection, FindsHandlesAndNamesWhateverWasChangedBefore) {
    std::mt19937 random(1);
    const auto upTo = [&](int n) { return std::uniform_int_distribution(0, n)(random); };
    const auto name = [&] { return QString::number(upTo(30)); };

    const auto layers = std::make_shared<CmLayers>(), others = std::make_shared<CmLayers>();
    for (int step = 0; step < 20'000; ++step) {
        const int last = layers->Count() - 1;
        const auto layer = std::make_shared<CmLayer>();
        layer->Set_Handle(name());
        layer->Set_Name(name());
        switch (last < 0 ? 0 : upTo(9)) {
            case 0:
            case 1:
                layers->AddObject(layer);
                break;
            case 2:
                layers->Insert(upTo(last + 1), layer);
                break;
            case 3:
                layers->Put(upTo(last), layer);
                break;
            case 4:
                layers->Delete(upTo(last));
                break;
            case 5:
                layers->BaseItem(upTo(last))->Set_Handle(name());
                break;
            case 6:
                layers->Item(upTo(last))->Set_Name(name());
                break;
            case 7:
                layers->InternalAdd(layers->BaseItem(upTo(last)));
                break;  // held twice
            case 8:
                others->InternalAdd(layers->BaseItem(upTo(last)));
                break;
            default:
                if (last > 40) layers->Clear();
        }
        const QString asked = name();
        for (const auto& table : {layers, others}) {
            ASSERT_EQ(table->HandleToObject(asked), FirstWithHandle(*table, asked)) << step;
            Ref<ICadModelNamedObject> first;
            for (int i = 0; i < table->Count() && !first; ++i)
                if (table->Item(i)->Get_Name() == asked) first = table->Item(i);
            ASSERT_EQ(table->GetByName(asked), first) << step;
        }
    }
}

TEST(Collection, RefusesWhatItDoesNotHold) {
    const auto entities = std::make_shared<CmEntities>();
    const auto point = entities->AddPoint({1, 2, 3});
    const auto stranger = std::make_shared<CmInsertionPointEntity>();
    EXPECT_THROW(entities->BaseItem(1), std::out_of_range);
    EXPECT_THROW(entities->Item(-1), std::out_of_range);
    EXPECT_THROW(entities->Delete(1), std::out_of_range);
    EXPECT_THROW(entities->Insert(2, stranger), std::out_of_range);
    EXPECT_THROW(entities->Put(1, stranger), std::out_of_range);
    EXPECT_THROW(entities->Remove(*stranger), std::out_of_range);
    EXPECT_EQ(entities->Count(), 1);
    EXPECT_EQ(entities->HandleToObject({}), nullptr) << "an entity without a handle is nobody's target";

    entities->AddObject(std::make_shared<CmLayer>());
    EXPECT_EQ(entities->Item(1), nullptr);
    int count = 0;
    for (const Ref<ICadModelEntity>& entity : *entities) count += entity == point;
    EXPECT_EQ(count, 1);
}

TEST(Collection, IsWalkedInTheOrderAskedFor) {
    const auto entities = std::make_shared<CmEntities>();
    for (const double x : {1, 3}) entities->AddCircle({x, 0}, 0.5);
    const Ref<ICadModelEntity> first = entities->Item(0), second = entities->Item(1);
    EXPECT_EQ(entities->GetClosestEntity({2, 0}, true), first);
    entities->SetDefaultReverseEnumerator();
    EXPECT_EQ(entities->GetClosestEntity({2, 0}, true), second);
    EXPECT_EQ(entities->ForEach([](const auto& entity) { return entity; }), second);

    const auto enumerator = entities->GetEnumerator();
    while (enumerator->MoveNext()) entities->Remove(*enumerator->GetCurrent());
    EXPECT_TRUE(entities->IsEmpty());
    EXPECT_FALSE(entities->GetEnumerator()->MoveNext());
}

TEST(Ownership, AnEntityOutlivesItsDocument) {
    Ref<ICadModelEntity> kept;
    Ref<ICadModelEntitiesEnumerator> enumerator;
    {
        const auto document = CmDocument::Create();
        document->fModelSpace->AddCircle({1, 1}, 1);
        kept = document->fModelSpace->Item(0);
        enumerator = document->fModelSpace->GetEnumerator();
        EXPECT_EQ(kept->Get_Document(), document);
        EXPECT_EQ(kept->Get_Owner(), document->fModelSpace);
    }
    EXPECT_EQ(kept->Get_Document(), nullptr);
    EXPECT_EQ(kept->GetLayer(), nullptr);
    EXPECT_EQ(kept->Get_LayerName(), u"0");
    kept->Set_LayerName(u"1"_qs);
    kept->Set_Linetype(u"dashed"_qs);
    EXPECT_TRUE(enumerator->MoveNext());
    kept->Delete();
    EXPECT_FALSE(enumerator->MoveNext());
    enumerator = nullptr;
    EXPECT_EQ(kept->Get_Owner(), nullptr);
    kept->Delete();
}

TEST(Ownership, ASecondDeleteDoesNothing) {
    const auto entities = std::make_shared<CmEntities>();
    const auto one = entities->AddPoint({1, 1}), two = entities->AddPoint({2, 2});
    one->Delete();
    one->Delete();
    EXPECT_EQ(entities->Count(), 1);
    EXPECT_EQ(entities->Item(0), two);
}
