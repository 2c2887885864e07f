#pragma once

#include "Model/Base/Live/MediaStreamBinding.h"
#include "UI/Support/Cells/UIProperty.h"

namespace Model::Base {
class Project;
}

namespace UI::Support {

/// The pictures that surfaces and projectors of a project can show: of its media players, then of its cameras.
struct Stream {
    Core::Types::String name;
    Model::Base::MediaStreamBinding binding;
};
std::vector<Stream> GetStreams(const Model::Base::Project& project);
/// After one for none of them, which is -1.
std::vector<Core::Types::Property::Choice> GetStreamChoices(const std::vector<Stream>& streams);
/// Its place among the streams, or -1.
int32_t FindStream(const std::vector<Stream>& streams, const Model::Base::MediaStreamBinding& binding);

/// Which stream is shown.
class StreamCell final : public ValueUIProperty<Model::Base::MediaStreamBinding> {
  public:
    StreamCell(const String& name, Model::Base::Project& project, DocumentProperty& bound)
        : ValueUIProperty(name, bound, nullptr)
        , project_(project) {}
    std::vector<Choice> GetChoices() const override { return GetStreamChoices(GetStreams(project_)); }
    int32_t GetChoice() const override { return IsBound() ? FindStream(GetStreams(project_), bound_) : -1; }
    void Choose(int32_t value) override;

  private:
    Editors GetBoundEditor() const override { return Editors::Choice; }
    String GetBoundText() const override;

    Model::Base::Project& project_;
};

/// The name of a media player or camera, which no other one of the project has.
class StreamNameCell final : public ValueUIProperty<Core::Types::String> {
  public:
    StreamNameCell(const String& name, DocumentProperty& bound, PropertyHandler* handler)
        : ValueUIProperty(name, bound, handler) {}

  private:
    Editors GetBoundEditor() const override { return Editors::Text; }
    String GetBoundText() const override { return bound_; }
    bool TakeText(const String& text) override;
    int CompareValues(const String& a, const String& b) const override { return a.CompareNatural(b); }
};

} // namespace UI::Support
