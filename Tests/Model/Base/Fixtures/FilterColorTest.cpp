/*
 * Checks that a filter colour with a NaN or infinite component transmits exactly nothing, both as
 * plain transmission and as ACEScg at 3200.
 */
#include "Model/Base/Fixtures/FilterColor.h"

#include <gtest/gtest.h>

namespace Model::Base {

TEST(FilterColorTest, DamagedOnesLetNothingThrough) {
    for (float damaged : {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity()}) {
        const FilterColor filter{.color = {0.3f, 0.3f, damaged}};
        EXPECT_EQ(filter.GetTransmission().GetLength(), 0);
        EXPECT_EQ(filter.GetAcesCg(3200).GetLength(), 0);
    }
}

} // namespace Model::Base
