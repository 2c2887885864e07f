#pragma once

#include "Core/Types/Uuid.h"
#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"

namespace Model::Base {
class Project;
}

namespace UI::Windows {

/// A window beside the main one that belongs to a project and stands where it stood there the last time.
class ToolPaneWindow : public Core::Windows::Window {
  public:
    using String = Core::Types::String;
    using Uuid = Core::Types::Uuid;
    using WindowHandle = Core::Windows::WindowHandle;

    template<class T>
    static T* Open(std::unique_ptr<T> window, WindowHandle owner, const String& title, int32_t width, int32_t height) {
        T* opened = Create(std::move(window), owner, title, CentreOnParent, Default, Default, width, height);
        if (opened) opened->ShowInPlace();
        return opened;
    }

    /// Puts into the project how the user has arranged the window.
    virtual void StoreState();

    void OnSize(Event& event, uint16_t width, uint16_t height) final;
    void OnDestroy(Event& event) override;

  protected:
    /// The name is that of the state in the project; an item tells windows of one name apart.
    ToolPaneWindow(Model::Base::Project& project, const String& stateName, const Uuid& item,
                   Core::Windows::Orientation orientation)
        : project_(project)
        , stateName_(stateName)
        , layout_(orientation)
        , item_(item) {}

    Model::Base::Project& project_;
    const String stateName_;
    Core::Windows::BoxLayout layout_;

  private:
    void ShowInPlace();

    const Uuid item_;
};

} // namespace UI::Windows
