/*
 * Checks the translator's parser on small texts, then holds the built-in English file against the
 * program in two ways. One searches the source files for phrases that are looked up by literal
 * names. The other installs a translation source that reports missing texts, and creates the menu,
 * objects, cells and plot texts that ask for them. Both share one English translator, which is
 * loaded on first use.
 */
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
#include <map>
#include <regex>

using Application::Translator;
using namespace Core;
using Types::String;

TEST(TranslatorTest, FindsTextsBySectionAndPhrase) {
    Translator translator;
    // Line ends of both kinds are mixed on purpose, and the last line has none. The doubled
    // backslash puts the two characters \n into the file, which the parser turns into a line
    // break.
    ASSERT_TRUE(translator.Load("Language Deutsch\r\nSection A\r\nPhrase Size Größe: {0}\\nBreite\r\n\r\n"
                                "Section B\nPhrase Size 2"));
    EXPECT_EQ(translator.GetText(u"A"_s, u"Size"_s), u"Größe: {0}\nBreite");
    EXPECT_EQ(translator.GetText(u"B"_s, u"Size"_s), u"2");
    // Names are matched with their case, and a missing text is null, which callers can tell from
    // an empty one.
    EXPECT_TRUE(translator.GetText(u"B"_s, u"size"_s).IsNull());

    EXPECT_FALSE(translator.Load("{\\rtf1 Section A"));
    // This phrase has no section before it.
    EXPECT_FALSE(translator.Load("Phrase Lost in space"));
}

// Loaded once, at the first call. The lambda returns a value, so it can't use ASSERT_TRUE; if
// loading fails, that is reported and the lookups after it go on with this translator.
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
    // The first pattern finds Translate(u"A"_s, u"B"_s). The other two work together: Phrases
    // text{u"Menu"} ties the name text to the section Menu, and text(u"Open") then asks for Open
    // in it. The raw strings need the delimiter "-" because the patterns themselves contain a
    // parenthesis followed by a quote.
    const std::regex direct(R"-(Translate\(u"(\w+)"_s, u"(\w+)"_s\))-"), section(R"-(Phrases (\w+)\{u"(\w+)"\})-"),
        inSection(R"-((\w+)\(u"(\w+)"\))-");
    int found = 0, foundInSections = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(LUMIVEX_SOURCE)) {
        if (entry.path().extension() != ".cpp") continue;
        std::ifstream stream(entry.path());
        const std::string source(std::istreambuf_iterator<char>(stream), {});
        // The matches point into source, so they must not outlive it.
        auto findAll = [&](const std::regex& pattern) {
            return std::vector<std::smatch>(std::sregex_iterator(source.begin(), source.end(), pattern), {});
        };
        auto hasText = [](const std::string& section, const std::string& phrase) {
            return !GetEnglish().GetText(String::FromNative(section), String::FromNative(phrase)).IsNull();
        };
        for (const std::smatch& match : findAll(direct)) {
            EXPECT_TRUE(hasText(match[1], match[2])) << match[0];
            ++found;
        }
        // Two dialogs of a file may call their sections the same.
        std::multimap<std::string, std::string> sections;
        for (const std::smatch& match : findAll(section)) sections.emplace(match[1], match[2]);
        if (sections.empty()) continue;
        for (const std::smatch& match : findAll(inSection)) {
            const auto [first, last] = sections.equal_range(match[1]);
            // The pattern fits any call with a single such literal. Those whose name was not
            // declared as Phrases in this file are passed over.
            if (first == last) continue;
            // Where a name stands for two sections, it is enough that one of them has the phrase,
            // as the search doesn't know which scope the call is in.
            EXPECT_TRUE(std::any_of(first, last, [&](auto& own) { return hasText(own.second, match[2]); }))
                << entry.path() << ": " << match[0];
            ++foundInSections;
        }
    }
    // Without these counts, a wrong folder or a pattern that no longer fits the sources would let
    // the test pass with nothing checked.
    EXPECT_GT(found, 0);
    EXPECT_GT(foundInSections, 0);
}

TEST(TranslatorTest, EnglishNamesWhateverTheUserCanChange) {
    // From here on a lookup that finds nothing fails the test and prints its section and phrase,
    // so much of the code below only has to run, and its results are dropped.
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
        // These cells are fetched without an object, and yet made for each object in turn.
        for (const auto& cell : UI::Support::GetCells(nullptr)) cell.make(*object);
        for (const auto& cell : UI::Support::GetCells(object)) {
            // A heading is only a literal, so it is looked up here. Other cells look up their
            // texts when made, may be null for this object, and have further texts in their
            // choices.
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
    // The source is global and would otherwise stay in force for later tests. It can go only after
    // the plot header has asked for its texts.
    SetTranslationSource(nullptr);
}
