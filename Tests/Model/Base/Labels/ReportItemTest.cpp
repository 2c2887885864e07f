/*
 * Reads report items from records of two versions, passes them through others and clones one.
 * Older versions hold fewer fields, so the test fixes what the missing ones become.
 */
#include "Model/Base/Labels/ReportItem.h"

#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

TEST(ReportItemTest, ReadsRecordsOfManyVersions) {
    auto project = Project::Create();
    // This version has no location and two numbers instead of three. The 6 is the third number,
    // and the first falls back to 1.
    auto old = ReadRecord<ReportItem>(project.get(), 240000010, Record(Record::Object(), 0, "Chain", "Hoist", 5, 6));
    ASSERT_TRUE(old);
    EXPECT_EQ(old->Category, 0);
    EXPECT_TRUE(old->SecondText.Get() == u"Hoist");
    EXPECT_TRUE(old->Location.Get().IsEmpty());
    EXPECT_EQ(old->FirstNumber, 1);
    EXPECT_EQ(old->ThirdNumber, 6);

    auto item = ReadRecord<ReportItem>(project.get(), 2022000019,
                                       Record(Record::Object(), 2, "Chain", "Hoist", "Grid", 4, 5, 6));
    ASSERT_TRUE(item);
    EXPECT_TRUE(item->Location.Get() == u"Grid");
    EXPECT_EQ(item->FirstNumber, 4);
    ExpectStable(*item, {240000003, 240000015, 2019000016, 2022000012, 2022000019});
    // The category is lowered only in what is written for the older version; the item in memory
    // keeps its 2.
    EXPECT_EQ(PassThrough(*item, 2022000011)->Category, 1) << "2 came later";
    EXPECT_EQ(item->Category, 2);
    EXPECT_FALSE(item->CanWriteStream(ProjectSerializationContext(240000001)));

    item->Transformation.Set(Matrix4f::Translation(2, 0, 3));
    auto copy = item->Clone(project.get());
    EXPECT_TRUE(copy->GetExtent({}).valid);
    // An item has no size, so both corners are its position.
    EXPECT_EQ(copy->GetExtent({}).minimum, Vector3f(2, 0, 3));
    EXPECT_EQ(copy->GetExtent({}).maximum, Vector3f(2, 0, 3));
    EXPECT_TRUE(static_cast<ReportItem&>(*copy).FirstText.Get() == u"Chain");
}

} // namespace
} // namespace Model::Base
