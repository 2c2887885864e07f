/*
 * Builds trusses whose arms meet at right angles from a table of recipes, one for each type.
 * AddCorner looks up the shape's type and hands the recipe to a Corner, which turns kind.slot
 * pairs into coordinates and sends assembly points, tubes and end frames to the builder. The texts
 * are parsed while compiling, so at run time just the measures of the shape come in. The origin is
 * the middle of the block where the arms meet, with north along -Z, east along +X and up along +Y.
 */
#include "Model/Base/Trusses/TrussGeometry.h"
#include "Model/Base/Trusses/TrussParts.h"
#include "Model/Base/Trusses/TrussRecipe.h"

namespace Model::Base {

using enum TrussShape::Types;
using enum TrussShape::Arm;
using Core::Types::Composite::Vector3f;

namespace {

// The constructor is consteval, so a text that doesn't parse or overfills a list stops the build.
// With half width 0.125, half height 0.1 and arms of 0.5, the first row's 1.1-3.2 runs from
// (-0.125, 0.1, -0.5) to (-0.125, 0.1, 0.125), and 6.3-3.2 reaches the same point from (0.5, 0.1,
// 0.125). There the cuts of -45 and 45 degrees make a mitre. The inner chord 1.0-3.3 runs on to
// the axis of an outer one and needs no cut.
constexpr TrussRecipe Recipes[] = {
    {Triangular2Way, "N 0.0|0.4; E 7.0|7.4",
     "1.1-3.2 <0,-45> 01; 6.3-3.2 <0,45> 01; 1.0-3.3 01; 6.0-3.1 01; 0.4-4.4 <0,-45> 01; 7.4-4.4 <0,45> 01",
     "9.0-9.1; 9.1-8.4; 8.4-9.0; 10.0-10.3; 10.3-11.4; 11.4-10.0; 3.2-4.4; 5.1-2.3; 8.4-3.0; 11.4-3.0; 4.4-9.1; "
     "4.4-10.3"},
    {Triangular3Way, "N 0.0|0.4; E 7.0|7.4; W 7.1|7.5",
     "6.0-6.1 00; 6.3-6.2 00; 1.0-3.3 01; 1.1-3.2 01; 0.4-4.4 01; 7.4-7.5 00",
     "9.0-9.1; 9.1-8.4; 8.4-9.0; 10.0-10.3; 10.3-11.4; 11.4-10.0; 10.1-10.2; 10.2-11.5; 11.5-10.1; 10.3-3.0; "
     "3.0-3.2; 3.2-10.1; 10.0-5.4; 5.4-3.1; 3.1-11.5; 11.4-3.3; 3.3-5.5; 5.5-10.2; 9.0-3.1; 9.1-2.4; 8.4-3.0"},
    {Triangular4Way, "N 0.0|0.4; E 7.0|7.4; S 0.3|0.7; W 7.1|7.5",
     "6.0-6.1 00; 6.3-6.2 00; 1.0-1.3 00; 1.1-1.2 00; 0.4-0.7 00; 7.4-7.5 00",
     "9.0-9.1; 9.1-8.4; 8.4-9.0; 10.0-10.3; 10.3-11.4; 11.4-10.0; 10.1-10.2; 10.2-11.5; 11.5-10.1; 9.3-9.2; "
     "9.2-8.6; 8.6-9.3; 10.3-3.0; 3.0-3.2; 3.2-10.1; 10.0-5.4; 5.4-3.1; 3.1-11.5; 11.4-3.3; 3.3-5.5; 5.5-10.2; "
     "9.0-3.1; 9.1-2.4; 8.4-3.0; 9.2-3.3; 9.3-2.6; 8.6-3.2"},
    {Triangular2WayDown, "N 0.0|0.4; D 12.8|2.11",
     "1.1-3.2 <0,45> r90 01; 3.10-3.2 <0,45> r-90 01; 1.0-3.3 <0,45> r90 01; 3.11-3.3 <0,45> r-90 01; "
     "0.4-12.4 <0,45> r90 01; 12.8-12.4 <0,45> r-90 01",
     "9.0-9.1; 9.1-8.4; 8.4-9.0; 12.12-3.14; 3.14-3.15; 3.15-12.12; 9.1-13.0; 13.1-8.4; 9.0-12.4; 12.4-3.2; "
     "12.4-3.3; 3.2-3.3; 13.0-3.2; 3.2-3.7; 3.7-3.14; 3.15-12.4; 12.12-3.6"},
    {Triangular3WayDown, "N 0.0|0.4; S 0.3|0.7; D 14.8|5.9",
     "1.1-1.2 00; 1.0-1.3 00; 0.4-0.7 00; 3.10-3.2 01; 3.9-3.1 01; 14.8-14.0 01; 5.0-5.1",
     "9.0-9.1; 9.1-8.4; 8.4-9.0; 9.2-9.3; 9.3-8.7; 8.7-9.2; 3.13-3.14; 3.14-14.12; 14.12-3.13; 9.0-3.1; "
     "3.3-9.2; 9.1-2.4; 2.4-3.2; 3.2-8.6; 8.4-3.0; 3.0-2.7; 2.7-9.3; 3.2-3.5; 3.5-3.14; 3.6-14.12; 3.13-14.4"},
    {Triangular3WayBox, "N 0.0|0.4; E 7.0|7.4; D 14.8|5.9",
     "1.1-3.2 <0,-45> 01; 6.3-3.2 <0,45> 01; 6.0-3.1 01; 1.0-3.3 01; 0.4-4.4 <0,-45> 01; 7.4-4.4 <0,45> 01; "
     "3.10-3.2 01; 3.9-3.1 01; 14.8-14.4 01",
     "9.0-9.1; 9.1-8.4; 8.4-9.0; 10.0-10.3; 10.3-11.4; 11.4-10.0; 3.13-3.14; 3.14-14.12; 14.12-3.13; 9.0-3.1; "
     "3.1-3.3; 3.3-10.0; 9.1-4.4; 4.4-3.2; 4.4-10.3; 8.4-3.0; 3.0-11.4; 3.2-3.5; 3.5-3.14; 3.6-14.12; 3.13-14.4"},
    {Triangular3WayBoxDown, "N 0.0|0.4; E 7.0|7.4; D 12.8|2.11",
     "1.1-3.2 <0,-45> 01; 6.3-3.2 <0,45> 01; 6.0-3.1 01; 1.0-3.3 01; 0.4-4.4 <0,-45> 01; 7.4-4.4 <0,45> 01; "
     "3.10-3.2 01; 3.11-3.3 01; 12.8-12.4 01",
     "9.0-9.1; 9.1-8.4; 8.4-9.0; 10.0-10.3; 10.3-11.4; 11.4-10.0; 12.12-3.14; 3.14-3.15; 3.15-12.12; 9.0-3.1; "
     "3.1-3.3; 3.3-10.0; 9.1-4.4; 4.4-3.2; 4.4-10.3; 8.4-3.0; 3.0-11.4; 12.4-3.14; 12.12-3.7; 3.6-3.15"},
    {Triangular4WayBox, "N 0.0|0.4; E 7.0|7.4; S 0.3|0.7; D 14.8|5.9",
     "1.1-1.2 00; 1.0-1.3 00; 0.4-0.7 00; 3.10-3.2 01; 3.9-3.1 01; 14.8-14.4 01; 3.1-6.0 10; 3.2-6.3 10; "
     "4.4-7.4 10",
     "9.0-9.1; 9.1-8.4; 8.4-9.0; 9.2-9.3; 9.3-8.7; 8.7-9.2; 10.0-10.3; 10.3-11.4; 11.4-10.0; 3.13-3.14; "
     "3.14-14.12; 14.12-3.13; 9.0-3.1; 3.1-3.3; 3.3-9.2; 9.1-2.4; 2.4-3.2; 3.2-8.6; 8.4-3.0; 3.0-2.7; 2.7-9.3; "
     "10.0-5.4; 11.4-3.3; 10.3-3.0; 3.5-3.14; 3.6-14.12; 3.13-14.4"},
    {Folding2Way, "N 0.0|0.4; E 7.0|7.4",
     "1.5-3.6 <0,-45> 01; 6.7-3.6 <0,45> 01; 1.4-3.7 01; 6.4-3.5 01; 15.1-18.2 <0,-45> 01; 21.3-18.2 <0,45> 01; "
     "15.0-18.0 <0,-45> 01; 21.0-18.0 <0,45> 01",
     "18.2-3.6; 18.0-3.4; 18.2-3.7; 18.2-3.5; 9.4-9.5; 9.5-16.1; 16.1-16.0; 16.0-9.4; 10.7-10.4; 10.4-20.0; "
     "20.0-20.3; 20.3-10.7"},
    {Folding3Way, "N 0.0|0.4; E 7.0|7.4; W 7.1|7.5",
     "1.5-3.6 01; 1.4-3.7 01; 6.7-6.6 00; 6.4-6.5 00; 15.0-18.3 01; 15.1-18.2 01; 21.0-21.1 00; 21.3-21.2 00",
     "18.3-3.7; 18.2-3.6; 9.4-9.5; 9.5-16.1; 16.1-16.0; 16.0-9.4; 10.7-10.4; 10.4-20.0; 20.0-20.3; 20.3-10.7; "
     "10.6-10.5; 10.5-20.1; 20.1-20.2; 20.2-10.6"},
    {Folding4Way, "N 0.0|0.4; E 7.0|7.4; W 7.1|7.5; S 0.3|0.7",
     "1.5-1.6 00; 1.4-1.7 00; 6.7-6.6 00; 6.4-6.5 00; 15.0-15.3 00; 15.1-15.2 00; 21.0-21.1 00; 21.3-21.2 00",
     "9.4-9.5; 9.5-16.1; 16.1-16.0; 16.0-9.4; 10.7-10.4; 10.4-20.0; 20.0-20.3; 20.3-10.7; 10.6-10.5; 10.5-20.1; "
     "20.1-20.2; 20.2-10.6; 9.7-9.6; 9.6-16.2; 16.2-16.3; 16.3-9.7"},
    {Rectangular2Way, "N 0.0|0.4; E 7.0|7.4",
     "1.1-3.2 <0,-45> 01; 6.3-3.2 <0,45> 01; 1.5-3.6 <0,-45> 01; 6.7-3.6 <0,45> 01; 1.0-3.3 01; 6.0-3.1 01; "
     "1.4-3.7 01; 6.4-3.5 01",
     "3.0-3.4; 3.1-3.5; 3.2-3.6; 3.3-3.7", "N: 1.1 1.0 1.4 1.5; E: 6.7 6.4 6.0 6.3"},
    {Rectangular3Way, "N 0.0|0.4; E 7.0|7.4; W 7.1|7.5",
     "6.0-6.1 00; 6.3-6.2 00; 6.4-6.5 00; 6.7-6.6 00; 1.0-3.3 01; 1.1-3.2 01; 1.4-3.7 01; 1.5-3.6 01",
     "3.0-3.4; 3.1-3.5; 3.2-3.6; 3.3-3.7", "N: 1.1 1.0 1.4 1.5; E: 6.7 6.4 6.0 6.3; W: 6.2 6.1 6.5 6.6"},
    {Rectangular4Way, "N 0.0|0.4; E 7.0|7.4; S 0.3|0.7; W 7.1|7.5",
     "6.0-6.1 00; 6.3-6.2 00; 6.4-6.5 00; 6.7-6.6 00; 1.0-1.3 00; 1.1-1.2 00; 1.4-1.7 00; 1.5-1.6 00; "
     "3.0-3.4 00; 3.1-3.5 00; 3.2-3.6 00; 3.3-3.7 00",
     "", "N: 1.1 1.0 1.4 1.5; E: 6.7 6.4 6.0 6.3; W: 6.2 6.1 6.5 6.6; S: 1.6 1.7 1.3 1.2"},
    {Rectangular3WayBox, "N 0.0|0.4; E 7.0|7.4; D 4.11|4.11",
     "1.1-3.2 <0,-45> 01; 6.3-3.2 <0,45> 01; 1.5-3.6 <0,-45> 01; 6.7-3.6 <0,45> 01; 1.0-3.3 01; 6.0-3.1 01; "
     "1.4-3.7 01; 6.4-3.5 01; 3.0-3.8 00; 3.1-3.9 00; 3.2-3.10 00; 3.3-3.11 00",
     "", "N: 1.1 1.0 1.4 1.5; E: 6.7 6.4 6.0 6.3; D: 3.8 3.11 3.10 3.9"},
    {Rectangular4WayBox, "N 0.0|0.4; E 7.0|7.4; W 7.1|7.5; D 4.11|4.11",
     "6.0-6.1 00; 6.3-6.2 00; 6.4-6.5 00; 6.7-6.6 00; 1.0-3.3 01; 1.1-3.2 01; 1.4-3.7 01; 1.5-3.6 01; "
     "3.0-3.8 00; 3.1-3.9 00; 3.2-3.10 00; 3.3-3.11 00",
     "", "N: 1.1 1.0 1.4 1.5; E: 6.7 6.4 6.0 6.3; W: 6.2 6.1 6.5 6.6; D: 3.8 3.11 3.10 3.9"},
    {Rectangular5WayBox, "N 0.0|0.4; E 7.0|7.4; S 0.3|0.7; W 7.1|7.5; D 4.11|4.11",
     "6.0-6.1 00; 6.3-6.2 00; 6.4-6.5 00; 6.7-6.6 00; 1.0-1.3 00; 1.1-1.2 00; 1.4-1.7 00; 1.5-1.6 00; "
     "3.0-3.8 00; 3.1-3.9 00; 3.2-3.10 00; 3.3-3.11 00",
     "", "N: 1.1 1.0 1.4 1.5; E: 6.7 6.4 6.0 6.3; W: 6.2 6.1 6.5 6.6; S: 1.6 1.7 1.3 1.2; D: 3.8 3.11 3.10 3.9"},
    {Rectangular6WayBox, "N 0.0|0.4; E 7.0|7.4; S 0.3|0.7; W 7.1|7.5; U 4.16|4.16; D 4.11|4.11",
     "6.0-6.1 00; 6.3-6.2 00; 6.4-6.5 00; 6.7-6.6 00; 1.0-1.3 00; 1.1-1.2 00; 1.4-1.7 00; 1.5-1.6 00; "
     "3.16-3.8 00; 3.17-3.9 00; 3.18-3.10 00; 3.19-3.11 00",
     "",
     "N: 1.1 1.0 1.4 1.5; E: 6.7 6.4 6.0 6.3; W: 6.2 6.1 6.5 6.6; S: 1.6 1.7 1.3 1.2; U: 3.17 3.18 3.19 3.16; "
     "D: 3.8 3.11 3.10 3.9"},
    {TowerSleeve, "N 0.0|0.4; E 7.0|7.4; S 0.3|0.7; W 7.1|7.5",
     "3.0-3.1 <45,-45> 00; 3.3-3.2 <-45,45> 00; 3.4-3.5 <45,-45> 00; 3.7-3.6 <-45,45> 00; 3.0-3.3 <-45,45> 00; "
     "3.1-3.2 <45,-45> 00; 3.4-3.7 <-45,45> 00; 3.5-3.6 <45,-45> 00; 3.0-3.4; 3.1-3.5; 3.2-3.6; 3.3-3.7",
     ""},
    {Triangular2WayUp, "N 0.0|0.4; D 2.11|12.8",
     "0.0-2.3 <0,45> r90 01; 2.11-2.3 <0,45> r-90 01; 1.5-13.5 <0,45> r90 01; 13.9-13.5 <0,45> r-90 01; "
     "1.4-13.4 <0,45> r90 01; 13.8-13.4 <0,45> r-90 01",
     "9.4-9.5; 9.5-8.0; 8.0-9.4; 13.12-13.13; 13.13-2.15; 2.15-13.12; 13.4-13.5; 13.4-2.3; 13.5-2.3; 13.4-2.15; "
     "13.5-2.15; 13.12-13.5; 13.5-9.4; 13.5-8.0; 13.4-8.0"},
    {Triangular3WayUp, "N 0.0|0.4; S 0.3|0.7; D 14.8|5.9",
     "1.5-1.6 00; 1.4-1.7 00; 0.0-0.3 00; 3.10-3.6 01; 3.9-3.5 01; 14.8-14.4 01; 5.4-5.5",
     "8.0-9.5; 9.5-9.4; 9.4-8.0; 8.3-9.6; 9.6-9.7; 9.7-8.3; 3.13-3.14; 3.14-14.12; 14.12-3.13; 9.7-3.6; "
     "3.5-9.4; 9.6-2.3; 3.7-8.3; 3.7-2.0; 2.0-9.4; 2.3-3.5; 3.5-8.0; 3.5-3.14; 3.6-14.12; 3.13-14.4"},
    {Triangular3WayUpBox, "N 0.0|0.4; E 7.0|7.4; D 14.8|5.9",
     "0.0-4.0 <0,-45> 01; 7.0-4.0 <0,45> 01; 1.5-3.6 <0,-45> 01; 6.7-3.6 <0,45> 01; 1.4-3.4 <0,-45> 01; "
     "6.4-3.4 <0,45> 01; 3.10-3.6 01; 3.9-3.5 01; 14.8-14.0 01",
     "10.7-11.0; 11.0-10.4; 10.4-10.7; 8.0-9.5; 9.5-9.4; 9.4-8.0; 3.14-3.13; 3.13-14.12; 14.12-3.14; 4.0-3.6; "
     "4.0-3.4; 4.0-3.5; 3.5-8.0; 4.0-3.7; 3.7-11.0; 5.0-10.4; 10.7-3.4; 3.4-9.5; 9.4-2.0; 3.5-3.14; 3.6-14.12; "
     "3.13-14.4"},
    {Triangular3WayUpBoxDown, "N 0.0|0.4; E 7.0|7.4; D 12.8|2.11",
     "0.0-4.0 <0,-45> 01; 7.0-4.0 <0,45> 01; 1.5-3.6 <0,-45> 01; 6.7-3.6 <0,45> 01; 1.4-3.4 <0,-45> 01; "
     "6.4-3.4 <0,45> 01; 3.10-3.6 01; 3.11-3.7 01; 12.8-12.0 01",
     "10.7-11.0; 11.0-10.4; 10.4-10.7; 8.0-9.5; 9.5-9.4; 9.4-8.0; 3.14-3.15; 3.15-12.12; 12.12-3.14; 4.0-3.6; "
     "4.0-3.4; 4.0-3.5; 3.5-8.0; 4.0-3.7; 3.7-11.0; 5.0-10.4; 10.7-3.4; 3.4-9.5; 9.4-2.0; 3.15-3.6; 12.12-3.7; "
     "3.14-12.4"},
    {Ladder2Way, "N 1.20|1.21; E 6.23|6.20",
     "1.21-3.22 <0,-45> 01; 6.23-3.22 <0,45> 01; 1.20-3.20 <0,-45> 01; 6.20-3.20 <0,45> 01",
     "9.20-9.21; 10.20-10.23; 3.20-3.22; 3.20-9.21; 3.20-10.23"},
    {Ladder2WayDown, "N 0.4|0.0; E 7.4|7.0",
     "0.0-4.0 <0,-45> 01; 7.0-4.0 <0,45> 01; 0.4-4.4 <0,-45> 01; 7.4-4.4 <0,45> 01",
     "8.0-8.4; 4.0-4.4; 11.0-11.4; 8.0-4.4; 4.4-11.0"},
    {Ladder3Way, "N 1.20|1.21; E 6.23|6.20; W 7.21|7.22", "1.21-3.21 01; 1.20-3.20 01; 6.20-6.21 00; 6.23-6.22 00",
     "9.20-9.21; 10.20-10.23; 10.21-10.22; 3.20-9.21; 10.23-3.20; 3.20-3.22; 3.22-10.21"},
    {Ladder3WayDown, "N 0.4|0.0; W 7.6|7.2; E 7.7|7.3", "7.0-7.1 00; 7.4-7.5 00; 0.0-4.3 01; 0.4-4.7 01",
     "8.4-8.0; 11.3-11.7; 11.2-11.6; 4.4-4.0; 4.0-8.4; 11.2-4.6; 4.6-11.3"},
    {Ladder4Way, "N 1.20|1.21; E 6.23|6.20; W 7.21|7.22; S 1.23|1.22",
     "1.21-3.21 01; 1.20-3.20 01; 6.20-6.21 00; 6.23-6.22 00; 1.22-3.22 01; 1.23-3.23 01",
     "9.20-9.21; 10.20-10.23; 10.21-10.22; 9.23-9.22; 3.20-9.21; 10.23-3.20; 3.20-3.22; 3.22-10.21; 3.23-9.22"},
    {Ladder4WayDown, "S 0.7|0.3; N 0.4|0.0; W 7.6|7.2; E 7.7|7.3",
     "7.0-7.1 00; 7.4-7.5 00; 0.3-0.0 00; 0.7-0.4 00; 4.7-4.3",
     "8.7-8.3; 8.4-8.0; 11.3-11.7; 11.2-11.6; 8.7-4.0; 4.0-8.4; 11.2-4.6; 4.6-11.3"},
};

/// Around the faces of the block in which the arms of a rectangular corner meet.
constexpr TrussRecipe Cube(RectangularSection, "", "", "3.2-3.0; 3.5-3.7; 3.0-3.5; 3.2-3.7; 3.4-3.3; 3.6-3.1");

/// A distance from the middle along an arm, or across one.
enum class Extent {
    Centre,
    Side,  ///< the axis of an outer chord
    End,   ///< of the arm
    Inset, ///< the last brace before the end
    Leg,   ///< the single chord of a leg that is turned so that its height lies along the arm
    Close, ///< the chords of the folding section that stand side by side
};
using enum Extent;

/// Where the kinds of points lie in the north-east quadrant.
constexpr struct {
    // The kind in a recipe is an index into this table, so rows may be added at the end but not
    // moved: a shift would send tubes elsewhere without an error. The recipe's reader refuses
    // kinds above 21, the last row here, and that limit has to grow with the table.
    Extent east, north;
} Kinds[] = {{Centre, End},  {Side, End},   {Centre, Side},  {Side, Side},  {Centre, Centre}, {Side, Centre},
             {End, Side},    {End, Centre}, {Centre, Inset}, {Side, Inset}, {Inset, Side},    {Inset, Centre},
             {Centre, Leg},  {Side, Leg},   {Leg, Centre},   {Close, End},  {Close, Inset},   {Close, Side},
             {Close, Close}, {Side, Close}, {Inset, Close},  {End, Close}};

// Indexed by TrussShape::Arm, so the order has to be that of the enum. Each points out of the
// truss.
constexpr Vector3f Directions[] = {{0, 0, -1}, {1, 0, 0}, {0, 0, 1}, {-1, 0, 0}, {0, -1, 0}, {0, 1, 0}};

// Applies recipes to one shape. It has no state besides the references held by TrussParts, so
// Build may run again on the same object and simply adds more to the builder. The shape and the
// builder must outlive it.
class Corner final : TrussParts {
  public:
    using TrussParts::TrussParts;
    void Build(const TrussRecipe& recipe);

  private:
    Vector3f GetPoint(TrussRecipe::Point point) const;
    void AddTube(const TrussRecipe::Tube& tube, float diameter);
};

/// A slot is a quadrant (north-east, north-west, south-west, south-east) at one of six heights.
Vector3f Corner::GetPoint(TrussRecipe::Point point) const {
    // The remainder picks the quadrant, the quotient further down the height. Slot 11 is 4 * 2 +
    // 3, so it lies in the south-east at the end of the lower arm.
    const uint32_t quadrant = point.slot % 4;
    const bool isWest = quadrant == 1 || quadrant == 2, isSouth = quadrant >= 2;
    auto getExtent = [&](Extent extent, float arm) {
        switch (extent) {
        case Side:
            return GetHalfWidth();
        case End:
            return arm;
        case Inset:
            return arm - GetBraceInset();
        case Leg:
            // A downward leg has its pair of chords at the half width on one side, so the single
            // one must stand a section's height away, not its width. With width 0.3, height 0.25
            // and tubes of 0.05 the half width is 0.125 and this gives 0.075 on the opposite side.
            // The axes are then 0.2 apart, the height less one tube, as in a straight triangular
            // truss.
            return GetHalfWidth() - (shape_.width - shape_.height);
        case Close:
            // Has to match the 0.7 tube diameters of the folding chords in TrussSection.cpp, or
            // the twin chords wouldn't line up with those of a truss joined here.
            return 0.7f * shape_.tubeDiameter;
        default:
            return 0.0f;
        }
    };
    // Opposite arms may differ in length, so the quadrant selects the one that counts. It matters
    // for End and Inset alone.
    const float x = getExtent(Kinds[point.kind].east, shape_.arms[isWest ? West : East]);
    const float z = getExtent(Kinds[point.kind].north, shape_.arms[isSouth ? South : North]);
    // In the order of slot / 4: upper chords, lower chords, end of the lower arm, its last brace,
    // end of the upper arm, middle.
    const float heights[] = {
        GetHalfHeight(), -GetHalfHeight(), -shape_.arms[Down], GetBraceInset() - shape_.arms[Down], shape_.arms[Up], 0};
    return {isWest ? -x : x, heights[point.slot / 4], isSouth ? z : -z};
}

// Serves chords and braces alike. Both leave an assembly line besides the shape, whereas the
// braces of a straight truss add just the shape.
void Corner::AddTube(const TrussRecipe::Tube& tube, float diameter) {
    const Vector3f start = GetPoint(tube.start), end = GetPoint(tube.end);
    // The diameter tells chords from braces. A brace ends on the axis of a chord, inside the tube,
    // so it gets no caps, as in MakeBrace.
    const bool isCapped = diameter != shape_.braceDiameter;
    builder_.AddAssemblyLine(start, end);
    // Braces leave out the flags in their texts, count as joined and so show no rims. The roll
    // turns the plane of the cuts: without it they mitre tubes that meet on the level, while
    // 1.1-3.2 <0,45> r90 meets a chord that comes up from below.
    builder_.AddShapeBetweenPoints({.start = start,
                                    .end = end,
                                    .startDiameter = diameter,
                                    .endDiameter = diameter,
                                    .startCap = isCapped,
                                    .endCap = isCapped,
                                    .startRim = !tube.startJoined,
                                    .endRim = !tube.endJoined,
                                    .startTilt = float(tube.startCut),
                                    .endTilt = float(tube.endCut),
                                    .roll = float(tube.roll)});
}

// Works through the lists in turn. Empty ones add nothing, so Cube, which holds nothing but
// braces, can pass through here as well.
void Corner::Build(const TrussRecipe& recipe) {
    for (const TrussRecipe::Connection& connection : recipe.connections) {
        // Halfway between two chord ends lies the middle of the arm's section: for N 0.0|0.4 the
        // upper and lower heights cancel to 0, and the point stays at the end of the north arm.
        builder_.AddAssemblyPoint((GetPoint(connection.a) + GetPoint(connection.b)) * 0.5f, Directions[connection.arm]);
    }
    for (const TrussRecipe::Tube& chord : recipe.chords) AddTube(chord, shape_.tubeDiameter);
    for (const TrussRecipe::Tube& brace : recipe.braces) AddTube(brace, shape_.braceDiameter);
    for (const TrussRecipe::Frame& frame : recipe.frames) {
        const float block = frame.arm == Down || frame.arm == Up ? shape_.height : shape_.width;
        // Arms are measured from the middle of the block, so half of it comes off to get the part
        // that sticks out. That has to exceed twice the frame's inset, or frame and block would
        // crowd each other. With width 0.3 and an inset of 0.05, an arm of 0.5 leaves 0.35 and
        // gets a frame, while one of 0.2 leaves 0.05 and goes without. The negated form skips NaN
        // too.
        if (!(shape_.arms[frame.arm] - block / 2 > 2 * GetEndFrameInset())) continue;
        Vector3f corners[4];
        // Recipes list the corners counter-clockwise as seen from outside, which AddEndFrame
        // needs. On level arms the first and third edges are the upper and lower ones, in either
        // order, and AddBars counts on that to tell the sides.
        for (int k = 0; k < 4; ++k) corners[k] = GetPoint(frame.corners[k]);
        AddEndFrame(corners, Directions[frame.arm]);
    }
}

} // namespace

void TrussGeometry::AddCorner(const TrussShape& shape, BodyModelBuilder& builder) {
    const TrussRecipe* recipe = std::ranges::find(Recipes, shape.type, &TrussRecipe::type);
    // Types without a row, such as straight sections and angles, leave the builder untouched.
    if (recipe == std::end(Recipes)) return;
    Corner corner(shape, builder);
    corner.Build(*recipe);
    // Leans on the order of the enum: types between these two count as rectangular corners and get
    // one diagonal in each of the block's six faces. A new type placed in that range gets them
    // too.
    if (shape.type > RectangularSection && shape.type < RectangularAngle) corner.Build(Cube);
}

} // namespace Model::Base
