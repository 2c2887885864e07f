/*
 * Translates between the offset and scale of a request and a segment in whole pixels that the user
 * can type. Creation turns the request into six numbers, one per box; each edit reads them back
 * and enables OK if they fit together. OK converts them into offset and scale again and writes the
 * request, which belongs to the caller and must outlive the window.
 */
#include "UI/Dialogs/MediaSegmentDialog.h"

#include "Core/Translation.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/TableLayout.h"

#include <cmath>

namespace UI::Dialogs {

using namespace Core;
using namespace Core::Windows;
using namespace Core::Windows::Controls;

bool MediaSegmentDialog::Run(WindowHandle owner, Request& request) {
    // Lives here and is reached by reference, because the window itself is handed over to
    // ShowModal.
    bool isConfirmed = false;
    // The constructor is private, which rules out std::make_unique.
    std::unique_ptr<Window> dialog(new MediaSegmentDialog(request, isConfirmed));
    return ShowModal(std::move(dialog), owner, Translate(u"MediaSegmentDialog"_s, u"Title"_s), CentreOnCursor, 40,
                     40) &&
           isConfirmed;
}

bool MediaSegmentDialog::OnCreate(Event&) {
    if (request_.mediaWidth <= 0 || request_.mediaHeight <= 0) request_.mediaWidth = 1920, request_.mediaHeight = 1080;
    // The starting point is the whole media, which stays if the request has no scale.
    Values values = {request_.mediaWidth, request_.mediaHeight, 0, 0, request_.mediaWidth, request_.mediaHeight};
    if (request_.scaleX > 0 && request_.scaleY > 0) {
        // Limits the value before the conversion, since a float beyond the range of int32_t has no
        // defined result. With a width of 1920, a scale of 0.000001 would give 1920000000 and is
        // held at 1000000.
        auto round = [](float value) { return int32_t(std::clamp(std::floor(value + 0.5f), -1e6f, 1e6f)); };
        // Media 1920 wide with scale 2 and offset -0.5 gives a segment 960 wide that starts at
        // 480. OnCommand goes back the same way: -480 / 960 is -0.5 and 1920 / 960 is 2.
        values.segmentWidth = round(float(values.width) / request_.scaleX);
        values.segmentHeight = round(float(values.height) / request_.scaleY);
        // Uses the rounded segment size, so the sizes have to be worked out first.
        values.left = round(-float(values.segmentWidth) * request_.offsetX);
        values.top = round(-float(values.segmentHeight) * request_.offsetY);
    }

    const struct {
        const char16_t* phrase;
        int32_t first, second;
    } rows[] = {{u"MediaSize", values.width, values.height},
                {u"SegmentOffset", values.left, values.top},
                {u"SegmentSize", values.segmentWidth, values.segmentHeight}};
    constexpr int32_t BoxWidth = 60;
    TableLayout* table = layout_.AddTableLayout(3, 3);
    // Moves on by one with each box made, so the order of the rows is the order in the array.
    // GetValues depends on it: the second row fills boxes 2 and 3, left and top.
    EditBox** box = boxes_;
    uint32_t number = 0;
    for (const auto& row : rows) {
        auto* label = Static::Create(*this, Translate(u"MediaSegmentDialog"_s, String::FromLiteral(row.phrase)));
        table->AddWindow(*label, label->GetPreferredSize(), {1, 0}, 0, number, LayoutWindowItem::CentreVertically);
        uint32_t column = 1;
        for (int32_t value : {row.first, row.second}) {
            *box = EditBox::CreateInteger(*this, this, EditBox::ClientEdge);
            table->AddWindow(**box, {BoxWidth, (*box)->GetPreferredSize().y}, {1, 0}, column++, number);
            (*box++)->SetText(String::FromInteger(value));
        }
        ++number;
    }
    BoxLayout* buttons = layout_.AddBoxLayout(Orientation::Horizontal);
    buttons->SetWeights({1, 0});
    buttons->AddSpace({}, {1, 0});
    // 1 and 2 are the numbers Windows uses for OK and Cancel, and OnCommand tells the buttons
    // apart by them.
    okButton_ = PushButton::Create(*this, Translate(u"Common"_s, u"Ok"_s), 1, true);
    auto* cancel = PushButton::Create(*this, Translate(u"Common"_s, u"Cancel"_s), 2);
    for (PushButton* button : {okButton_, cancel}) buttons->AddWindow(*button, button->GetPreferredSize());
    SetMinimumSizeFunction([this] { return layout_.Measure(*this); });
    // Sets the state of OK for the starting values. It reads all six boxes and the button, so they
    // must exist by now.
    OnEditChanged(nullptr);
    boxes_[0]->SetFocus();
    return true;
}

void MediaSegmentDialog::OnSize(Event&, uint16_t width, uint16_t height) {
    layout_.Arrange(*this, 0, 0, width, height);
}

MediaSegmentDialog::Values MediaSegmentDialog::GetValues() const {
    auto get = [this](int index) { return boxes_[index]->GetInteger(); };
    return {get(0), get(1), get(2), get(3), get(4), get(5)};
}

// The segment must have a size and lie wholly inside the media, which also rules out a media size
// of zero. The sums are made in 64 bits, because a left edge of 2147483647 plus a width of 1 would
// overflow 32.
bool MediaSegmentDialog::Values::IsValid() const {
    return left >= 0 && top >= 0 && segmentWidth > 0 && segmentHeight > 0 && int64_t(left) + segmentWidth <= width &&
           int64_t(top) + segmentHeight <= height;
}

void MediaSegmentDialog::OnCommand(Event&, WindowHandle, uint16_t, uint16_t command) {
    if (command != 1 && command != 2) return;
    Values values = GetValues();
    if (command == 1) {
        // Checked again before the divisions below, which need a segment larger than zero. The
        // dialog stays open if the check fails.
        if (!values.IsValid()) return;
        float width = float(values.segmentWidth), height = float(values.segmentHeight);
        request_ = {values.width,
                    values.height,
                    -float(values.left) / width,
                    -float(values.top) / height,
                    float(values.width) / width,
                    float(values.height) / height};
        isConfirmed_ = true;
    }
    EndModal();
}

} // namespace UI::Dialogs
