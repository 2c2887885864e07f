/*
 * Packs half-float pixels into a ZIP-compressed EXR in memory, then writes the finished bytes to
 * the path in one call. An exception from the library or a size beyond 32 bits comes back as
 * false.
 */
#include "Core/Imaging/ExrWriter.h"

#include "Core/IO/File.h"

#include <ImfChannelList.h>
#include <ImfFrameBuffer.h>
#include <ImfOutputFile.h>
#include <ImfStandardAttributes.h>
#include <ImfStdIO.h>

namespace Core::Imaging {

bool ExrWriter::Write(const Types::String& path, const uint16_t* pixels, uint32_t width, uint32_t height) {
    try {
        Imf::Header header(int(width), int(height), 1, Imath::V2f(0, 0), 1, Imf::INCREASING_Y, Imf::ZIP_COMPRESSION);
        Imf::addChromaticities(
            header, Imf::Chromaticities({0.713f, 0.293f}, {0.165f, 0.830f}, {0.128f, 0.044f}, {0.32168f, 0.33767f}));
        Imf::FrameBuffer frame;
        char* base = reinterpret_cast<char*>(const_cast<uint16_t*>(pixels));
        // A pixel is four halves, so the slices step 8 bytes and begin at bytes 0, 2 and 4.
        for (const char* name : {"R", "G", "B"}) {
            header.channels().insert(name, Imf::Channel(Imf::HALF));
            frame.insert(name, Imf::Slice(Imf::HALF, base, 8, size_t(width) * 8));
            base += 2;
        }
        Imf::StdOSStream stream;
        {
            // The destructor completes the table of row offsets, so this block ends before the
            // bytes are taken.
            Imf::OutputFile file(stream, header);
            file.setFrameBuffer(frame);
            file.writePixels(int(height));
        }
        std::string bytes = stream.str();
        return bytes.size() <= 0xFFFFFFFF && IO::File(path).Write(bytes.data(), uint32_t(bytes.size()));
    } catch (const std::exception&) {
        return false;
    }
}

} // namespace Core::Imaging
