// Makes the built-in pieces of the actor: ModelMaker FOLDER

#include "Core/IO/StreamWriter.h"
#include "Figure.h"
#include "Model/Base/Geometry/BodyModelBuilder.h"
#include "Model/Base/ProjectContexts.h"

#include <cstdio>
#include <fstream>

using namespace Core;
using namespace Model::Base;

namespace {

Types::Ref<const BodyModel> Build(const FigurePiece& piece) {
    BodyModelBuilder builder;
    // Triangles come without normals, so these are taken from the distance function at the
    // corners. Triangles that share a corner get the same normal there, and a coarse mesh still
    // looks round.
    for (const Sculpture::Triangle& triangle : piece.shape.Mesh(piece.low, piece.high, piece.cell, piece.triangles)) {
        BodyModel::VNTEPolygon polygon;
        for (int i = 0; i < 3; ++i) {
            polygon.Polygon.vertices[i] = triangle.corners[i];
            polygon.Polygon.normals[i] = piece.shape.GetNormal(triangle.corners[i]);
        }
        builder.AddTriangle(polygon);
    }
    return builder.Finish(true);
}

// Builds the whole tree in memory and then writes it in one go, so a model that can't be
// serialized never touches the file. The state of the stream reports a file that can't be opened;
// std::ofstream doesn't create missing folders.
bool Write(const BodyModel& model, const std::string& path) {
    ProjectSerializationContext context;
    Types::Ref<IO::BlockTree> node = IO::BlockTree::Create(u"BodyResource"_s, nullptr);
    if (!model.WriteTree(context, node.Get(), u"BodyModel"_s)) return false;
    Types::Collections::ValBuffer<uint8_t> bytes;
    IO::MemoryStreamWriter writer(&bytes);
    node->Write(&writer);
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.GetData()), std::streamsize(bytes.GetCount()));
    return bool(file);
}

} // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount != 2) {
        std::fprintf(stderr, "ModelMaker FOLDER\n");
        return 2;
    }
    // Stops at the first failure, and files written before it stay. Reaching the end of main
    // returns 0.
    for (const FigurePiece& piece : MakeFigurePieces()) {
        if (!Write(*Build(piece), std::string(arguments[1]) + "/" + piece.name + ".q7r")) {
            std::fprintf(stderr, "%s could not be written\n", piece.name);
            return 1;
        }
    }
}
