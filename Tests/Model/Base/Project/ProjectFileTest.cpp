/*
 * Saves projects, opens them again and compares, both through files in a temporary folder and
 * through bytes or block trees in memory. The version given for writing decides the encoding, and
 * SoftwareVersion::TreeWriter leads to the older block tree. Further tests damage, cut or replace
 * the project and the recovery copy beside it, and check which of the two is opened and what stays
 * on disk. The last ones hold loading to a memory limit and feed it broken data, which has to end
 * in a LoadResult.
 */
#include "Model/Base/Project/ProjectFile.h"

#include "Core/IO/StreamWriter.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Labels/PlotSymbol.h"
#include "Model/Base/Labels/Symbol.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Live/VideoInput.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Project/Snapshot.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Surfaces/MappingRegion.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Reports/Report.h"
#include "Model/Wizards/SphereHull.h"
#include "Support/LockService.h"
#include "Support/OrdinaryUser.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sys/stat.h>

namespace Model::Base {
namespace {

using namespace Core;
using Types::String;

class ProjectFileTest : public testing::Test {
  protected:
    void SetUp() override {
        // mkdtemp writes the final name over the six X, so this must be an array of its own and
        // not a pointer to a literal.
        char name[] = "/tmp/lumivex-project-XXXXXX";
        folder = mkdtemp(name);
        path = String::FromNative(folder + "/Große Halle.q7p");
        // The name under which ProjectFile looks for a recovery copy: a tilde in front and another
        // extension. The tests that place a copy by hand depend on this match.
        copy = String::FromNative(folder + "/~Große Halle.tmp");
    }
    void TearDown() override { std::filesystem::remove_all(folder); }

    static std::unique_ptr<Project> MakeProject() {
        auto project = Project::Create();
        project->ProjectName.Set(u"Gala"_s);
        project->TitleTexts[3].Set(u"four"_s);
        project->CloneOffset[1].Set(2.5f);
        project->SequentialUnit.Gap.Set(7);
        project->RenderWidth.Set(640);
        project->RenderingSettings->Quality.Set(RenderingSettings::Qualities::High);
        project->GetUISettings().SetBlob(u"Table"_s, std::array<uint8_t, 3>{1, 2, 3});
        auto layer = std::make_unique<Layer>(project.get());
        layer->Name.Load(u"Deck"_s);
        // Four different values, so that swapped colour channels show.
        layer->PaperTextColor.Load({1, 2, 3, 4});
        layer->Unselectable.Load(true);
        project->CurrentDrawingLayer.Set(layer.get());
        auto universe = std::make_unique<DmxUniverse>(project.get());
        universe->Name.Load(u"Stage"_s);
        universe->PatchBase.Load(3);
        universe->PatchStyle.Load(DmxUniverse::PatchStyles::Contiguous);
        universe->SetLevel(9, 200);
        auto set = std::make_unique<FilterSet>(project.get());
        // Set, start address and current layer take their targets while the local pointers still
        // own them. The moves below leave those pointers null, so this has to come first.
        set->Add(*layer, false);
        set->Add(*universe, false); // as old files get it anyway
        // Address 16 counts from 0. With base 3 and contiguous style it reads as 2 x 512 + 17 =
        // 1041, which the loading tests expect.
        project->PatchStartAddress.Set(universe.get(), 16, false);
        project->Layers.Insert(std::move(layer));
        project->FilterSets.Insert(std::move(set));
        project->DmxUniverses.Insert(std::move(universe));
        project->CurrentDrawingLayer.Set(project->Layers[0]);
        // The views refer to DmxUniverses[0], so the universe must be in the project by now.
        AddViews(*project);
        return project;
    }

    // Gives the project one of each thing that belongs to views, with values set on the style, the
    // view and its camera. The style goes in first because the view refers to PlotStyles[0].
    static void AddViews(Project& project) {
        auto style = std::make_unique<Plots::PlotStyle>(&project);
        style->MeasurementSize.Load(0.5f);
        style->LightingFixtureGobos.Load(false);
        project.PlotStyles.Add(std::move(style));
        auto view = SimulatorView::Create(&project, 2, {1, 2, 3}, {});
        view->Type.Load(SimulatorView::Types::Custom);
        view->SelectionNavigator.Load(false);
        view->PlotStyle.Set(project.PlotStyles[0], false);
        view->Camera->PatchMode.Load(Camera::PatchModes::Extended);
        view->Camera->Patch.Set(project.DmxUniverses[0], 5, false);
        view->Camera->WhiteBalance.Load(3200);
        project.SimulatorViews.Add(std::move(view));
        auto catalog = std::make_unique<CameraPositionCatalog>(&project);
        catalog->Positions.Add(std::make_unique<CameraPosition>(&project));
        project.CameraPositionCatalogs.Add(std::move(catalog));
        project.CameraPositions.Add(std::make_unique<CameraPosition>(&project));
        project.MappingRegions.Add(std::make_unique<MappingRegion>(&project));
    }

    /// Two with one model, whose tangents not all versions have.
    static void AddStatics(Project& project) {
        for (int i = 0; i < 2; ++i) {
            auto object = std::make_unique<Static>(&project);
            ShareGeometry(*object->Body.Get(), GeometryKey(1), [](auto& builder) { builder.AddBox({1, 2, 3}); });
            // The material passed here lives only to the end of this statement. Tests that need
            // the object's material fetch it through Material.Material.
            object->Material.SetMaterial(std::make_unique<Material>(&project).get(), false);
            project.Objects.Add(std::move(object));
        }
    }

    // Opens the project at path with a fresh context. The function passed along answers whether a
    // recovery copy should be used; null comes back on failure, with the reason in result.
    std::unique_ptr<Project> Open(bool useCopy = false) {
        ProjectDeserializationContext context;
        return ProjectFile::Open(
            context, path, [=] { return useCopy; }, result);
    }

    // Returns the bytes even when writing fails, as ASSERT cannot be used in a function that
    // returns a value. The failure is then reported together with the version.
    static std::vector<uint8_t> Encode(Project& project, uint32_t version) {
        Types::Collections::ValBuffer<uint8_t> bytes;
        IO::MemoryStreamWriter writer(&bytes);
        ProjectSerializationContext context(version);
        EXPECT_TRUE(ProjectEncoding::WriteStream(project, context, writer)) << version;
        return {bytes.begin(), bytes.end()};
    }
    // The reader works on the caller's bytes. Being static, this cannot reach the member result,
    // so callers pass it in.
    static std::unique_ptr<Project> Decode(const std::vector<uint8_t>& bytes, LoadResult& result) {
        IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
        ProjectDeserializationContext context;
        return ProjectEncoding::ReadStream(context, reader, result);
    }

    std::string folder;
    String path, copy;
    LoadResult result = LoadResult::Loaded;
};

TEST_F(ProjectFileTest, KeepsWhatItWasGiven) {
    auto project = MakeProject();
    ASSERT_TRUE(ProjectFile::Save(*project, path));
    // A successful save leaves nothing under the copy's name.
    EXPECT_FALSE(IO::File::Exists(copy));
    auto loaded = Open();
    ASSERT_TRUE(loaded) << int(result);
    // Without a version, Save writes the current one.
    EXPECT_EQ(loaded->loadedVersion, SoftwareVersion::Current);
    EXPECT_TRUE(loaded->ProjectName.Get() == u"Gala");
    EXPECT_TRUE(loaded->TitleTexts[3].Get() == u"four");
    EXPECT_EQ(loaded->CloneOffset[1], 2.5f);
    EXPECT_EQ(loaded->SequentialUnit.Gap, 7);
    EXPECT_EQ(loaded->RenderingSettings->Quality.Get(), RenderingSettings::Qualities::High);
    ASSERT_TRUE(loaded->GetUISettings().GetBlob(u"Table"_s));
    ASSERT_EQ(loaded->Layers.GetCount(), 1u);
    EXPECT_EQ(loaded->CurrentDrawingLayer.Get(), loaded->Layers[0]);
    EXPECT_EQ(loaded->Layers[0]->PaperTextColor.Get(), Types::Color(1, 2, 3, 4));
    EXPECT_TRUE(loaded->FilterSets[0]->Contains(*loaded->Layers[0]));
    EXPECT_EQ(loaded->DmxUniverses[0]->GetLevels()[9], 200);
    EXPECT_TRUE(loaded->PatchStartAddress.GetPatchText() == u"1041") << "512 x 3 - 511 + 16";
}

// Written for a version and read back, a project writes the same bytes for that version again.
TEST_F(ProjectFileTest, EveryVersionReadsWhatIsWrittenForIt) {
    auto project = MakeProject();
    AddStatics(*project);
    // One of each kind, so that the layouts of their records take part in the comparison as well.
    project->PlotSymbols.Add(std::make_unique<PlotSymbol>(project.get()));
    project->Plots.Add(std::make_unique<Plots::Plot>(project.get()));
    project->Reports.Add(std::make_unique<Reports::Report>(project.get()));
    project->Scenes.Add(std::make_unique<Scene>(project.get()));
    project->TextureGenerators.Add(std::make_unique<TextureGenerator>(project.get()));
    project->VideoInputs.Add(std::make_unique<VideoInput>(project.get()));
    project->MediaPlayers.Add(std::make_unique<MediaPlayer>(project.get()));
    project->Snapshots.Add(std::make_unique<Snapshot>(project.get()));
    project->Objects.Add(std::make_unique<Symbol>(project.get()));
    project->Objects.Add(std::make_unique<EffectFixture>(project.get(), EffectFixture::Effects::Gas));
    project->Objects.Add(std::make_unique<MotionFixture>(project.get()));
    // The last object is the motion fixture, at index 4 of 5, so this reference points forward in
    // the list.
    project->Objects[0]->MotionFixture.SetNode(project->Objects[project->Objects.GetCount() - 1], false);
    // Each version runs together with the number before it, so that a step in the format is met
    // from both sides. For 2022000002, for instance, that is 2022000001 with a group flag in front
    // of the kind and 2022000002 without.
    for (uint32_t first :
         {220000004u,  230000001u,  230000002u,  230000011u,  230000012u,  230000014u,  230000019u,  230000020u,
          230000023u,  240000000u,  240000003u,  240000004u,  240000008u,  240000009u,  240000016u,  240000017u,
          2019000003u, 2019000008u, 2019000009u, 2019000013u, 2019000014u, 2019000015u, 2019002000u, 2020000000u,
          2020000001u, 2020000003u, 2020000006u, 2020000007u, 2020000008u, 2020000009u, 2020000011u, 2020000014u,
          2020000019u, 2020000021u, 2021000002u, 2021000006u, 2021000009u, 2021000015u, 2021000021u, 2021000026u,
          2022000000u, 2022000002u, 2022000003u, 2022000016u, 2022000017u, 2022000019u}) {
        for (uint32_t version : {first - 1, first}) {
            std::vector<uint8_t> bytes = Encode(*project, version);
            auto loaded = Decode(bytes, result);
            ASSERT_TRUE(loaded) << version << " gives " << int(result);
            // Compared with the bytes and not with the project, since an older version may have no
            // place for some values. What the reader skips or misreads comes out different in the
            // second writing, unless it happens to equal the default.
            EXPECT_EQ(Encode(*loaded, version), bytes) << version;
        }
    }
    // A version later than the current one cannot be written.
    ProjectSerializationContext tooNew(SoftwareVersion::Current + 1);
    Types::Collections::ValBuffer<uint8_t> bytes;
    IO::MemoryStreamWriter writer(&bytes);
    EXPECT_FALSE(ProjectEncoding::WriteStream(*project, tooNew, writer));
}

TEST_F(ProjectFileTest, BlockTreeKeepsWhatItKnows) {
    auto project = MakeProject();
    ASSERT_TRUE(ProjectFile::Save(*project, path, SoftwareVersion::TreeWriter));
    auto loaded = Open();
    ASSERT_TRUE(loaded) << int(result);
    EXPECT_EQ(loaded->SequentialUnit.Gap, 7);
    EXPECT_EQ(loaded->RenderWidth, 1920) << "no place in this encoding";
    EXPECT_EQ(loaded->CurrentDrawingLayer.Get(), loaded->Layers[0]);
    EXPECT_TRUE(loaded->FilterSets[0]->Contains(*loaded->DmxUniverses[0])) << "old layer sets show all universes";
    EXPECT_TRUE(loaded->PatchStartAddress.GetPatchText() == u"1041");
    // MakeProject adds no objects, so this one comes from reading. It measures 40 by 20 by 30 and
    // stands on y = 0.
    ASSERT_EQ(loaded->Objects.GetCount(), 1u) << "haze for everything that lies around the origin";
    auto haze = loaded->Objects[0]->GetExtent({});
    EXPECT_EQ(haze.minimum, Types::Composite::Vector3f(-20, 0, -15));
    EXPECT_EQ(haze.maximum, Types::Composite::Vector3f(20, 20, 15));
}

TEST_F(ProjectFileTest, MaterialsOfObjectsKeepTheirCustomPropertiesInBlockTrees) {
    auto project = MakeProject();
    AddStatics(*project);
    const Types::Uuid key = Types::Uuid::Create();
    // The cast relies on AddStatics having put its objects first, which holds because MakeProject
    // adds none.
    auto getMaterial = [](Project& from) { return static_cast<Static*>(from.Objects[0])->Material.Material.Get(); };
    getMaterial(*project)->GetCustomProperties().emplace_back().key = key;
    getMaterial(*project)->GetCustomProperties()[0].data.Append(7);
    ProjectSerializationContext writing;
    Types::Ref<IO::BlockTree> tree = ProjectEncoding::WriteTree(*project, writing);
    ProjectDeserializationContext reading;
    auto loaded = ProjectEncoding::ReadTree(reading, *tree, false, result);
    ASSERT_TRUE(loaded);
    const auto& properties = getMaterial(*loaded)->GetCustomProperties();
    ASSERT_EQ(properties.size(), 1u);
    EXPECT_EQ(properties[0].key, key);
    // Nothing here calls Materials.Add, yet the object's material has to be found by its
    // identifier in the loaded project.
    EXPECT_TRUE(loaded->Materials.FindItem(getMaterial(*loaded)->GetIdentifier())) << "such files need not list it";
}

TEST_F(ProjectFileTest, FrameListsOfTheFirstBlockTreesDoNotCount) {
    auto project = MakeProject();
    project->FrameLists.Add(std::make_unique<FrameList>(project.get()));
    // The last version that ignores frame lists and the first that reads them.
    for (uint32_t version : {1080003u, 1080004u}) {
        ProjectSerializationContext writing;
        Types::Ref<IO::BlockTree> tree = ProjectEncoding::WriteTree(*project, writing);
        // Overwrites the version in the finished tree, so that the same content is read as if an
        // old program had written it. The tree is made anew in each round because of this change.
        tree->FindChild(u"SoftwareVersion"_s)->SetData(&version, sizeof version);
        ProjectDeserializationContext reading;
        auto loaded = ProjectEncoding::ReadTree(reading, *tree, false, result);
        ASSERT_TRUE(loaded) << version;
        // The comparison gives 0 or 1, which is the expected number of lists.
        EXPECT_EQ(loaded->FrameLists.GetCount(), version == 1080004);
    }
}

TEST_F(ProjectFileTest, RecoveryCopyTakesADamagedProjectsPlace) {
    auto project = MakeProject();
    ASSERT_TRUE(ProjectFile::Save(*project, path));
    // Stands for a sound copy that was left behind.
    std::filesystem::copy_file(path.ToNative(), copy.ToNative());
    uint64_t size = IO::File::GetSize(path);
    // One missing byte is enough to be reported as truncated, not as damaged.
    std::filesystem::resize_file(path.ToNative(), size - 1);
    EXPECT_FALSE(Open(false));
    EXPECT_EQ(result, LoadResult::Truncated);
    // The refusal above must have kept the copy, or there would be nothing to open here. Accepting
    // it restores the project's full size and uses up the copy, which is why the next part places
    // a new one.
    EXPECT_TRUE(Open(true));
    EXPECT_EQ(IO::File::GetSize(path), size);
    EXPECT_FALSE(IO::File::Exists(copy));

    // Reading it spoils the first context; the copy must load all the same.
    std::filesystem::copy_file(path.ToNative(), copy.ToNative());
    // Opening for reading as well keeps the content; writing alone would empty the file.
    std::fstream file(path.ToNative(), std::ios::in | std::ios::out | std::ios::binary);
    // Overwrites seven bytes in the middle and leaves the size as it was, so this is reported as
    // damage and not as truncation.
    file.seekp(std::streamoff(size / 2)).write("damaged", 7);
    // The bytes have to be on disk before Open reads them.
    file.close();
    EXPECT_FALSE(Open(false));
    EXPECT_EQ(result, LoadResult::Damaged);
    EXPECT_TRUE(Open(true));
}

TEST_F(ProjectFileTest, RecoveryLeavesOtherFilesAlone) {
    auto project = MakeProject();
    ASSERT_TRUE(ProjectFile::Save(*project, path));
    std::filesystem::copy_file(path.ToNative(), copy.ToNative());
    // mkdtemp gives a folder that only its owner may enter. The ordinary user below needs access
    // to the folder, while the project in it stays closed to them.
    std::filesystem::permissions(folder, std::filesystem::perms::all);
    std::filesystem::permissions(path.ToNative(), std::filesystem::perms::none);
    std::filesystem::permissions(copy.ToNative(), std::filesystem::perms(0666));
    // File permissions do not stop root, so these steps run as somebody whom they bind.
    AsOrdinaryUser([&] {
        auto opened = Open(true);
        // Leaves just this function when it fails; the checks after it still run.
        ASSERT_TRUE(opened);
        // The content came from the copy, but the opened project still goes by its own path.
        EXPECT_EQ(opened->file->GetPath(), path);
        EXPECT_FALSE(ProjectFile::Save(*opened, path));
    });
    EXPECT_TRUE(IO::File::Exists(copy)) << "the project itself may be sound";

    // Through a link, what it leads to is recovered.
    const std::string target = folder + "/elsewhere";
    std::filesystem::remove(path.ToNative());
    std::ofstream(target) << "damaged";
    // The target is relative to the folder of the link. It holds a few characters of text, so Open
    // has to turn to the copy.
    std::filesystem::create_symlink("elsewhere", path.ToNative());
    // Measured before Open, because a recovery may remove the copy.
    const uint64_t size = IO::File::GetSize(copy);
    EXPECT_TRUE(Open(true));
    // The copy's content ends up in the target, and the link stays a link.
    EXPECT_EQ(std::filesystem::file_size(target), size);
    EXPECT_TRUE(std::filesystem::is_symlink(path.ToNative()));
}

TEST_F(ProjectFileTest, AnUnfinishedCopyIsNotOffered) {
    ASSERT_TRUE(ProjectFile::Save(*MakeProject(), copy));
    // The only file there is the copy, one byte short. It must not even be asked about, and the
    // result tells of the missing project rather than of the broken copy.
    std::filesystem::resize_file(copy.ToNative(), IO::File::GetSize(copy) - 1);
    ProjectDeserializationContext context;
    EXPECT_FALSE(ProjectFile::Open(
        context, path,
        [] {
            // ADD_FAILURE reports without leaving the function, which still has to return an
            // answer.
            ADD_FAILURE();
            return true;
        },
        result));
    EXPECT_EQ(result, LoadResult::NoFile);
}

TEST_F(ProjectFileTest, NothingElseIsTakenForTheCopy) {
    auto project = MakeProject();
    ASSERT_TRUE(ProjectFile::Save(*project, path));
    const std::string elsewhere = folder + "/elsewhere";
    // The link leads to a file that does not exist. Writing through it would create that file,
    // which the last check of the test would notice.
    auto putLink = [&] { std::filesystem::create_symlink(elsewhere, copy.ToNative()); };
    // Opening a pipe for reading normally waits for a writer, so code that took it for a copy
    // could hang here.
    auto putPipe = [&] { ASSERT_EQ(mkfifo(copy.ToNative().c_str(), 0600), 0); };
    for (const std::function<void()>& put : {std::function<void()>(putLink), std::function<void()>(putPipe)}) {
        put();
        EXPECT_TRUE(Open());
        // symlink_status looks at the link itself. Plain exists would follow it and report nothing
        // there even if the link remained.
        EXPECT_FALSE(std::filesystem::exists(std::filesystem::symlink_status(copy.ToNative())));
        // Put back because Open has just removed it; Save has to cope with it too.
        put();
        EXPECT_TRUE(ProjectFile::Save(*project, path));
        EXPECT_TRUE(std::filesystem::is_regular_file(std::filesystem::symlink_status(path.ToNative())));
    }
    EXPECT_FALSE(std::filesystem::exists(elsewhere));
}

TEST_F(ProjectFileTest, SavesWhereFilesCannotBeLocked) {
    path = String::FromNative(folder + "/Tour\\2.q7p"); // a name like any other
    // The switch is shared by the whole program. The check that follows is an EXPECT, so that a
    // failure still reaches the line that turns the service on again.
    HasLockService = false;
    EXPECT_TRUE(ProjectFile::Save(*MakeProject(), path));
    HasLockService = true;
    EXPECT_TRUE(Open());
    // A single entry means that neither a lock nor a temporary file stayed behind, and that the
    // backslash did not make a folder.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1);
}

TEST_F(ProjectFileTest, AFailedSaveLeavesTheOldProject) {
    auto project = MakeProject();
    ASSERT_TRUE(ProjectFile::Save(*project, path));
    // A folder under the copy's name keeps Save from creating a file there. It has to fail without
    // having touched the project, which still holds the name from the first save.
    std::filesystem::create_directory(copy.ToNative());
    project->ProjectName.Set(u"Changed"_s);
    EXPECT_FALSE(ProjectFile::Save(*project, path));
    auto loaded = Open();
    ASSERT_TRUE(loaded);
    EXPECT_TRUE(loaded->ProjectName.Get() == u"Gala");
}

// A few hundred bytes each.
TEST_F(ProjectFileTest, PicturesAndRecordsTakeNoMoreMemoryThanThereIs) {
    auto project = MakeProject();
    for (int i = 0; i < 3; ++i) {
        auto material = std::make_unique<Material>(project.get());
        // An empty picture packs into very few bytes but takes 1024 x 1024 x 4 bytes, or 4 MiB,
        // once unpacked.
        material->Image.Load(
            ImageStoredImage::Create(Imaging::Image::CreateWithNewId(1024, 1024, false), project->GetImageStore()));
        project->Materials.Add(std::move(material));
    }
    auto snapshot = std::make_unique<Snapshot>(project.get());
    snapshot->Frames.resize(50000);
    project->Snapshots.Add(std::move(snapshot));
    const std::vector<uint8_t> bytes = Encode(*project, SoftwareVersion::Current);
    EXPECT_LT(bytes.size(), 100000u);
    auto decode = [&](uint64_t memory) {
        IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
        ProjectDeserializationContext context;
        context.LimitMemory(memory);
        ProjectEncoding::ReadStream(context, reader, result);
        return result;
    };
    // Three pictures of 1 << 22 bytes make 12582912; the frames are counted by their size in
    // memory.
    constexpr uint64_t pictures = 3 << 22, frames = 50000 * sizeof(Snapshot::Frame);
    // Twice the sum leaves room for everything else. The bare sum does not, and one byte less than
    // the pictures need fails on them alone.
    EXPECT_EQ(decode(2 * (pictures + frames)), LoadResult::Loaded);
    EXPECT_EQ(decode(pictures + frames), LoadResult::TooLarge);
    EXPECT_EQ(decode(pictures - 1), LoadResult::TooLarge);
}

TEST_F(ProjectFileTest, WhatIsBuiltFromNumbersTakesNoMoreMemoryThanThereIs) {
    // Saves without a limit and then loads with 32 MiB. Load is given no question about a copy, so
    // the result is that of the file itself.
    auto load = [&](Project& project, uint32_t version) {
        EXPECT_TRUE(ProjectFile::Save(project, path, version));
        ProjectDeserializationContext context;
        context.LimitMemory(32 << 20);
        ProjectFile::Load(context, path, result);
        return result;
    };
    for (bool areEqual : {true, false}) {
        auto project = MakeProject();
        for (int i = 0; i < 40; ++i) {
            auto hull = std::make_unique<Wizards::SphereHull>(project.get());
            hull->RotationSections.Load(64);
            hull->HeightRotationSections.Load(64);
            // Equal hulls fit the limit and hulls of 40 different widths do not, so equal shapes
            // must not be charged 40 times. For different ones the limit leaves about 838860 bytes
            // each.
            if (!areEqual) hull->Width.Load(float(i + 1));
            project->Objects.Add(std::move(hull));
        }
        const LoadResult expected = areEqual ? LoadResult::Loaded : LoadResult::TooLarge;
        EXPECT_EQ(load(*project, SoftwareVersion::Current), expected);
        EXPECT_EQ(load(*project, SoftwareVersion::TreeWriter), expected);
    }
    // The file stores little more than the number in both cases; what is built from it differs
    // greatly.
    for (int32_t cells : {100, 65535}) {
        auto project = MakeProject();
        auto lamp = std::make_unique<LightingFixture>(project.get());
        lamp->CellCount = cells;
        project->Objects.Add(std::move(lamp));
        EXPECT_EQ(load(*project, SoftwareVersion::Current), cells == 100 ? LoadResult::Loaded : LoadResult::TooLarge);
    }
}

TEST_F(ProjectFileTest, DamagedDataGivesAResultAndNoMore) {
    auto project = MakeProject();
    // A lift that goes with its group when something behind it in there can't be read, and somebody on it.
    auto group = std::make_unique<Group>(project.get());
    auto lift = std::make_unique<MotionFixture>(project.get(), MotionFixture::Types::Linear);
    auto rider = std::make_unique<Static>(project.get());
    // Set while the local pointer still owns the lift. The rider goes into the project before the
    // group, so its reference comes before the lift it names.
    rider->MotionFixture.Set(lift.get(), false);
    group->Members.Add(std::move(lift));
    group->Members.Add(std::make_unique<Static>(project.get()));
    project->Objects.Add(std::move(rider));
    project->Objects.Add(std::move(group));
    // Uncompressed, so that a checksum does not hide the damage.
    std::vector<uint8_t> bytes = Encode(*project, 2019000002);
    // No beginning of the data may pass for a whole project, not even an empty one.
    for (size_t length = 0; length < bytes.size(); length += 7) {
        EXPECT_FALSE(Decode({bytes.begin(), bytes.begin() + length}, result)) << length;
    }
    // Four bytes in steps of three overlap, so from the sixth byte on hardly anything is spared,
    // and a 32-bit count hit squarely becomes 4294967295.
    for (size_t at = 5; at + 4 <= bytes.size(); at += 3) {
        std::vector<uint8_t> damaged = bytes;
        std::fill_n(damaged.begin() + at, 4, 0xFF);
        // The outcome is not checked, as some fields accept any value; what counts is that reading
        // comes to an end.
        Decode(damaged, result);
    }
    // The reader has to use up the data exactly, so one byte left over counts as damage.
    bytes.push_back(0);
    EXPECT_FALSE(Decode(bytes, result)) << "a byte too many";
    EXPECT_EQ(result, LoadResult::Damaged);
}

} // namespace
} // namespace Model::Base
