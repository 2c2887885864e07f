/*
 * Makes a cube of smooth noise as bytes that tiles without a seam. SimplexNoise adds up what the
 * four corners of the enclosing tetrahedron give through GetContribution, and FractalSimplexNoise
 * layers it at four scales. GenerateNoiseVolume samples that on worker threads, one slice per job,
 * blending eight shifted samples for each cell. Once all the jobs are done it scales the floats by
 * the largest magnitude among them, so the bytes depend on the whole volume.
 */
#include "UI/Gx/Drawing/NoiseVolume.h"

#include "Core/Concurrency/WorkerThread.h"
#include "Core/Types/Composite.h"

namespace UI::Gx {

using Core::Concurrency::WorkerThread;
using Core::Types::Composite::Vector3f;

namespace {

/// Ken Perlin's.
constexpr uint8_t Permutation[256] = {
    151, 160, 137, 91,  90,  15,  131, 13,  201, 95,  96,  53,  194, 233, 7,   225, 140, 36,  103, 30,  69,  142,
    8,   99,  37,  240, 21,  10,  23,  190, 6,   148, 247, 120, 234, 75,  0,   26,  197, 62,  94,  252, 219, 203,
    117, 35,  11,  32,  57,  177, 33,  88,  237, 149, 56,  87,  174, 20,  125, 136, 171, 168, 68,  175, 74,  165,
    71,  134, 139, 48,  27,  166, 77,  146, 158, 231, 83,  111, 229, 122, 60,  211, 133, 230, 220, 105, 92,  41,
    55,  46,  245, 40,  244, 102, 143, 54,  65,  25,  63,  161, 1,   216, 80,  73,  209, 76,  132, 187, 208, 89,
    18,  169, 200, 196, 135, 130, 116, 188, 159, 86,  164, 100, 109, 198, 173, 186, 3,   64,  52,  217, 226, 250,
    124, 123, 5,   202, 38,  147, 118, 126, 255, 82,  85,  212, 207, 206, 59,  227, 47,  16,  58,  17,  182, 189,
    28,  42,  223, 183, 170, 213, 119, 248, 152, 2,   44,  154, 163, 70,  221, 153, 101, 155, 167, 43,  172, 9,
    129, 22,  39,  253, 19,  98,  108, 110, 79,  113, 224, 232, 178, 185, 112, 104, 218, 246, 97,  228, 251, 34,
    242, 193, 238, 210, 144, 12,  191, 179, 162, 241, 81,  51,  145, 235, 249, 14,  239, 107, 49,  192, 214, 31,
    181, 199, 106, 157, 184, 84,  204, 176, 115, 121, 50,  45,  127, 4,   150, 254, 138, 236, 205, 93,  222, 114,
    67,  29,  24,  72,  243, 141, 128, 195, 78,  66,  215, 61,  156, 180};

constexpr Vector3f Gradients[12] = {{1, 1, 0},  {-1, 1, 0},  {1, -1, 0}, {-1, -1, 0}, {1, 0, 1},  {-1, 0, 1},
                                    {1, 0, -1}, {-1, 0, -1}, {0, 1, 1},  {0, -1, 1},  {0, 1, -1}, {0, -1, -1}};

/// What a corner of the simplex adds at a distance from it.
float GetContribution(int32_t i, int32_t j, int32_t k, const Vector3f& distance) {
    // Takes the squared distance, so a corner has no effect beyond the square root of 0.6, about
    // 0.77. The fourth power below lets the effect fade to 0 smoothly at that edge.
    float weight = 0.6f - Dot(distance, distance);
    if (weight < 0) return 0;
    // The mask keeps the lookup inside the table for any sum, so the pattern repeats every 256
    // cubes along an axis.
    auto permute = [](int32_t value) { return int32_t(Permutation[value & 255]); };
    const Vector3f& gradient = Gradients[permute(i + permute(j + permute(k))) % 12];
    return weight * weight * weight * weight * Dot(gradient, distance);
}

} // namespace

float SimplexNoise(float x, float y, float z) {
    // The lattice of cubes is skewed along its diagonal, and each cube falls into six tetrahedra.
    float skew = (x + y + z) / 3;
    // The conversion cuts towards zero, which is rounding down only for sums that aren't negative.
    int32_t i = int32_t(x + skew), j = int32_t(y + skew), k = int32_t(z + skew);
    float unskew = float(i + j + k) / 6;
    Vector3f first = Vector3f{x, y, z} - Vector3f{float(i) - unskew, float(j) - unskew, float(k) - unskew};

    // The way to the opposite corner goes along the longest component first and the shortest last.
    bool xy = first.x >= first.y, yz = first.y >= first.z, xz = first.x >= first.z;
    // Each rank counts the comparisons a component wins, so the three are 0, 1 and 2 in some
    // order, even on ties. For first = (0.5, 0.1, 0.3) they are 2, 0 and 1: the path steps along
    // x, then z, then y.
    int32_t rankX = xy + xz, rankY = !xy + yz, rankZ = !xz + !yz;
    float sum = GetContribution(i, j, k, first);
    for (int32_t corner = 1; corner <= 3; ++corner) {
        int32_t stepX = rankX >= 3 - corner, stepY = rankY >= 3 - corner, stepZ = rankZ >= 3 - corner;
        float shift = float(corner) / 6;
        // A corner that is n steps away has a lattice sum larger by n, so its unskewing grows by n
        // / 6; that is the shift.
        Vector3f distance = first - Vector3f{float(stepX) - shift, float(stepY) - shift, float(stepZ) - shift};
        sum += GetContribution(i + stepX, j + stepY, k + stepZ, distance);
    }
    return 32 * sum;
}

float FractalSimplexNoise(float x, float y, float z) {
    float sum = 0;
    // The weights 1, 1/2, 1/4 and 1/8 add up to 1.875, so the sum can go beyond the range of a
    // single octave.
    for (float scale : {1.f, 2.f, 4.f, 8.f}) sum += SimplexNoise(x * scale, y * scale, z * scale) / scale;
    return sum;
}

std::vector<uint8_t> GenerateNoiseVolume() {
    constexpr uint32_t Size = NoiseVolumeSize;
    std::vector<float> values(Size * Size * Size);
    // The eight neighbouring periods are faded into each other, so that opposite faces fit.
    auto compute = [](float u, float v, float w) {
        float sum = 0;
        for (int period = 0; period < 8; ++period) {
            bool x = period & 1, y = period & 2, z = period & 4;
            // The eight weights add up to 1. Along x, u = 0 gives all the weight to the sample at
            // u + 1 = 1, and u near 1 gives it to the one at u, also near 1, so both ends meet.
            float weight = (x ? 1 - u : u) * (y ? 1 - v : v) * (z ? 1 - w : w);
            sum += weight * FractalSimplexNoise(u + float(x), v + float(y), w + float(z));
        }
        return sum;
    };
    int32_t jobs = 0;
    for (uint32_t i = 0; i < Size; ++i) {
        WorkerThread::Submit(&jobs, [&, i] {
            // Every job fills its own slice, so the writes need no lock. The first coordinate
            // varies slowest in the result.
            float* value = &values[i * Size * Size];
            for (uint32_t j = 0; j < Size; ++j) {
                for (uint32_t k = 0; k < Size; ++k) {
                    *value++ = compute(float(i) / Size, float(j) / Size, float(k) / Size);
                }
            }
        });
    }
    // The jobs use values and compute by reference, so nothing may read the values or leave the
    // function before this.
    WorkerThread::WaitForGroup(&jobs);

    float largest = 0;
    for (float value : values) largest = std::max(largest, std::abs(value));
    std::vector<uint8_t> bytes;
    // 0 becomes 127.5 and is cut to 127; the largest magnitude lands on 255 or 0, depending on its
    // sign.
    for (float value : values) bytes.push_back(uint8_t((value / largest * 0.5f + 0.5f) * 255));
    return bytes;
}

} // namespace UI::Gx
