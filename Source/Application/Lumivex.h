#pragma once

#include "Application/Translator.h"
#include "Communication/Base/CommunicationManager.h"
#include "Core/Process.h"
#include "Core/Windows/Toolkit.h"
#include "Library/Archive.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Drawing/GlobalResources.h"
#include "UI/Support/Configuration.h"

#include <optional>

namespace Application {

/// The application object: brings up in their order what the whole program shares, and takes it down again.
class Lumivex final : public Core::Process {
  public:
    Lumivex();
    ~Lumivex() override;

    /// False when the program can't run here; the user has been told why.
    bool Startup(int& argumentCount, char** arguments);
    /// Opens the main window.
    void Start(int32_t showCommand, const String& projectPath) override;
    /// Start then opens the project as a new one.
    void SetOpensCopy() { opensCopy_ = true; }
    /// Until the main window is closed; returns the program's exit code.
    int Run() { return toolkit_->Run(); }
    void Shutdown() override;

    const String& GetMostRecentProject() const { return configuration_->MostRecentProject.GetValue(); }

  private:
    bool InitializeGx();
    /// Says why the program ends, in a message where there are windows.
    bool Fail(const String& phrase);

    Translator translator_;
    // In the order of start-up.
    std::optional<Core::Windows::Toolkit> toolkit_;
    std::optional<UI::Support::Configuration> configuration_;
    std::optional<Communication::Base::CommunicationManager> communication_;
    std::unique_ptr<Model::Base::ModelResources> modelResources_;
    std::optional<Model::RealTime::RealTimeManager> realTime_;
    std::unique_ptr<Library::Archive> library_; // null when there is none
    std::unique_ptr<UI::Gx::Renderer> renderer_;
    std::unique_ptr<UI::Gx::GlobalResources> resources_;
    bool opensCopy_ = false;
};

} // namespace Application
