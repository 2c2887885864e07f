#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Window.h"

namespace UI::Dialogs {

/// Asks which part of a media picture is shown, in pixels.
class MediaSegmentDialog final : public Core::Windows::Window, private Core::Windows::Controls::EditBoxHandler {
  public:
    /// As pictures are laid on surfaces: a place in the segment is its place in the media times the scale plus the
    /// offset. A scale of 0 stands for no segment.
    struct Request {
        int32_t mediaWidth = 1920, mediaHeight = 1080;
        float offsetX = 0, offsetY = 0;
        float scaleX = 0, scaleY = 0;
    };
    /// False, with the request unchanged, when the user cancels.
    static bool Run(Core::Windows::WindowHandle owner, Request& request);

    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint16_t width, uint16_t height) override;
    void OnCommand(Event& event, Core::Windows::WindowHandle control, uint16_t notification, uint16_t command) override;

  private:
    using EditBox = Core::Windows::Controls::EditBox;
    struct Values {
        int32_t width, height; // of the media
        int32_t left, top;     // of the segment
        int32_t segmentWidth, segmentHeight;
        bool IsValid() const;
    };

    MediaSegmentDialog(Request& request, bool& isConfirmed)
        : request_(request)
        , isConfirmed_(isConfirmed) {}

    void OnEditChanged(EditBox*) override { okButton_->SetEnabled(GetValues().IsValid()); }
    Values GetValues() const;

    Request& request_;
    bool& isConfirmed_;
    Core::Windows::BoxLayout layout_;
    EditBox* boxes_[6] = {}; // in the order of the values
    Core::Windows::Controls::PushButton* okButton_ = nullptr;
};

} // namespace UI::Dialogs
