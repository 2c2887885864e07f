/*
 * Turns an embedded shader resource into text: finds it by name, inflates it and copies the result
 * into a string.
 */
#include "UI/Gx/Drawing/ShaderPack.h"

#include "Core/IO/StreamReader.h"
#include "Core/Log.h"
#include "Core/Resources.h"

namespace UI::Gx {

using Core::operator""_s;
using Core::Types::String;

std::optional<std::string> LoadShaderText(const std::string& resourceName) {
    const Core::Resources::Entry* entry = Core::Resources::Find(resourceName.c_str());
    if (!entry) {
        Core::Log(Core::LogLevel::Error, u"UI::Gx::LoadShaderText"_s,
                  String(u"Failed to find resource for '{0}'."_s).Arg(resourceName.c_str()));
        return std::nullopt;
    }
    Core::IO::MemoryStreamReader deflated(entry->AsBytes());
    Core::IO::InflateStreamReader reader(&deflated);
    Core::Types::Collections::ValBuffer<uint8_t> text;
    // The inflated data starts with the text's length in bytes. It is read before ReadBlock runs,
    // which then takes that many; a failed read gives null without a log.
    if (!reader.ReadBlock(text, reader.ReadUInt32())) return std::nullopt;
    return std::string(text.begin(), text.end());
}

} // namespace UI::Gx
