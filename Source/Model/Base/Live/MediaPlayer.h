#pragma once

#include "Model/Base/Live/MediaStreamBinding.h"
#include "Model/Base/Live/UniversePatchProperty.h"
#include "Model/Base/Live/UniversePatchable.h"
#include "Model/Base/Stored.h"
#include "Model/RealTime/Video.h"

namespace Model::Base {

/// Plays the files of its list as a media stream. A console can choose among the first eight and run them.
class MediaPlayer final : public Stored<MediaPlayer, ProjectItem>, public UniversePatchable {
  public:
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x330000;
    static constexpr uint32_t PlaylistProperty = 0x330001;
    static constexpr auto TreeName = u"VideoPlayer";

    class PlaylistEntry final : public ProjectItem {
      public:
        static constexpr uint32_t ClassCode = 0x3D0000;
        static constexpr uint32_t MediaFileProperty = 0x3D0001;
        explicit PlaylistEntry(Project* project, const String& mediaFile = String::Empty())
            : ProjectItem(project, ClassCode)
            , MediaFile(this, MediaFileProperty, mediaFile) {}
        DocumentProperty<String> MediaFile; ///< as the user chose it
    };
    /// Stored lists separate their files by it, so no file may have it in its path.
    static constexpr char16_t Separator = u'|';

    explicit MediaPlayer(Project* project)
        : Stored(project, ClassCode) {}

    DocumentNodeList<PlaylistEntry> Playlist{this, PlaylistProperty};
    UniversePatchProperty Patch{this, 0x330002, GetProject()};
    DocumentProperty<String> Name{this, 0x330003, String::Empty()}; ///< of the stream, too
    DocumentProperty<uint32_t> OutputResolution{this, 0x330004, 43u};
    DocumentProperty<uint32_t> ILDAFrameRate{this, 0x330005, 25u};

    /// One undo step. False for a path that couldn't be stored.
    bool AddFile(const String& path);
    void SelectPlaylistEntry(int32_t index);
    /// As the user wants it: with an address its levels say so, too, or files and looks would have another one.
    void PlayNow(int32_t index);
    /// What plays goes on, unless it is this one.
    void RemoveFile(int32_t index);
    int32_t GetSelectedPlaylistEntry() const { return selected_; } ///< -1 for none
    String GetPlaylistText() const;                                ///< as it is stored
    /// With which materials and lamps show what it plays.
    MediaStreamBinding GetBinding() const;

    /// Where the file is now: as it was stored, beside the project or beside the program. Null when it is in neither.
    static String ResolveMediaPath(const Project* project, const String& path);
    /// Once it is known where a project that was read lies, since its players may have looked beside it.
    static void FindFiles(Project& project);
    /// Before the project leaves its folder: what its players find beside it, they go on finding there.
    static void KeepFiles(Project& project);
    /// Without the patch. Its files are those that are found now, as they may lie beside the project.
    std::unique_ptr<MediaPlayer> CopyFor(Project* target) const;
    struct OutputSize {
        uint32_t code;
        RealTime::Video::Size size;
    };
    static std::span<const OutputSize> GetOutputSizes();
    /// 0 by 0 for codes that don't exist.
    static RealTime::Video::Size GetOutputSize(uint32_t code);

    void Attach(DocumentNode* parent, bool restoring, bool silent) override;
    void Detach(bool restoring) override;
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) override;
    void ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) override;

    Uuid GetPatchableIdentifier() const override { return GetIdentifier(); }
    UniversePatchProperty* GetPatchProperty() override { return &Patch; }
    void PrepareForPatch(DmxUniverse& universe, uint16_t channel) override;
    String GetManufacturer() const override;
    String GetModel() const override;
    Uuid GetPersonalityIdentifier() const override;
    uint32_t GetChannelCount() const override { return 2; }
    std::vector<ChannelDetail> GetChannelNames() const override;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);

  private:
    enum class Transport { None, Pause, Play, Restart, Stop };

    void RecordSelection();
    std::vector<uint8_t> GetLevels() const;
    void ApplyDmx();
    void Run(Transport transport);
    /// Empty when the list has none there.
    String GetSelectedFile() const;
    void PlaySelected();
    void SetPlaylistText(const String& text);

    Core::Types::Ref<RealTime::Video> video_;
    String streamName_; ///< which others know
    int32_t selected_ = -1;
    String playedFile_ = String::Empty(); ///< as the list names it
    Transport lastTransport_ = Transport::None;
    int32_t lastIndex_ = -1;
};

} // namespace Model::Base
