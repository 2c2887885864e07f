/*
 * Builds a window that shows the widgets in one vertical page and acts as the handler for their
 * events. The constructor fills the page from top to bottom and keeps references to the widgets,
 * so that they can be reached one by one. Most handlers end in one function that appends a short
 * text to a list and then runs an optional callback, which lets a caller interfere while a widget
 * is still in the middle of its event.
 */
#pragma once

#include "Core/Resources.h"
#include "UI/Support/Widgets/GxUiButton.h"
#include "UI/Support/Widgets/GxUiDocumentPropertySlider.h"
#include "UI/Support/Widgets/GxUiEditBox.h"
#include "UI/Support/Widgets/GxUiLabel.h"
#include "UI/Support/Widgets/GxUiLayout.h"
#include "UI/Support/Widgets/GxUiScrollView.h"
#include "UI/Support/Widgets/GxUiSpace.h"

#include <functional>

namespace UI::Support {

using Core::operator""_s;

/// One of each widget, as a page of a space. It notes what its handlers are told.
class WidgetGallery final : public GxUiWindow,
                            public GxUiButtonHandler,
                            public GxUiEditBoxHandler,
                            public GxUiSliderHandler {
  public:
    using Image = Core::Imaging::Image;

    WidgetGallery(GxUiSpace& space, Model::Base::DocumentProperty<float>& property)
        : GxUiWindow(space) {
        Ref<GxUiLayout> page = new GxUiLayout(space, GxUiLayout::Direction::Vertical);
        page->margin = page->spacing = 8;
        // Must come before the first AddRow, which adds its row to the window's current layout.
        SetLayout(page);

        Ref<GxUiLayout> title = AddRow();
        label = new GxUiLabel(*this);
        label->SetText(u"Intensity: The quick brown fox, 0123456789"_s);
        valueLabel = new GxUiLabel(*this, GxUiLabel::Alignment::Right);
        valueLabel->SetText(u"75 %"_s);
        title->Add(label, 4);
        title->Add(valueLabel, 1);

        Ref<GxUiLayout> buttons = AddRow();
        for (const char* icon : {"LightOnButtonImage", "LightOffButtonImage", "HomeButtonImage", "CloseButtonImage"}) {
            Ref<GxUiButton> button = new GxUiButton(*this, {28, 28}, LoadIcon(icon), *this);
            buttons->Add(button);
            this->buttons.push_back(button);
        }
        // The last icon in the list above, so the row shows a disabled button beside enabled ones.
        this->buttons[3]->SetEnabled(false);

        box = new GxUiEditBox(*this, *this);
        box->SetText(u"12.5"_s);
        page->Add(box);

        using Style = GxUiSlider::Style;
        for (Style style : {Style::Plain, Style::Gradient, Style::Hues, Style::Plain, Style::Plain}) {
            Ref<GxUiSlider> slider = new GxUiSlider(*this, *this, style);
            slider->SetGradient({0, 64, 255}, {255, 224, 0});
            // The size is read before the slider is added, so the five values are 0, 0.25, 0.5,
            // 0.75 and 1.
            slider->SetValue(0.25f * float(sliders.size()));
            page->Add(slider);
            sliders.push_back(slider);
        }
        // The value 0.75 of this slider lies within the range.
        sliders[3]->SetRange({0.3f, 0.8f});
        sliders[4]->SetEnabled(false);
        propertySlider = new GxUiDocumentPropertySlider(*this, property);
        page->Add(propertySlider);

        scrollView = new GxUiScrollView(*this);
        page->Add(scrollView, 1);
        Ref<GxUiLayout> list = new GxUiLayout(space, GxUiLayout::Direction::Vertical);
        // The list belongs to the scroll view's content, and so do its labels, which take that
        // content as their parent and not the gallery.
        scrollView->GetContent().SetLayout(list);
        for (int line = 1; line <= 20; ++line) {
            Ref<GxUiLabel> entry = new GxUiLabel(scrollView->GetContent());
            entry->SetText(u"Line "_s + String::FromInteger(line));
            list->Add(entry);
        }
    }

    void SetBounds(const Rect& bounds) override {
        GxUiWindow::SetBounds(bounds);
        // Its size follows the screen's DPI.
        GxUiWindow& list = scrollView->GetContent();
        // The top is kept, so a new size for the window doesn't move a list that has been
        // scrolled. The width is fixed and the height is whatever the lines ask for.
        list.SetBounds(Rect::FromSize(0, list.GetBounds().top, 150, list.GetPreferredSize().y));
    }

    // Looks up names such as "ControlPane/HomeButtonImage.png" in the resource table, which has to
    // be set before a gallery is made. An unknown name gives null.
    static Ref<Image> LoadIcon(const char* name) {
        auto* entry = Core::Resources::Find((std::string("ControlPane/") + name + ".png").c_str());
        return entry ? Image::LoadFromMemory(entry->AsBytes(), true) : nullptr;
    }

    void ButtonClicked(GxUiButton& button) override { Note("clicked"); }
    // Any text with an x in it is refused, which gives an easy way to reach the invalid state.
    // Nothing is noted here, so notes hold only the outcome.
    bool Validate(GxUiEditBox& edited) override { return !edited.GetText().Contains('x'); }
    void Commit(GxUiEditBox&) override { Note("committed"); }
    void Cancel(GxUiEditBox&) override { Note("cancelled"); }
    // The first value of a change is noted apart from those that follow.
    void ValueChanged(GxUiSlider&, float, bool isFirst) override { Note(isFirst ? "first value" : "value"); }
    // Agrees to every request and leaves the range as it was passed in, without a note.
    bool RangeRequested(GxUiSlider&, GxUiRange&, bool, bool) override { return true; }
    void RangeChanged(GxUiSlider&, GxUiRange, bool) override { Note("range"); }

    Ref<GxUiLabel> label, valueLabel;
    std::vector<Ref<GxUiButton>> buttons;
    Ref<GxUiEditBox> box;
    std::vector<Ref<GxUiSlider>> sliders;
    Ref<GxUiDocumentPropertySlider> propertySlider;
    Ref<GxUiScrollView> scrollView;

    // In the order of the calls. The texts don't say which widget sent them.
    std::vector<std::string> notes;
    /// Runs within every handler.
    std::function<void()> intrude;

  private:
    Ref<GxUiLayout> AddRow() {
        Ref<GxUiLayout> row = new GxUiLayout(GetSpace(), GxUiLayout::Direction::Horizontal);
        row->spacing = 4;
        GetLayout()->Add(row);
        return row;
    }
    // The note is stored before the call and no member is touched after it. The callback is copied
    // first, because deleting the gallery would destroy the member while it runs. Handlers must
    // therefore call this as their last step.
    void Note(const char* note) {
        notes.push_back(note);
        // It may delete the gallery.
        if (std::function<void()> call = intrude) call();
    }
};

} // namespace UI::Support
