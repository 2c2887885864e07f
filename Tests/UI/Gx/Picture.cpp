/*
 * Compares an image with a stored one pixel by pixel, and saves the image and reports a failure if
 * any pixel is too far off.
 */
#include "UI/Gx/Picture.h"

#include <cmath>
#include <gtest/gtest.h>

namespace UI::Gx {

using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::Ref;
using Core::Types::String;

namespace {

/// Other versions of the driver round differently.
constexpr int Tolerance = 2;

int GetDifference(Color a, Color b) {
    // The largest difference of a channel counts: 2, 0 and 3 make 3, which is beyond the
    // tolerance. Alpha is left out.
    return std::max({std::abs(a.red - b.red), std::abs(a.green - b.green), std::abs(a.blue - b.blue)});
}

} // namespace

void ExpectPicture(const Ref<Image>& shown, const char* name) {
    ASSERT_TRUE(shown);
    std::string file = std::string(name) + ".png";
    Ref<Image> expected = Image::LoadFromFile(String::FromUtf8(TEST_PICTURES "/" + file), false, false);
    // Starts with all pixels, so that a stored picture that is absent or has another size fails as
    // a whole.
    size_t differing = shown->GetPixels().size();
    if (expected && expected->GetWidth() == shown->GetWidth() && expected->GetHeight() == shown->GetHeight()) {
        differing = 0;
        for (size_t i = 0; i < shown->GetPixels().size(); ++i) {
            differing += GetDifference(shown->GetPixels()[i], expected->GetPixels()[i]) > Tolerance;
        }
    }
    if (differing == 0) return;
    shown->SaveToFile(String::FromUtf8(file));
    ADD_FAILURE() << differing << " pixels differ from " << TEST_PICTURES << "/" << file << "; see " << file;
}

} // namespace UI::Gx
