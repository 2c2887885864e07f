#pragma once

#include "Core/Windows/GxWindow.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Drawing/WindowSurface.h"
#include "UI/Gx/Overlays/PrimitiveRenderer.h"
#include "UI/Support/Widgets/GxUiSpace.h"
#include "UI/Windows/Environment.h"

namespace UI::Windows {

/// A window full of widgets. Input only asks for a new frame; one that nobody touches costs nothing. No window
/// of the program derives from it: 3-D views hold a space of their own, and the others are drawn by the toolkit.
class GxUiSpaceWindow : public Core::Windows::GxWindow, public Model::RealTime::RealTimeRenderer {
  public:
    using Color = Core::Types::Color;

    GxUiSpaceWindow(const Environment& environment, Color background);
    ~GxUiSpaceWindow() override;

    /// Stands on its own when the parent is null.
    template<class T>
    static T* Create(std::unique_ptr<T> window, Core::Windows::WindowHandle parent) {
        return GxWindow::Create(std::move(window), parent, {}, parent ? Child | Borderless | NoErase : NoErase);
    }

    Support::GxUiSpace& GetSpace() { return space_; }
    /// From any thread.
    void RequestFrame() { isOutdated_ = true; }

    void BeginFrame() override {}
    void Refresh(bool suppressContinuous) override;
    void EndFrame() override {}
    void Render() override;

    void OnMouse(Event& event, Core::Windows::MouseEvent kind, const Core::Windows::Vector2i& position,
                 const Core::Windows::Vector2f& wheel, uint32_t modifiers) override;
    void OnKey(Event& event, uint32_t key, bool down, uint32_t modifiers) override;
    void OnChar(Event& event, char16_t character) override;
    void OnSize(Event& event, uint16_t width, uint16_t height) override;

    /// Takes no drops, and no mouse events while something is dragged over it.
    Core::Windows::DropEffect QueryDrop(Core::Windows::DragAndDrop*, Core::Windows::Vector2i, uint32_t) override {
        dragHover_ = true;
        return Core::Windows::DropEffect::Refused;
    }
    void DragLeave() override { dragHover_ = false; }

  protected:
    /// What no widget wanted. True when it was used.
    virtual bool OnMouseNotHandled(Core::Windows::MouseEvent kind, Core::Windows::Vector2i position,
                                   Core::Windows::Vector2f wheel, uint32_t modifiers) {
        return false;
    }
    /// Before the widgets are drawn, for what lies below them.
    virtual void OnRenderBegin(Gx::PrimitiveRenderer& renderer, Gx::RenderCommandEncoder& encoder) {}
    virtual void OnRenderEnd() {}

  private:
    bool UpdateTargets(uint32_t width, uint32_t height);

    Environment environment_;
    const Color background_;
    Support::GxUiSpace space_;
    Gx::PrimitiveBuffer buffer_;
    Gx::PrimitiveRenderer renderer_;
    Gx::WindowSurface surface_;
    Core::Types::Ref<Gx::Texture> color_, depth_; // several samples for each pixel
    Core::Windows::FrameImage picture_;
    std::atomic<bool> isOutdated_ = true;
    uint32_t lastFrame_ = 0;
    bool dragHover_ = false;
};

} // namespace UI::Windows
