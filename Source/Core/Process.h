#pragma once

#include "Core/Types/String.h"

namespace Core {

/// Base of the application object: what the program's entry calls, and what every part may ask about the process.
class Process {
  public:
    using String = Types::String;

    /// The first one becomes the current process.
    Process();
    Process(const Process&) = delete;
    virtual ~Process();
    static Process* GetCurrent();

    /// Called once, with the project to open or the null string.
    virtual void Start(int32_t showCommand, const String& projectPath) {}
    /// Another instance asks this one to come to the front.
    virtual void Activate() {}
    /// Another instance passes on a file to open.
    virtual void OpenDocument(const String& path) {}
    /// The main loop has ended.
    virtual void Shutdown() {}

    /// The program's own folder unless set.
    String GetApplicationDirectory() const;
    void SetApplicationDirectory(const String& directory) { applicationDirectory_ = directory; }

    /// The program's file; null when unknown.
    static String GetModuleFileName();
    /// A number of this machine, for stored values that apply only where they were stored; 0 when there is none.
    static uint32_t GetVolumeSerialNumber();

  private:
    String applicationDirectory_;
};

} // namespace Core
