/*
 * Checks the reference count kept inside an object and the Ref handles that raise and lower it.
 * Shared counts its living instances outside the object, so a deletion can be seen without
 * touching freed memory.
 */
#include "Core/Types/Ref.h"

#include <gtest/gtest.h>

using namespace Core;
using Core::Types::Ref;

namespace {

struct Shared : ReferenceCounted {
    explicit Shared(int& living)
        : living_(living) {
        ++living_;
    }
    ~Shared() override { --living_; }
    int& living_;
};

} // namespace

TEST(RefTest, TheLastHandleDeletes) {
    int living = 0;
    auto* object = new Shared(living);
    EXPECT_EQ(object->GetReferenceCount(), 0);
    Ref<Shared> a = object;
    {
        Ref<Shared> b = a;
        EXPECT_EQ(object->GetReferenceCount(), 2);
    }
    EXPECT_EQ(object->GetReferenceCount(), 1);
    a = nullptr;
    EXPECT_EQ(living, 0);
}

TEST(RefTest, AssigningWhatIsHeldChangesNothing) {
    int living = 0;
    Ref<Shared> a = new Shared(living);
    // Letting go before taking hold would drop the count from 1 to 0 and delete the object.
    a = a.Get();
    AssignReference(a, a);
    EXPECT_EQ(a->GetReferenceCount(), 1);
    // The old object dies here; a and second share the new one.
    Ref<Shared> second = AssignReference(a, new Shared(living));
    EXPECT_EQ(living, 1);
    EXPECT_EQ(a->GetReferenceCount(), 2);
}

TEST(RefTest, RemovingAReferenceDeletesNothing) {
    int living = 0;
    auto* object = new Shared(living);
    TakeReference(object);
    TakeReference(object);
    EXPECT_EQ(object->RemoveReference(), 1);
    EXPECT_EQ(object->RemoveReference(), 0);
    EXPECT_EQ(living, 1);
    // RemoveReference only counts, so the object must be deleted by hand.
    delete object;
}
