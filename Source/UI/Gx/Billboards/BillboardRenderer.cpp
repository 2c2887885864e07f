/*
 * Keeps the project's objects that have billboards and draws them in two steps for each pass.
 * Collect lets a BillboardPainter fill the line buffers, and Draw hands those that aren't empty to
 * the renderer. Update has to run before them whenever objects went, since the list holds plain
 * pointers that Collect follows.
 */
#include "UI/Gx/Billboards/BillboardRenderer.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Visitor.h"
#include "UI/Gx/Billboards/BillboardPainter.h"
#include "UI/Gx/ObjectPicks.h"

namespace UI::Gx {

BillboardRenderer::BillboardRenderer(const GlobalResources& resources)
    : resources_(resources)
    , renderer_(resources)
    , sceneFont_(PrimitiveFont::Create(PrimitiveFont::SceneHeight)) {}

void BillboardRenderer::Update(Model::Base::Project& project) {
    objects_.clear();
    Model::Base::FunctionVisitor visitor([&](Object* object) {
        if (BillboardPainter::HasBillboard(*object)) objects_.push_back(object);
    });
    project.VisitObjects(visitor);
}

bool BillboardRenderer::Collect(const RenderingContext& context) {
    // Rounded to whole pixels: a scale of 1.3 gives 15.6 and so 16. The font is made anew only
    // when this height changes.
    const auto height = uint32_t(BillboardPainter::TextHeight * context.displayScale + 0.5f);
    if (!font_ || font_->GetHeight() != height) font_ = PrimitiveFont::Create(height);
    if (!font_ || !sceneFont_) return false;
    // Pixels need no widening to be hit.
    BillboardPainter painter(resources_, *font_, *sceneFont_, context, thinLines_,
                             context.picks ? thinLines_ : wideLines_);
    for (Object* object : objects_) painter.Paint(*object);
    return !thinLines_.IsEmpty() || !wideLines_.IsEmpty();
}

void BillboardRenderer::Draw(RenderCommandEncoder& encoder, const RenderingContext& context) {
    const PrimitiveRenderer::Picking picking{.marksGrid = context.pass == PassType::RectangleSelection,
                                             .gridColumns = ObjectPicks::MapWidth};
    // While picking, Collect has sent everything to the first.
    for (PrimitiveBuffer* buffer : {&thinLines_, &wideLines_}) {
        if (!buffer->IsEmpty())
            renderer_.Render(encoder, *buffer, int32_t(context.output.colors), context.picks ? &picking : nullptr);
    }
}

} // namespace UI::Gx
