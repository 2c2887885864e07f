/*
 * Stores a library entry's identifier and revisions in both encodings, in the same order.
 */
#include "Model/Base/LibraryOrigin.h"

namespace Model::Base {

using namespace Core;

void LibraryOrigin::StreamFields(StreamArchive& archive, uint32_t recognized) {
    archive(identifier);
    archive(revision);
    archive(schemeRevision);
    // Saving writes `recognized` and leaves the member alone, which thus goes on telling what the
    // file said when it was read.
    archive(archive.IsReading() ? schemeRevisionRecognizedAtSave : recognized);
}

void LibraryOrigin::TreeFields(TreeArchive& archive, uint32_t recognized) {
    archive(u"LibraryIdentifier"_s, identifier);
    archive(u"LibraryRevision"_s, revision);
    archive(u"LibrarySchemeRevision"_s, schemeRevision);
    archive(u"LibrarySchemeRevisionRecognizedAtSave"_s,
            archive.IsReading() ? schemeRevisionRecognizedAtSave : recognized);
}

} // namespace Model::Base
