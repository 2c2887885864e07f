/*
 * Lists the frames in the wheels of one lamp and puts a gobo, a colour filter or nothing into the
 * selected ones. Run takes the first selected lamp that has wheels; it supplies the rows and
 * decides which other lamps are of the same type. A button first asks for the content, then
 * ChangeSelected goes through the selection wheel by wheel. Frame lists are not edited in place: a
 * copy is changed, gets an identifier of its own and is handed to the replacing operation. The
 * rows then read the lamp again.
 */
#include "UI/Dialogs/WheelsDialog.h"

#include "Core/Translation.h"
#include "Core/Windows/Controls/PropertyTable.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Operations/SlotOperations.h"
#include "UI/Dialogs/FrameRequest.h"
#include "UI/Dialogs/ModalDialog.h"
#include "UI/Support/Cells/LabelProperty.h"

namespace UI::Dialogs {

using namespace Core;
using namespace Core::Windows::Controls;
using namespace Model::Base;
using Frame = FrameList::Frame;
using Model::Operations::ReplaceFrameListOperation;
using Types::Property;
using Types::String;

namespace {

constexpr Phrases GetPhrase{u"WheelsDialog"};

// One frame of one wheel. Both numbers count from zero, and only the label adds one, so frame 0
// appears as 1.
class FrameRow final : public PropertyTableRow {
  public:
    // The wheel must have a frame list, and the number must lie within it; OnBuild sees to both.
    // The third label starts empty and is filled by Show.
    FrameRow(const LightingFixtureWheel& wheel, uint32_t theWheelNumber, uint32_t theNumber)
        : wheelNumber(theWheelNumber)
        , number(theNumber)
        , cells_{Support::LabelProperty(wheel.FrameList->Name),
                 Support::LabelProperty(String::FromInteger(int32_t(theNumber) + 1)),
                 Support::LabelProperty({}, this)} {
        color_.SetReadOnly(true);
        Show(*wheel.FrameList->Frames[number]);
    }

    // Called again after an edit. A filter gives both name and colour, even if there is a gobo as
    // well; with neither, the frame is called open. White is only a filler, since hasColor_ then
    // keeps the colour out of the table.
    void Show(const Frame& frame) {
        const Filter* filter = frame.Filter.Get();
        hasColor_ = filter;
        color_.SetValue(filter ? filter->Color.Get().GetDisplayColor() : Types::Color::White(), true);
        cells_[2].SetText(filter ? filter->Name.Get() : frame.Gobo ? frame.Gobo->Name.Get() : GetPhrase(u"Open"));
    }
    Property* GetProperty(uint32_t column) const override {
        // Columns 0 to 2 are labels, and column 3 is the colour, or null without a filter. The
        // table asks through a const method but wants a property that can be changed, hence the
        // casts.
        if (column < std::size(cells_)) return const_cast<Support::LabelProperty*>(&cells_[column]);
        return hasColor_ ? const_cast<Types::ColorProperty*>(&color_) : nullptr;
    }

    // Indices and not pointers to the frame, because an edit replaces the whole frame list.
    const uint32_t wheelNumber, number;

  private:
    Support::LabelProperty cells_[3]; ///< the wheel, the frame's number, what it holds
    Types::ColorProperty color_{{}, Types::Color::White()};
    bool hasColor_ = false;
};

class Dialog final : public ModalDialog, PropertyTableHandler {
  public:
    Dialog(Project& project, LightingFixture& lamp)
        : project_(project)
        , lamp_(lamp) {}

  private:
    enum Own : uint16_t { SetGobo = FirstOwn, SetColor, SetOpen };

    void OnBuild() override {
        table_ = PropertyTable::Create(*this, this);
        const PropertyTableColumn columns[] = {{GetPhrase(u"Wheel"), 120},
                                               {u"#"_s, 30},
                                               {Translate(u"Common"_s, u"Name"_s), 150},
                                               {Translate(u"Object"_s, u"Color"_s), 60}};
        table_->SetColumns(columns, false);
        for (uint32_t wheel = 0; wheel < lamp_.Wheels.GetCount(); ++wheel) {
            const FrameList* frames = lamp_.Wheels[wheel]->FrameList.Get();
            // A wheel without a frame list adds no rows. The test stands in the condition, so the
            // count is never read through null.
            for (uint32_t number = 0; frames && number < frames->Frames.GetCount(); ++number) {
                table_->AddRow(std::make_unique<FrameRow>(*lamp_.Wheels[wheel], wheel, number));
            }
        }
        layout_.AddWindow(*table_, {390, 300}, {1, 1});
        AddButtons({{GetPhrase(u"Gobo"), SetGobo},
                    {GetPhrase(u"Color"), SetColor},
                    {GetPhrase(u"Open"), SetOpen},
                    {Translate(u"Common"_s, u"Close"_s), Confirm}});
        // After AddButtons, as a change of selection switches these buttons.
        if (!table_->GetRows().empty()) table_->SelectOnly(*table_->GetRows()[0]);
        table_->SetFocus();
    }

    void SelectionChanged(PropertyTable*) override {
        // The count serves as a yes or no: with no row selected the three buttons are disabled.
        for (uint16_t command : {SetGobo, SetColor, SetOpen}) EnableButton(command, table_->CountSelected());
    }

    void OnOwnCommand(uint16_t command) override {
        // Asked before the lock is taken, so that the project is not held while another dialog is
        // open.
        std::unique_ptr<Gobo> gobo = command == SetGobo ? FrameRequest::AskGobo(*this, project_) : nullptr;
        std::unique_ptr<Filter> filter = command == SetColor ? FrameRequest::AskFilter(*this, project_) : nullptr;
        // Both are null if the request brought nothing, and then nothing changes. For SetOpen that
        // is the normal case, and it goes on to empty the frames.
        if (!gobo && !filter && command != SetOpen) return;
        Document::WriteTransactionLock lock(&project_);
        for (uint32_t wheel = 0; wheel < lamp_.Wheels.GetCount(); ++wheel) {
            ChangeSelected(wheel, [&](Frame& frame) {
                // Both are set each time, so a new gobo removes the filter and the other way
                // round. A frame gets its own clone, as the same gobo or filter may go into many.
                frame.Gobo.Set(gobo ? gobo->Clone(&project_) : nullptr, false);
                frame.Filter.Set(filter ? filter->Clone(&project_) : nullptr, false);
            });
        }
    }

    /// In all selected lamps of this type. Some may have other frames by now, and keep those that are not selected.
    void ChangeSelected(uint32_t wheel, const std::function<void(Frame&)>& change) {
        std::vector<FrameRow*> rows;
        for (const auto& row : table_->GetRows()) {
            auto& frameRow = static_cast<FrameRow&>(*row);
            if (row->IsSelected() && frameRow.wheelNumber == wheel) rows.push_back(&frameRow);
        }
        // A wheel with no selected row keeps its list and its identifier.
        if (rows.empty()) return;
        // The identifiers of the lists made here. Lamps may share a list: once list 1 has been
        // replaced by list 2 for the selection, the next lamp already has list 2 and is passed
        // over. Otherwise it would be copied again.
        std::vector<Types::Uuid> done;
        for (Object* object : Model::Operations::GetSelectionObjectsOperation::Run(project_)) {
            const auto* lamp = As<LightingFixture>(object);
            // The type is told by the library's identifier. The wheel is checked as well, since a
            // lamp of the same type could have fewer.
            if (!lamp || lamp->library.identifier != lamp_.library.identifier || wheel >= lamp->Wheels.GetCount()) {
                continue;
            }
            const FrameList* old = lamp->Wheels[wheel]->FrameList.Get();
            if (!old || std::ranges::count(done, old->GetIdentifier())) continue;
            // Copied by value, since the old list may not outlive its replacement.
            const Types::Uuid replaced = old->GetIdentifier();
            std::unique_ptr<FrameList> changed = old->Clone(&project_);
            // Tells the changed list from the old one, which lamps outside the selection may still
            // use.
            changed->SetIdentifier(Types::Uuid::Create());
            for (const FrameRow* row : rows) {
                // Another lamp's list may be shorter: row number 7 is left out where there are
                // only 5 frames.
                if (row->number < changed->Frames.GetCount()) change(*changed->Frames[row->number]);
            }
            ReplaceFrameListOperation::Run(project_, StateFilter::Selected, replaced, *changed);
            done.push_back(changed->GetIdentifier());
        }
        // Reads the list through the lamp again, as the one that the rows were made from may have
        // been replaced.
        for (FrameRow* row : rows) row->Show(*lamp_.Wheels[wheel]->FrameList->Frames[row->number]);
    }

    Project& project_;
    LightingFixture& lamp_;
    PropertyTable* table_ = nullptr;
};

} // namespace

void WheelsDialog::Run(Core::Windows::WindowHandle owner, Project& project) {
    for (Object* object : Model::Operations::GetSelectionObjectsOperation::Run(project)) {
        auto* lamp = As<LightingFixture>(object);
        // Objects that are not lamps, and lamps without wheels, are passed over. If no other is
        // left, no dialog appears.
        if (!lamp || lamp->Wheels.IsEmpty()) continue;
        ModalDialog::ShowModal(std::make_unique<Dialog>(project, *lamp), owner, GetPhrase(u"Title"),
                               ModalDialog::CentreOnCursor, 420, 380);
        // One dialog serves the whole selection, so the search ends with the first lamp that fits.
        return;
    }
}

} // namespace UI::Dialogs
