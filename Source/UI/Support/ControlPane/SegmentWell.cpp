/*
 * Shows which part of the media picture the fixtures of a window use, and lets the user change it.
 * Refresh reads two offsets and two scales from the window into the segment of the preview, which
 * draws them as a box. A click on the preview runs the dialog with that segment, and an accepted
 * answer goes to the project and, through Send, to the same four controls of the fixtures.
 */
#include "UI/Support/ControlPane/SegmentWell.h"

#include "Model/Base/Project/Project.h"
#include "UI/Dialogs/MediaSegmentDialog.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support::ControlPane {

using Core::Types::Colour::Scale;

class SegmentWell::Preview final : public GxUiWindow {
  public:
    explicit Preview(SegmentWell& well)
        : GxUiWindow(well, 0)
        , well_(well) {}

    std::optional<Segment> segment; ///< nothing when the fixtures differ

    Vector2i GetPreferredSize() const override { return {0, ToPixels(well_.window_.GetStyle().pictureHeight)}; }

    bool OnMouse(MouseEvent kind, Vector2i, Vector2f, uint32_t) override {
        // The dialog opens on release, and only if the press began here too. The exchange clears
        // the flag before Ask runs, so the box isn't drawn as pressed while the dialog is open.
        if (kind == MouseEvent::LeftDown) isPressed_ = true;
        if (kind == MouseEvent::LeftUp && std::exchange(isPressed_, false)) Ask();
        return kind == MouseEvent::LeftDown || kind == MouseEvent::LeftUp;
    }

    void OnDraw(Buffer& buffer, DrawState state) override {
        const GxUiSpace::Theme& theme = GetSpace().theme;
        float width = float(GetWidth()), height = float(GetHeight());
        if (IsCursorInside()) {
            state.color = theme.hover;
            state.blending = Buffer::Blending::AddByAlpha;
            buffer.AddRectangle(state, 0, 0, width, height);
            state.blending = Buffer::Blending::Off;
            // The outline must lie above the hover tint, so it goes one layer up.
            ++state.layer;
        }
        state.color = Scale(theme.track, theme.normal);
        buffer.AddRectangleOutline(state, 0.5f, 0.5f, width - 1, height - 1);
        // Without a common segment only the outer frame is drawn. Testing for positive scales also
        // keeps the divisions below from dividing by zero.
        if (!segment || !(segment->scaleX > 0 && segment->scaleY > 0)) return;
        // A point m of the picture lands at m * scale + offset on the screen, so the screen's left
        // edge shows m = -offset / scale. With offset -0.5, scale 2 and a width of 200 the box
        // starts at 50 and is 100 wide, the middle half.
        float x = std::floor(-segment->offsetX / segment->scaleX * width + 0.5f);
        float y = std::floor(-segment->offsetY / segment->scaleY * height + 0.5f);
        const Vector2f size{std::floor(width / segment->scaleX), std::floor(height / segment->scaleY)};
        const float brightness = isPressed_ ? theme.hot : theme.normal;
        state.color = Scale(theme.track, brightness);
        buffer.AddRectangleOutline(state, x + 0.5f, y + 0.5f, size.x - 1, size.y - 1);
        state.color = Scale(theme.foreground, brightness);
        buffer.AddRectangle(state, x + 1, y + 1, size.x - 2, size.y - 2);
    }

  private:
    void Ask() {
        std::vector<Model::Base::Fixture*> fixtures = well_.window_.GetFixtures();
        if (fixtures.empty()) return;
        Model::Base::Project& project = *fixtures[0]->GetProject();
        // Fixtures that differ give the dialog zeros, as there is no common segment to start from.
        Segment shown = segment.value_or(Segment{0, 0, 0, 0});
        Dialogs::MediaSegmentDialog::Request request = {project.RenderWidth, project.RenderHeight, shown.offsetX,
                                                        shown.offsetY,       shown.scaleX,         shown.scaleY};
        if (!Dialogs::MediaSegmentDialog::Run(GetSpace().GetHost(), request)) return;
        if (!GetParent()) return; // the selection has changed meanwhile
        // The size of the picture belongs to the project, not to the fixtures, so it is set apart
        // from the segment.
        project.RenderWidth.Set(request.mediaWidth, false);
        project.RenderHeight.Set(request.mediaHeight, false);
        // The preview shows the answer at once, without waiting for the next Refresh.
        segment = {request.offsetX, request.offsetY, request.scaleX, request.scaleY};
        well_.Send(*segment);
    }

    SegmentWell& well_;
    bool isPressed_ = false;
};

SegmentWell::SegmentWell(FixtureWindow& window)
    : Well(window)
    , preview_(new Preview(*this)) {
    AddHeader("SegmentIcon", u"MediaSegment");
    GetLayout()->Add(Ref<GxUiWindow>(preview_));
    Refresh();
}

void SegmentWell::Refresh() {
    std::optional<float> offsetX = window_.GetValue(Control::SegmentX), offsetY = window_.GetValue(Control::SegmentY),
                         scaleX = window_.GetValue(Control::ScaleX), scaleY = window_.GetValue(Control::ScaleY);
    // One missing value is enough to drop the whole segment, since a box needs all four.
    bool isShared = offsetX && offsetY && scaleX && scaleY;
    preview_->segment = isShared ? std::optional(Segment{*offsetX, *offsetY, *scaleX, *scaleY}) : std::nullopt;
}

void SegmentWell::Send(const Segment& segment) {
    UserChange change(window_);
    change.Set(Control::SegmentX, segment.offsetX);
    change.Set(Control::SegmentY, segment.offsetY);
    change.Set(Control::ScaleX, segment.scaleX);
    change.Set(Control::ScaleY, segment.scaleY);
}

} // namespace UI::Support::ControlPane
