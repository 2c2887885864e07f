#include "Application/Translator.h"

#include "Application/Resources/EmbeddedResources.h"
#include "Core/Translation.h"
#include "Library/ExampleFixtures.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/InsertToolOperation.h"
#include "Model/Plots/PlotHeader.h"
#include "Model/Wizards/WizardFactory.h"
#include "UI/Support/Cells/ObjectCells.h"
#include "UI/Windows/MainMenu.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

using Application::Translator;
using namespace Core;
using Types::String;

TEST(TranslatorTest, FindsTextsBySectionAndPhrase) {
    Translator translator;
    ASSERT_TRUE(translator.Load("Language Deutsch\r\nSection A\r\nPhrase Size Größe: {0}\\nBreite\r\n\r\n"
                                "Section B\nPhrase Size 2"));
    EXPECT_EQ(translator.GetText(u"A"_s, u"Size"_s), u"Größe: {0}\nBreite");
    EXPECT_EQ(translator.GetText(u"B"_s, u"Size"_s), u"2");
    EXPECT_TRUE(translator.GetText(u"B"_s, u"size"_s).IsNull());

    EXPECT_FALSE(translator.Load("{\\rtf1 Section A"));
    EXPECT_FALSE(translator.Load("Phrase Lost in space"));
}

static const Translator& GetEnglish() {
    static const Translator english = [] {
        Translator translator;
        Resources::SetTable(EmbeddedResources);
        const Resources::Entry* file = Resources::Find("Texts/English.q7l");
        EXPECT_TRUE(file && translator.Load({reinterpret_cast<const char*>(file->data), size_t(file->size)}));
        return translator;
    }();
    return english;
}

/// Whatever the program looks up by name has an English text.
TEST(TranslatorTest, EnglishIsComplete) {
    int found = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(LUMIVEX_SOURCE)) {
        if (entry.path().extension() != ".cpp") continue;
        std::ifstream stream(entry.path());
        std::string source(std::istreambuf_iterator<char>(stream), {});
        constexpr std::string_view LookUp = "Translate(u\"", Between = "\"_s, u\"";
        for (size_t at = 0; (at = source.find(LookUp, at)) != source.npos;) {
            at += LookUp.size();
            size_t end = source.find('"', at), phrase = end + Between.size();
            if (source.compare(end, Between.size(), Between) != 0) continue; // the phrase comes from a table
            size_t last = source.find('"', phrase);
            if (source.compare(last, 4, "\"_s)") != 0) continue; // or is put together
            String section = String::FromNative(source.substr(at, end - at));
            String name = String::FromNative(source.substr(phrase, last - phrase));
            EXPECT_FALSE(GetEnglish().GetText(section, name).IsNull()) << section.ToNative() << ", " << name.ToNative();
            ++found;
        }
    }
    EXPECT_GT(found, 0);
}

TEST(TranslatorTest, EnglishNamesWhateverTheUserCanChange) {
    SetTranslationSource([](const String& section, const String& phrase) {
        String text = GetEnglish().GetText(section, phrase);
        EXPECT_FALSE(text.IsNull()) << section.ToNative() << ", " << phrase.ToNative();
        return text;
    });
    auto project = Model::Base::Project::Create();
    project->AddDefaultSimulatorViews();
    UI::Windows::MainMenu menu(*project);
    for (const auto& kind : Model::Wizards::WizardFactory::GetKinds()) {
        project->Objects.Insert(kind.create(project.get()));
    }
    for (const auto& kind : Model::Operations::InsertToolOperation::GetKinds()) {
        project->Objects.Insert(kind.create(project.get()));
    }
    project->Objects.Insert(std::make_unique<Model::Base::Static>(project.get()));
    project->Objects.Insert(Library::ExampleFixtures::MakeSpot(project.get()));
    project->Objects.Insert(Library::ExampleFixtures::MakeGlobe(project.get()));
    project->Objects.Insert(std::make_unique<Model::Base::LightingFixture>(project.get()));
    for (auto type :
         {Model::Base::TrussShape::Types::RectangularSection, Model::Base::TrussShape::Types::Rectangular6WayBox}) {
        project->Objects.Insert(Model::Base::Truss::CreateGeneric(project.get(), type));
    }
    std::vector<Model::Base::Object*> objects(project->Objects.begin(), project->Objects.end());
    objects.push_back(project->SimulatorViews[0]->Camera.Get()); // has rows that no other camera has
    for (Model::Base::Object* object : objects) {
        for (const auto& cell : UI::Support::GetCells(nullptr)) cell.make(*object);
        for (const auto& cell : UI::Support::GetCells(object)) {
            if (cell.heading) {
                Translate(u"Object"_s, String::FromLiteral(cell.heading));
            } else if (auto made = cell.make(*object)) {
                made->GetChoices();
            }
        }
        for (size_t i = 0; i < UI::Support::CountParameters(*object); ++i) UI::Support::MakeParameterCell(*object, i);
        UI::Support::GetSurfaces(*object);
    }
    const auto twoAddresses = Library::ExampleFixtures::MakeTungstenHead(project.get());
    EXPECT_EQ(UI::Support::MakeModeCell(*twoAddresses, 0)->GetName(), u"Lamp mode");
    EXPECT_EQ(UI::Support::MakeAddressCell(*twoAddresses->Controllers[1])->GetName(), u"Head patch");
    Model::Plots::Plot plot(project.get());
    Model::Plots::PlotHeader().AddTexts(plot);
    SetTranslationSource(nullptr);
}
