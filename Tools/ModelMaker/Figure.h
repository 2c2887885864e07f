#pragma once

#include "Sculpture.h"

/// A piece of the actor, in metres for a figure of 1.75 m that faces +z; x < 0 is its right.
struct FigurePiece {
    const char* name;
    Sculpture shape;
    Sculpture::Vector3f low, high;
    float cell;
    size_t triangles;
};

/// Everything that isn't a tube between joints. Heads have their origin at the bottom of the chin, hands and shoes near
/// the wrist and the ankle.
std::vector<FigurePiece> MakeFigurePieces();
