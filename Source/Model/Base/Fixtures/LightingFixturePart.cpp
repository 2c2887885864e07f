/*
 * Copies, stores and restores one body of a fixture together with the axis it turns about. In the
 * stream nothing but position tells the fields apart, so their order is the format, while the tree
 * finds each one by its key. Neither form builds the shape of the body:
 * LightingFixture::FinishReading does that through BuildBody once everything is read.
 */
#include "Model/Base/Fixtures/LightingFixturePart.h"

namespace Model::Base {

using namespace Core;

std::unique_ptr<LightingFixturePart> LightingFixturePart::Clone(Project* target) const {
    auto copy = std::make_unique<LightingFixturePart>(target);
    copy->Body.Set(Body->Clone(target), false);
    copy->HostPartIndex = HostPartIndex;
    copy->HostAxis = HostAxis;
    copy->HostAxisIndex = HostAxisIndex;
    copy->HostAxisOrigin = HostAxisOrigin;
    copy->HostAxisDirection = HostAxisDirection;
    copy->HostAxisRange = HostAxisRange;
    copy->HostAxisMinTime = HostAxisMinTime;
    return copy;
}

void LightingFixturePart::StreamFields(StreamArchive& archive) {
    archive(HostPartIndex);
    archive(HostAxis);
    archive(HostAxisIndex);
    archive(HostAxisOrigin);
    archive(HostAxisDirection);
    archive(HostAxisRange);
    archive(HostAxisMinTime);
    archive(*Body.Get());
}

void LightingFixturePart::TreeFields(TreeArchive& archive) {
    // A body that fails to read or write fails the whole tree, while the results of the keys below
    // go unchecked.
    if (!archive(u"Body"_s, *Body.Get())) archive.SetFailed();
    archive(u"HostPartIndex"_s, HostPartIndex);
    archive(u"HostAxis"_s, HostAxis);
    archive(u"HostAxisIndex"_s, HostAxisIndex);
    archive(u"HostAxisOrigin"_s, HostAxisOrigin);
    archive(u"HostAxisDirection"_s, HostAxisDirection);
    archive(u"HostAxisRange"_s, HostAxisRange);
    archive(u"HostAxisMinTime"_s, HostAxisMinTime);
}

/// Mechanics and beams follow these, so they must make sense.
void LightingFixturePart::FinishReading() {
    // RebuildMechanicalParameters lengthens its list of axes to fit this index, so the cap keeps
    // that list at 255 entries or fewer.
    if (HostAxisIndex < 0 || HostAxisIndex > 255) HostAxisIndex = 0;
    if (!HostAxisOrigin.IsFinite()) HostAxisOrigin = {};
    if (!HostAxisDirection.IsFinite()) HostAxisDirection = {};
}

} // namespace Model::Base
