/*
 * Builds a catalogue record by hand, reads it into a project and looks positions up by catalogue
 * number and position number. A shortened record must be refused, while a lone position from an
 * older version is read with a usable focal distance in place of a bad one.
 */
#include "Model/Base/Views/CameraPosition.h"

#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Types::Composite::Matrix4f;

TEST(CameraPositionTest, ReadsCatalogues) {
    auto project = Project::Create();
    auto position = [](int32_t number, float distance) {
        return Record(Record::Item(Types::Uuid::Create()), "Door", number, Matrix4f::Translation(distance, 0, 0),
                      distance, 30.f);
    };
    // The 3u is the count of positions that follow. Two of them have the number 8, at 2 m and 3 m,
    // to show which duplicate is found.
    Record record(Record::Item(Types::Uuid::Create()), "Hall", 4, 3u, position(7, 1), position(8, 2), position(8, 3));
    // Reading the record twice gives the project two catalogues with number 4; the lookup must
    // stop at the first match in the first of them.
    for (int i = 0; i < 2; ++i) {
        auto catalog = ReadRecord<CameraPositionCatalog>(project.get(), 2022000017, record);
        ASSERT_TRUE(catalog);
        EXPECT_TRUE(catalog->Name.Get() == u"Hall");
        project->CameraPositionCatalogs.Add(std::move(catalog));
    }
    const CameraPosition* found = CameraPositionCatalog::FindPosition(*project, 4, 8);
    ASSERT_TRUE(found);
    EXPECT_EQ(found, project->CameraPositionCatalogs[0]->Positions[1]);
    EXPECT_EQ(found->Transformation.Get(), Matrix4f::Translation(2, 0, 0));
    EXPECT_EQ(found->FocalDistance, 2);
    EXPECT_EQ(found->VerticalFieldOfView, 30);
    EXPECT_FALSE(CameraPositionCatalog::FindPosition(*project, 4, 9));
    EXPECT_FALSE(CameraPositionCatalog::FindPosition(*project, 5, 8));

    // The count still says three but only two positions are left, so reading must fail rather than
    // return a shorter catalogue.
    record.bytes.resize(record.bytes.size() - position(8, 3).bytes.size());
    EXPECT_FALSE(ReadRecord<CameraPositionCatalog>(project.get(), 2022000017, record));

    auto old = ReadRecord<CameraPosition>(project.get(), 2022000016,
                                          Record(Record::Item(Types::Uuid::Create()), Matrix4f(), NAN));
    ASSERT_TRUE(old);
    EXPECT_EQ(old->FocalDistance, 20);
    EXPECT_EQ(old->VerticalFieldOfView, 0);
}

} // namespace
} // namespace Model::Base
