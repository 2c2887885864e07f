/*
 * Offers alignment and even spreading as dialogs of picture buttons. Show builds the instruction
 * with the view's name and opens a PictureDialog, which calls back with the index of the picture
 * clicked; the callback turns that index into an axis of the scene, and for aligning also an edge,
 * and starts the operation. The order of the Pictures arrays therefore has to match the arithmetic
 * in the callbacks. What right and down mean in the scene depends on the view, which GetRight and
 * GetDown translate.
 */
#include "UI/Dialogs/ArrangeDialogs.h"

#include "Core/Resources.h"
#include "Core/Translation.h"
#include "Core/Windows/Controls/ImageButton.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/TableLayout.h"
#include "Model/Operations/AlignOperation.h"
#include "UI/Dialogs/ModalDialog.h"

namespace UI::Dialogs {

using namespace Core;
using Core::Imaging::Image;
using Model::Operations::AlignOperation;
using Model::Operations::Axis;
using Model::Operations::SpreadEvenOperation;
using Types::Ref;
using Types::String;

namespace {

// One button: the resource name of its icon, and the section and phrase under which its text is
// translated.
struct Picture {
    const char* file;
    const char16_t* section;
    const char16_t* phrase;
};

/// Icons are white, dialogs are light.
Ref<Image> LoadPicture(const char* file) {
    const Resources::Entry* entry = Resources::Find(file);
    Ref<Image> image = entry ? Image::LoadFromMemory(entry->AsBytes(), true) : nullptr;
    if (!image) return nullptr;
    // Only the colour is replaced; the alpha channel keeps the icon's shape.
    for (Types::Color& pixel : image->GetPixels()) pixel = {40, 40, 40, pixel.alpha};
    return image;
}

class PictureDialog final : public ModalDialog {
  public:
    PictureDialog(const String& instruction, std::span<const Picture> pictures, uint32_t columns,
                  std::function<void(size_t)> choose)
        : instruction_(instruction)
        , pictures_(pictures)
        , columns_(columns)
        , choose_(std::move(choose)) {}

  private:
    void OnBuild() override {
        using Core::Windows::Controls::ImageButton;
        auto* label = Core::Windows::Controls::Static::Create(*this, instruction_);
        layout_.AddWindow(*label, label->GetPreferredSize());
        // The number of pictures has to be a multiple of the columns, as a remainder would get no
        // row: 6 in 3 columns make 2 rows.
        auto* table = layout_.AddTableLayout(columns_, uint32_t(pictures_.size()) / columns_);
        for (uint32_t i = 0; i < pictures_.size(); ++i) {
            const auto& [file, section, phrase] = pictures_[i];
            String text = Translate(String::FromLiteral(section), String::FromLiteral(phrase));
            // The command number carries the index, which OnOwnCommand gets back by subtracting
            // FirstOwn.
            auto* button = ImageButton::Create(*this, text, LoadPicture(file), 2, uint16_t(FirstOwn + i));
            table->AddWindow(*button, button->GetPreferredSize(), {1, 0}, i % columns_, i / columns_);
        }
        AddButtons({{Translate(u"Common"_s, u"Cancel"_s), Cancel}});
    }

    void OnOwnCommand(uint16_t command) override {
        choose_(size_t(command - FirstOwn));
        EndModal();
    }

    const String instruction_;
    // Not a copy, so the array must outlive the dialog; the arrays passed here are static.
    const std::span<const Picture> pictures_;
    const uint32_t columns_;
    const std::function<void(size_t)> choose_;
};

void Show(Core::Windows::WindowHandle owner, const SelectionView& selection, const String& section,
          std::span<const Picture> pictures, uint32_t columns, std::function<void(size_t)> choose) {
    String instruction = Translate(section, u"Instruction"_s).Arg(selection.view.GetName());
    ModalDialog::ShowModal(std::make_unique<PictureDialog>(instruction, pictures, columns, std::move(choose)), owner,
                           Translate(section, u"Title"_s), ModalDialog::CentreOnCursor, 40, 40);
}

/// A direction on the screen, in the scene.
struct Direction {
    Axis axis;
    bool isReversed = false;
};
Direction GetRight(const Model::Base::SimulatorView& view) {
    return {view.IsSectionView() ? Axis::Z : Axis::X};
}
Direction GetDown(const Model::Base::SimulatorView& view) {
    // Y points up, so down on the screen runs against it, except in the top view, where Z runs
    // down the screen.
    return view.IsTopView() ? Direction{Axis::Z} : Direction{Axis::Y, true};
}

} // namespace

void AlignDialog::Run(Core::Windows::WindowHandle owner, const SelectionView& selection) {
    static constexpr Picture Pictures[] = {
        {"Images/AlignVerticalLeft.png", u"Align", u"VerticalLeft"},
        {"Images/AlignVerticalCenter.png", u"Align", u"VerticalCenter"},
        {"Images/AlignVerticalRight.png", u"Align", u"VerticalRight"},
        {"Images/AlignHorizontalTop.png", u"Align", u"HorizontalTop"},
        {"Images/AlignHorizontalCenter.png", u"Align", u"HorizontalCenter"},
        {"Images/AlignHorizontalBottom.png", u"Align", u"HorizontalBottom"},
    };
    Show(owner, selection, u"Align"_s, Pictures, 3, [&](size_t choice) {
        using enum AlignOperation::Edge;
        // The first three pictures align across the screen, the others up or down.
        const Direction direction = choice < 3 ? GetRight(selection.view) : GetDown(selection.view);
        constexpr AlignOperation::Edge Edges[] = {Minimum, Centre, Maximum};
        // Edges go from low to high along the axis, so a reversed direction counts from the other
        // end: "HorizontalTop" is choice 3, edge 0, and outside the top view takes Edges[2], the
        // maximum of Y.
        const size_t edge = choice % 3;
        AlignOperation::Run(selection.project, selection.GetExtentView(), selection.view.HiddenObjects, direction.axis,
                            Edges[direction.isReversed ? 2 - edge : edge], selection.GetPlacement());
    });
}

void SpreadEvenDialog::Run(Core::Windows::WindowHandle owner, const SelectionView& selection) {
    static constexpr Picture Pictures[] = {
        {"Images/SpreadEvenVertical.png", u"Common", u"Vertical"},
        {"Images/SpreadEvenHorizontal.png", u"Common", u"Horizontal"},
    };
    Show(owner, selection, u"SpreadEven"_s, Pictures, 2, [&](size_t choice) {
        // In a view that isn't axis-aligned both pictures use the axis of GetRight. Whether the
        // direction is reversed isn't passed on, as even gaps are the same from either end.
        const bool isVertical = choice == 0 && selection.view.IsAxisAligned();
        const Direction direction = isVertical ? GetDown(selection.view) : GetRight(selection.view);
        SpreadEvenOperation::Run(selection.project, selection.GetExtentView(), selection.view.HiddenObjects,
                                 direction.axis, selection.GetPlacement());
    });
}

} // namespace UI::Dialogs
