/*
 * Shows the properties of the selected objects in one list, with the values of a leading object,
 * and carries edits over to the others that match. Run gathers the objects, falling back on the
 * owners of labels and handles, and opens the dialog only if there are some. Fill builds the rows
 * section by section; the dialog owns the cells, while the list gets references to them. Changes
 * to surfaces and to the plot symbol come back through OnPropertyChanged, and SelectionChanged
 * remembers which surface the Picture button is for.
 */
#include "UI/Dialogs/PropertiesDialog.h"

#include "Core/Translation.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "Model/Base/Labels/Annotation.h"
#include "Model/Base/Labels/Handle.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Visitor.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Operations/Selection.h"
#include "UI/Dialogs/ModalDialog.h"
#include "UI/Dialogs/PictureRequest.h"
#include "UI/Support/Cells/ObjectCells.h"
#include "UI/Support/Cells/PatchUIProperty.h"
#include "UI/Support/Cells/PlotSymbolCell.h"
#include "UI/Support/Cells/StreamCell.h"
#include "UI/Support/Cells/SurfaceChanges.h"

namespace UI::Dialogs {

using namespace Core;
using namespace Model::Base;
using Core::Windows::Controls::PropertyList;
using Support::UIProperty;
using Types::Property;
using Types::String;

namespace {

class Dialog final : public ModalDialog, Types::PropertyHandler, Core::Windows::Controls::PropertyListHandler {
  public:
    // There must be at least one object, which Run sees to. As first_ is read from objects_, it
    // must stay declared after it.
    Dialog(Project& project, const Library::Archive* library, std::vector<Object*> objects)
        : project_(project)
        , library_(library)
        , objects_(std::move(objects))
        , first_(objects_.front()) {}

  private:
    enum Own : uint16_t { ChoosePicture = FirstOwn };
    using Make = std::function<std::unique_ptr<UIProperty>(Object&)>;

    static constexpr Phrases GetPhrase{u"Object"};

    void OnBuild() override {
        list_ = PropertyList::Create(*this, this);
        Fill();
        layout_.AddWindow(*list_, list_->GetPreferredSize(), {1, 1});
        const String close = Translate(u"Common"_s, u"Close"_s);
        // Known only after Fill. The Picture button works on one of the surfaces, so it is left
        // out when there are none.
        if (surfaces_.empty()) {
            AddButtons({{close, Confirm}});
        } else {
            AddButtons({{GetPhrase(u"Picture"), ChoosePicture}, {close, Confirm}});
        }
        list_->SetFocus();
    }

    // Runs once for the dialog and again after a change of plot symbol, so it begins by emptying
    // everything. The list comes first, since it refers to the cells that are destroyed next.
    void Fill() {
        list_->Clear();
        surfaces_.clear();
        cells_.clear();
        list_->AddHeading(GetPhrase(u"General"));
        AddCell(Support::MakeLayerCell);
        // Cells that don't depend on the kind of object. They get no condition, so an edit goes to
        // objects of other classes too.
        for (const Support::ObjectCell& cell : Support::GetCells(nullptr)) AddCell(cell.make);
        // Groups have no more than that, but what lies in them has.
        auto isGroup = [](const Object* object) { return object->GetObjectType() == ObjectType::Group; };
        // With a group G and fixtures A and B in objects_, in this order, the general rows above
        // show G and the rows from here on show A. If there are only groups, first_ stays as it
        // is.
        if (auto member = std::ranges::find_if_not(objects_, isGroup); isGroup(first_) && member != objects_.end()) {
            first_ = *member;
        }
        if (first_->GetObjectType() == ObjectType::Fixture) AddControllers(static_cast<Fixture&>(*first_));
        // Has to come after the change of first_ above, or the cells would be those of the group.
        std::span<const Support::ObjectCell> own = Support::GetCells(first_);
        const auto parameterCount = Support::CountParameters(*first_);
        if (!own.empty() || parameterCount) list_->AddHeading(GetPhrase(u"Kind"));
        // Limits edits of these cells to the class of the first object: with classes X, X and Y
        // selected, the third is passed over.
        auto isAlike = [this](const Object& object) { return object.GetClassCode() == first_->GetClassCode(); };
        for (const Support::ObjectCell& cell : own) {
            // An entry with a heading starts a new section and makes no cell.
            cell.heading ? list_->AddHeading(GetPhrase(cell.heading)) : AddCell(cell.make, isAlike);
        }
        if (auto* symbol = Support::PlotSymbolCell::Find(*first_)) {
            // The cast has to be made here: PropertyHandler is a private base, so make_unique
            // couldn't convert the pointer itself.
            Add(std::make_unique<Support::PlotSymbolCell>(GetPhrase(u"PlotSymbol"), project_, *symbol, library_,
                                                          static_cast<Types::PropertyHandler*>(this)));
            // Add has just put the cell last. OnPropertyChanged recognises it by this pointer.
            symbolChoice_ = cells_.back().get();
        }
        for (size_t i = 0; i < parameterCount; ++i) {
            // The number is captured by value, because the cell calls this again for its followers
            // long after the loop has ended.
            AddCell([i](Object& object) { return Support::MakeParameterCell(object, i); }, isAlike);
        }
        // An address belongs to one object, so the row appears only when a single one is shown.
        if (auto* patchable = dynamic_cast<UniversePatchable*>(first_); patchable && objects_.size() == 1) {
            Add(std::make_unique<Support::UniversePatchUIProperty>(GetPhrase(u"Address"),
                                                                   *patchable->GetPatchProperty()));
        }
        AddSurfaces();
        AddPlotSymbolSettings();
    }

    void AddPlotSymbolSettings() {
        auto* symbol = Support::PlotSymbolCell::Find(*first_);
        // The object may have no place for a symbol, or one that is empty.
        if (!symbol || !*symbol) return;
        list_->AddHeading(Translate(u"PlotSymbol"_s, u"Title"_s).Arg((*symbol)->Name));
        const bool isOfFixture = first_->GetObjectType() == ObjectType::Fixture;
        // Uses Add and not AddCell, so there are no followers: these cells are made from the
        // symbol, not from the selected objects.
        for (auto& cell : Support::MakePlotSymbolSettings(*symbol->Get(), isOfFixture)) Add(std::move(cell));
    }

    /// What is entered goes into all objects that match and have such a cell. Only the names and notes of groups are
    /// their own, since their members are numbered one by one.
    void AddCell(const Make& make, const std::function<bool(const Object&)>& matches = {}) {
        // Null means that the first object has no such property, and then there is no row.
        std::unique_ptr<UIProperty> shown = make(*first_);
        if (!shown) return;
        const bool isOfGroup =
            first_->GetObjectType() == ObjectType::Group && dynamic_cast<Support::StringUIProperty*>(shown.get());
        // The followers aren't gathered now but whenever the cell asks for them, with a new cell
        // from make for each object that lives only for that one call. The captures are copies,
        // since the parameters are gone by then. The leader is kept separately because Fill may
        // move first_ from a group to a member after this cell was made.
        shown->SetFollowers([=, this, leader = first_](const std::function<void(UIProperty&)>& follow) {
            for (Object* object : objects_) {
                if (object == leader || (matches && !matches(*object))) continue;
                // Lets through only what lies directly in the project. If G holds A and B and H is
                // another selected group beside it, a new name for G goes to H but not to A and B.
                if (isOfGroup && object->GetParent() != &project_) continue;
                if (std::unique_ptr<UIProperty> follower = make(*object)) follow(*follower);
            }
        });
        Add(std::move(shown));
    }

    void AddControllers(Fixture& fixture) {
        if (!fixture.Controllers.IsEmpty()) list_->AddHeading(GetPhrase(u"Dmx"));
        for (uint32_t i = 0; i < fixture.Controllers.GetCount(); ++i) {
            // The object type is tested before the cast, which is valid for fixtures only. The
            // same library identifier is required so that the number i stands for the same
            // controller in every follower.
            auto isSameType = [&](const Object& object) {
                return object.GetObjectType() == ObjectType::Fixture &&
                       static_cast<const Fixture&>(object).library.identifier == fixture.library.identifier;
            };
            // The cast holds because make is called only with first_, which is a fixture here, and
            // with objects that isSameType lets through.
            AddCell([=](Object& object) { return Support::MakeModeCell(static_cast<Fixture&>(object), i); },
                    isSameType);
            // Several fixtures get their addresses one after the other, which is another command.
            if (objects_.size() > 1) continue;
            Add(Support::MakeAddressCell(*fixture.Controllers[i]));
        }
    }

    // The list gets a reference and cells_ the ownership. The reference stays valid when the
    // vector grows, since that moves the pointers and not the cells.
    void Add(std::unique_ptr<UIProperty> cell) {
        list_->AddProperty(*cell);
        cells_.push_back(std::move(cell));
    }

    // --- surfaces ---

    struct Surface {
        uint32_t role;
        MaterialProperty& material;
        // These cells are held by pointer, so that the list's references to them last when
        // surfaces_ grows and moves its elements.
        std::unique_ptr<Support::MaterialCell> choice;
        std::unique_ptr<Types::ColorProperty> color;
        std::vector<Support::Stream> streams = {};
        std::unique_ptr<Types::AlternativesProperty> stream = {}; ///< null when there is nothing to choose
    };

    void AddSurfaces() {
        for (const auto& [material, role, name] : Support::GetSurfaces(*first_)) {
            list_->AddHeading(name);
            auto choice = std::make_unique<Support::MaterialCell>(GetPhrase(u"Material"), project_, *material, role,
                                                                  static_cast<Types::PropertyHandler*>(this));
            auto color = std::make_unique<Types::ColorProperty>(GetPhrase(u"Color"), Support::GetColor(*material));
            color->AddHandler(this);
            list_->AddProperty(*choice);
            list_->AddProperty(*color);
            // Has to be in its place before AddStreamChoice, which completes the stored element.
            surfaces_.push_back({role, *material, std::move(choice), std::move(color)});
            AddStreamChoice(surfaces_.back());
        }
    }

    void AddStreamChoice(Surface& surface) {
        surface.streams = Support::GetStreams(project_);
        // Its player may have been deleted, and the surface still shines.
        const MediaStreamBinding shown = GetShown(surface);
        // Adds the stream that is shown if the project doesn't offer it any more. With a and b on
        // offer and c shown, c becomes number 2, and FindShown below gives 2 instead of -1.
        if (!shown.name.IsEmpty() && FindShown(surface) < 0) surface.streams.push_back({shown.name, shown});
        // The stream pointer stays null, which the other methods have to check for.
        if (surface.streams.empty()) return;
        surface.stream = std::make_unique<Types::AlternativesProperty>(GetPhrase(u"VideoSource"), FindShown(surface),
                                                                       static_cast<Types::PropertyHandler*>(this));
        for (const Property::Choice& each : Support::GetStreamChoices(surface.streams)) {
            surface.stream->AddAlternative(each.label, each.value);
        }
        list_->AddProperty(*surface.stream);
    }

    static MediaStreamBinding GetShown(const Surface& surface) {
        // The property may hold no material, which counts as showing no stream.
        return surface.material.Material ? surface.material.Material->VideoStream : MediaStreamBinding();
    }

    /// Its place among the surface's streams, or -1.
    static int32_t FindShown(const Surface& surface) { return Support::FindStream(surface.streams, GetShown(surface)); }

    void SetStream(const Surface& surface) {
        // From 0 on, the number is a place in the surface's streams; a negative one stands for no
        // stream.
        const int32_t number = surface.stream->GetValue();
        if (number >= 0) {
            Support::ShowOnSelected(project_, surface.material, surface.role, [&](Material& material) {
                material.VideoStream.Load(surface.streams[size_t(number)].binding);
            });
        } else if (!GetShown(surface).name.IsEmpty()) {
            // Taking the stream away concerns only materials that have one; the others are left
            // alone by returning false. Luminance is set to 0 along with it, so that the surface
            // doesn't go on shining without its stream.
            Support::ChangeSelected(project_, surface.role, [](Material& material) {
                if (material.VideoStream.Get().name.IsEmpty()) return false;
                material.VideoStream.Load({});
                material.Luminance.Load(0);
                return true;
            });
        }
    }

    void OnPropertyChanged(Property* property) override {
        // Not at once, since the cell is still busy.
        if (property == symbolChoice_) {
            PostCallback([this] {
                // Replaces the cell and points symbolChoice_ to the new one, so GoTo must come
                // after it.
                Fill();
                list_->GoTo(*symbolChoice_); // for who tries one after the other
            });
        }
        for (Surface& surface : surfaces_) {
            if (property == surface.choice.get()) {
                // Another material brings its own color and stream, so both rows are read anew
                // from it.
                surface.color->SetValue(Support::GetColor(surface.material), true);
                if (surface.stream) surface.stream->SetValue(FindShown(surface), true);
            }
            if (property == surface.stream.get()) SetStream(surface);
            if (property == surface.color.get()) {
                // Changes the color within the materials of the selected objects that have this
                // role, instead of giving them another material.
                Support::ChangeSelected(project_, surface.role, [&](Material& material) {
                    material.BaseColor.Load(surface.color->GetValue());
                    return true;
                });
            }
        }
    }

    void SelectionChanged(PropertyList*, Property* property) override {
        for (size_t i = 0; i < surfaces_.size(); ++i) {
            const Surface& surface = surfaces_[i];
            // Without the check for null, a selection of no row at all would match a surface that
            // has no stream choice. Rows outside the surfaces leave chosen_ as it was.
            if (property == surface.choice.get() || property == surface.color.get() ||
                (property && property == surface.stream.get())) {
                chosen_ = i;
            }
        }
    }

    /// For the surface whose row was selected last.
    void OnOwnCommand(uint16_t) override {
        auto picture = PictureRequest::Run(*this, GetPhrase(u"Title"));
        if (!picture) return;
        // The index starts at 0, so the first surface gets the picture if no row of a surface has
        // been selected yet.
        const Surface& surface = surfaces_[chosen_];
        Support::ShowOnSelected(project_, surface.material, surface.role, [&](Material& material) {
            material.Name.Load(picture->name);
            material.Image.Load(ImageStoredImage::Create(picture->image, project_.GetImageStore()));
            material.VideoStream.Load({}); // it would go on over the picture
        });
        // The stream has just been taken out of the material, so the row has to show none.
        if (surface.stream) surface.stream->SetValue(-1, true);
    }

    Project& project_;
    const Library::Archive* const library_;
    const std::vector<Object*> objects_;
    Object* first_; ///< whose values are shown
    PropertyList* list_ = nullptr;
    // Owns the rows made through Add. Those of surfaces belong to surfaces_ instead.
    std::vector<std::unique_ptr<UIProperty>> cells_;
    const Property* symbolChoice_ = nullptr;
    std::vector<Surface> surfaces_;
    size_t chosen_ = 0;
};

/// Labels and handles have no properties but those of their owners, and many cells change what is selected.
void SelectOwners(Project& project) {
    // A lock for writing, since the selection is changed below.
    const Document::WriteTransactionLock lock(&project);
    // The owners are collected first and selected after the visit, because selecting them on the
    // way would change what the filter for selected objects lets through.
    std::vector<Object*> owners;
    FunctionVisitor collector(
        [&](Object* object) {
            if (auto* label = dynamic_cast<Annotation*>(object)) owners.push_back(label->GetOwner());
            if (auto* handle = dynamic_cast<Handle*>(object)) owners.push_back(handle->GetOwner());
        },
        StateFilter::Selected);
    project.VisitObjects(collector);
    for (Object* owner : owners) Selection::SelectSubtree(owner, true);
}

} // namespace

void PropertiesDialog::Run(Core::Windows::WindowHandle owner, Project& project, const Library::Archive* library) {
    std::vector<Object*> objects = Model::Operations::GetSelectionObjectsOperation::Run(project);
    if (objects.empty()) {
        // Only when the selection yields nothing by itself: a label selected along with a fixture
        // doesn't bring in its owner. The owners stay selected after the dialog has closed.
        SelectOwners(project);
        objects = Model::Operations::GetSelectionObjectsOperation::Run(project);
    }
    // Nothing was selected, or nothing that leads to an object with properties. The dialog can't
    // be made without one.
    if (objects.empty()) return;
    const String title = Translate(u"Object"_s, u"Title"_s);
    ModalDialog::ShowModal(std::make_unique<Dialog>(project, library, std::move(objects)), owner, title,
                           ModalDialog::CentreOnCursor, 320, 440);
}

} // namespace UI::Dialogs
