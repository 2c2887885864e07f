#pragma once

#include "Core/Types/ValBuffer.h"

namespace Core::Printing {

/// The printer and page that a user chose for a document, in the forms of two other platforms' print dialogs. Nothing
/// here reads them; they go back into the file as they came.
class PageSettings final : public IO::Streamable {
  public:
    Types::Collections::ValBuffer<uint8_t> windowsData;
    Types::Collections::ValBuffer<uint8_t> macData;

    bool WriteTo(IO::StreamingContext* context, IO::BlockTree* node) const override;
    bool ReadFrom(IO::StreamingContext* context, const IO::BlockTree* node) override;
};

} // namespace Core::Printing
