/*
 * Brings up the program's shared services in order and takes them down again. The constructor
 * opens the log and installs the translations, so that Startup can already report failures in
 * words. Startup goes on step by step and stops at the first failure, which goes through Fail;
 * Start then opens the main window. Shutdown releases the members in reverse, also after a
 * start-up that got only part of the way.
 */
#include "Application/Lumivex.h"

#include "Core/Concurrency/WorkerThread.h"
#include "Core/Constants.h"
#include "Core/IO/File.h"
#include "Core/Log.h"
#include "Core/Networking/Network.h"
#include "Core/Resources.h"
#include "Core/Translation.h"
#include "Core/Windows/Dialogs/MessageBox.h"
#include "Interoperability/ModelResourceLoader.h"
#include "Platform/Environment.h"
#include "UI/Gx/Drawing/Renderer.h"
#include "UI/Windows/PresentationWindow.h"

#include <cstdio>

namespace Application {

using namespace Core;
using Types::Expression;
using Types::String;

// The lambda given to SetTranslationSource captures nothing and reaches the translator through
// this pointer.
static const Translator* currentTranslator = nullptr;

/// The log of the run before is kept: it tells how that one ended.
static void OpenLog() {
    std::string folder = Platform::GetStateFolder() + "/lumivex";
    if (!Platform::CreateFolders(folder)) return;
    String path = String::FromNative(folder + "/Lumivex.log");
    // Must come before SetFile takes the path for the new log.
    if (IO::File::Exists(path)) IO::File::Replace(path, String::FromNative(folder + "/Previous.log"));
    Logger::SetEnabled(Logger::SetFile(path));
    Log(LogLevel::Information, u"Application::Lumivex"_s, u"Version "_s + Constants::VersionText);
}

Lumivex::Lumivex() {
    OpenLog();
    // Relies on the resource table that main sets before it creates the application. Without the
    // entry the translator stays empty and gives null texts.
    const Resources::Entry* texts = Resources::Find("Texts/English.q7l");
    if (texts) translator_.Load({reinterpret_cast<const char*>(texts->data), size_t(texts->size)});
    currentTranslator = &translator_;
    SetTranslationSource(
        [](const String& section, const String& phrase) { return currentTranslator->GetText(section, phrase); });
}

Lumivex::~Lumivex() {
    // The source must go before translator_ is destroyed, which happens right after this body.
    SetTranslationSource(nullptr);
}

bool Lumivex::Startup(int& argumentCount, char** arguments) {
    // Comes first because Fail looks at toolkit_, whichever step went wrong.
    toolkit_.emplace(argumentCount, arguments);
    if (!toolkit_->IsReady()) return Fail(u"StartupDisplayErrorMessage"_s);
    Concurrency::WorkerThread::StartPool();
    configuration_.emplace();
    using UI::Support::Configuration;
    // OfTheLocale asks the platform; otherwise the units are imperial for Imperial alone.
    int32_t measurements = configuration_->Measurements.GetValue();
    Expression::UseImperialUnits = measurements == Configuration::OfTheLocale ? Platform::UsesImperialUnits()
                                                                              : measurements == Configuration::Imperial;
    Expression::DecimalSeparator = Platform::GetDecimalSeparator();
    if (!Networking::Network::Startup()) return Fail(u"StartupNetworkingErrorMessage"_s);
    communication_.emplace(Windows::Toolkit::Post);
    modelResources_ = Interoperability::ModelResourceLoader::Load();
    if (!modelResources_) return Fail(u"StartupLoadResourcesErrorMessage"_s);
    realTime_.emplace();
    library_ = Library::Archive::OpenDefault();
    // A missing library doesn't stop the start; no symbol source is set then. The lambda uses
    // library_, so Shutdown withdraws it before the library goes.
    if (library_) {
        Model::Base::PlotSymbol::SetLibrary([this](uint32_t number) { return library_->GetPlotSymbol(number); });
    }
    // Fail is reached only when InitializeGx returns false, and returns false itself.
    return InitializeGx() || Fail(u"StartupGraphicsErrorMessage"_s);
}

bool Lumivex::InitializeGx() {
    renderer_ = UI::Gx::Renderer::Create();
    if (!renderer_) return false;
    const UI::Gx::Gpu::Device& device = renderer_->GetDevice();
    Log(LogLevel::Information, u"Application::Lumivex::InitializeGx"_s,
        u"Running on "_s + device.GetDescription() + u", driver version " + device.GetVersion() + u".");
    resources_ = UI::Gx::GlobalResources::Create(*renderer_);
    return resources_ != nullptr;
}

bool Lumivex::Fail(const String& phrase) {
    String message = Translate(u"Application"_s, phrase);
    Log(LogLevel::Error, u"Application::Lumivex::Startup"_s, message);
    std::fprintf(stderr, "Lumivex: %s\n", message.ToNative().c_str());
    // Without a display the text goes just to the log and stderr.
    if (toolkit_->IsReady()) {
        using Windows::Dialogs::MessageBox;
        MessageBox::Show({}, Translate(u"Application"_s, u"StartupErrorTitle"_s), message, MessageBox::Icon::Error,
                         {Translate(u"Common"_s, u"Close"_s)});
    }
    return false;
}

void Lumivex::Start(int32_t, const String& projectPath) {
    Windows::Toolkit::ShowWaitCursor();
    auto* window = UI::Windows::PresentationWindow::Open({*configuration_, *realTime_, *resources_, library_.get()},
                                                         [] { Windows::Toolkit::Quit(); });
    if (window) {
        // A copy needs a project: with a null path OpenFirst runs even if SetOpensCopy was called.
        opensCopy_ && !projectPath.IsNull() ? window->OpenCopy(projectPath) : window->OpenFirst(projectPath);
    } else {
        Windows::Toolkit::Quit(1);
    }
}

void Lumivex::Shutdown() {
    // The pool stops first, so that no worker still uses the objects released below. Resetting an
    // empty member does nothing.
    Concurrency::WorkerThread::StopPool();
    resources_.reset();
    renderer_.reset();
    Model::Base::PlotSymbol::SetLibrary(nullptr);
    library_.reset();
    realTime_.reset();
    modelResources_.reset();
    communication_.reset();
    configuration_.reset();
    toolkit_.reset();
}

} // namespace Application
