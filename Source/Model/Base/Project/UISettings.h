#pragma once

#include "Model/Base/Archive.h"

namespace Model::Base {

/// The state of the user interface that a project carries with it: blocks of bytes by name, which the windows that
/// own them encode and read back. Not undoable, and nobody is told. Main thread only.
class UISettings final : public Core::IO::Streamable {
  public:
    using String = Core::Types::String;
    using Blob = Core::Types::Collections::ValBuffer<uint8_t>;

    /// Null when there is none. The first stored under a name wins; names are compared exactly.
    const Blob* GetBlob(const String& name) const;
    void SetBlob(const String& name, std::span<const uint8_t> bytes);

    struct WindowPlacement {
        Core::Types::Composite::Rect rectangle;
        uint8_t state = 0; ///< 0 normal, 1 maximised, 2 full screen
    };
    /// Where an item's window stood, if it was on this machine.
    bool GetWindowPlacement(const String& name, const Core::Types::Uuid& item, WindowPlacement& placement) const;
    void SetWindowPlacement(const String& name, const Core::Types::Uuid& item, const WindowPlacement& placement);

    bool WriteTo(Core::IO::StreamingContext* context, Core::IO::BlockTree* node) const override;
    bool ReadFrom(Core::IO::StreamingContext* context, const Core::IO::BlockTree* node) override;
    void StreamFields(StreamArchive& archive);

  private:
    struct Entry {
        String name;
        Blob bytes;
    };
    std::vector<Entry> entries_;
};

} // namespace Model::Base
