/*
 * Stores pictures in two forms, as a node of a block tree and as a record in a stream, and reads
 * them back. Both writers take their bytes from GetStoredFile. ReadTree accepts raw pixels, a
 * compact encoding or an encoded file, in that order of preference, and has the pixels ready when
 * it returns. ReadStream leaves decoding to DecodeLater, so its picture may still be a
 * placeholder.
 */
#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Imaging/Image.h"
#include "Core/Imaging/Png.h"

#include <bit>

namespace Core::Imaging {

namespace {

// Leads each record. ReadStream fails the context on any other number before it reads further.
constexpr uint32_t StreamVersion = 1;

/// What a stored picture holds: the file that it came from, else a PNG, for which the caller lends the room. Empty when
/// it can't be encoded.
std::span<const uint8_t> GetStoredFile(const Image& image, Types::Collections::ValBuffer<uint8_t>& png) {
    // The result points into the picture or into png, so both must outlive its use.
    if (!image.GetSourceBytes().empty()) return image.GetSourceBytes();
    if (!Png::Encode(image, png)) return {};
    return png.AsSpan();
}

} // namespace

IO::BlockTree* Image::WriteTree(IO::StreamingContext& context, IO::BlockTree* parent, const String& name) const {
    IO::BlockTree* node = IO::BlockTree::Create(name, parent);
    ValBuffer<uint8_t> png;
    std::span<const uint8_t> file = GetStoredFile(*this, png);
    if (file.empty()) context.SetFailed();
    node->PutUuid(&context, u"I"_s, identifier_);
    node->PutUInt32(&context, u"W"_s, width_);
    node->PutUInt32(&context, u"H"_s, height_);
    node->PutBool(&context, u"A"_s, hasAlpha_);
    node->PutData(&context, u"SD"_s, file.data(), uint32_t(file.size()));
    // A failure from before this call counts too, as the flag is never cleared, and then the new
    // node is deleted as well.
    if (!context.HasFailed()) return node;
    delete node;
    return nullptr;
}

Types::Ref<Image> Image::ReadTree(IO::StreamingContext& context, const IO::BlockTree& node,
                                  const String& expectedName) {
    if (!(node.GetName() == expectedName)) return nullptr;
    Uuid identifier;
    uint32_t width = 0, height = 0;
    bool hasAlpha = false;
    bool hasIdentifier = node.GetUuid(&context, u"I"_s, identifier);
    bool hasWidth = node.GetUInt32(&context, u"W"_s, width);
    // The height is asked for first, so both reads take place even when the width is missing.
    bool hasSize = node.GetUInt32(&context, u"H"_s, height) && hasWidth;
    node.GetBool(&context, u"A"_s, hasAlpha);
    if (!hasSize) return nullptr;

    auto createFor = [&](std::span<const std::byte> bytes) {
        // Without a stored identifier one is made from the data, so the same node gets the same
        // one each time. Memory is counted before any pixel is written, while the allocation is
        // still cheap.
        auto created = Create(hasIdentifier ? identifier : IdentifierForData(bytes, hasAlpha), width, height, false);
        return created && created->CountMemory(context) ? created : nullptr;
    };
    Ref<Image> image;
    if (const IO::BlockTree* raw = node.FindChild(u"RGBA"_s)) {
        std::span<const std::byte> bytes = raw->GetData();
        // The fill loop reads 4 bytes a pixel, so the size must match exactly. The product can
        // wrap, as 2^31 by 2^31 by 4 gives 0, but Create refuses such sizes by their pixel count.
        if (bytes.size() == uint64_t(width) * height * 4) image = createFor(bytes);
        if (image) {
            auto* rgba = reinterpret_cast<const uint8_t*>(bytes.data());
            for (Color& pixel : image->GetPixels()) {
                pixel = Color(rgba[0], rgba[1], rgba[2], rgba[3]);
                rgba += 4;
            }
        }
    } else if (const IO::BlockTree* compact = node.FindChild(u"CD"_s)) {
        std::span<const std::byte> bytes = compact->GetData();
        uint32_t type = 0;
        // Empty data is refused here because DecompressPalette reads its first byte without a
        // check.
        if (node.GetUInt32(&context, u"CT"_s, type) && !bytes.empty()) image = createFor(bytes);
        if (image && !image->Decompress(type, bytes)) image = nullptr;
    } else if (const IO::BlockTree* encoded = hasIdentifier ? node.FindChild(u"SD"_s) : nullptr) {
        ValBuffer<uint8_t> file;
        file.AppendRange(reinterpret_cast<const uint8_t*>(encoded->GetData().data()), encoded->GetSize());
        // The picture takes its size from the file; the stored width and height only had to be
        // present.
        image = DecodeAndKeep(identifier, std::move(file), hasAlpha, &context);
    } else {
        return nullptr;
    }
    // Reached only when one of the three forms was found, so no picture now means bad data or too
    // little memory, not an absent picture.
    if (!image) context.SetFailed();
    return image;
}

bool Image::WriteStream(IO::StreamWriter& writer) const {
    ValBuffer<uint8_t> png;
    std::span<const uint8_t> file = GetStoredFile(*this, png);
    // Returns before the first field, so a picture that can't be encoded leaves no partial record.
    if (file.empty()) return false;
    writer.WriteValue(StreamVersion);
    writer.WriteUuid(identifier_);
    writer.WriteValue(uint8_t(hasAlpha_));
    // The length before compression. ReadStream takes the fields in this same order.
    writer.WriteValue(uint32_t(file.size()));
    return writer.WriteCompressed(file.data(), uint32_t(file.size()));
}

Types::Ref<Image> Image::ReadStream(IO::StreamingContext& context, IO::StreamReader& reader, Uuid* identifier) {
    if (reader.ReadUInt32() != StreamVersion) {
        context.SetFailed();
        return nullptr;
    }
    Uuid ownIdentifier = reader.ReadUuid();
    // Delivered before the block is read, so the caller has it even if that fails; after a wrong
    // version it stays untouched.
    if (identifier) *identifier = ownIdentifier;
    bool withAlpha = reader.ReadValue<bool>();
    uint32_t length = reader.ReadUInt32();
    ValBuffer<uint8_t> file;
    if (!reader.ReadBlock(file, length)) {
        context.SetFailed();
        return nullptr;
    }
    // Null for data that is neither PNG nor JPEG, without failing the context.
    return DecodeLater(context, ownIdentifier, std::move(file), withAlpha);
}

bool Image::Decompress(uint32_t type, std::span<const std::byte> bytes) {
    switch (type) {
    case 1:
        return DecompressPalette(bytes);
    case 100:
        DecompressRuns(bytes);
        return true;
    default:
        return false;
    }
}

bool Image::DecompressPalette(std::span<const std::byte> bytes) {
    auto* at = reinterpret_cast<const uint8_t*>(bytes.data());
    uint32_t colours = at[0] ? at[0] : 256;
    // Entries take 4 bytes, of which three are used: with 3 colours the indices start at byte 13.
    size_t start = 1 + size_t(colours) * 4;
    if (bytes.size() < start) return false;

    // An index has as many bits as the number of colours, so 256 colours take 9.
    const uint32_t bits = uint32_t(std::bit_width(colours));
    // Indices are packed from the top bit down. With 3 colours they have 2 bits, so the byte 0x1B
    // holds 0, 1, 2 and 3, and the last wraps to colour 0.
    uint32_t window = 0, available = 0;
    size_t next = start;
    for (Color& pixel : GetPixels()) {
        for (; available < bits; available += 8) {
            // Data that ends early is accepted, and the remaining pixels keep the zeros from
            // Create.
            if (next == bytes.size()) return true;
            window = window << 8 | at[next++];
        }
        available -= bits;
        // The remainder keeps the index inside the palette, whose full length was checked above.
        uint32_t index = (window >> available & ((1u << bits) - 1) & 0xFF) % colours;
        const uint8_t* colour = at + 1 + index * 4;
        pixel = Color(colour[0], colour[1], colour[2]);
    }
    return true;
}

void Image::DecompressRuns(std::span<const std::byte> bytes) {
    auto* at = reinterpret_cast<const uint8_t*>(bytes.data());
    size_t remaining = bytes.size();
    std::span<Color> pixels = GetPixels();
    // What a run paints when no colour came before it.
    Color colour = Color::Black();
    // A first byte of 0 repeats the last colour; two announce a colour that begins with 0 itself.
    while (remaining >= 2 && !pixels.empty()) {
        size_t count = 1;
        // Bytes 10 20 30 0 5 give one pixel and five more like it; 0 0 0 7 9 gives one pixel of
        // red 0, green 7, blue 9.
        bool repeats = at[0] == 0 && at[1] != 0;
        if (repeats) {
            // Cut to the pixels that are left, as first() may not go beyond them.
            count = std::min<size_t>(at[1], pixels.size());
            at += 2, remaining -= 2;
        } else {
            if (at[0] == 0) at += 2, remaining -= 2;
            if (remaining < 3) break;
            colour = Color(at[0], at[1], at[2]);
            at += 3, remaining -= 3;
        }
        std::ranges::fill(pixels.first(count), colour);
        pixels = pixels.subspan(count);
    }
}

} // namespace Core::Imaging
