/*
 * Reads and writes the drawing settings of a project. The order of the calls is the layout of the
 * record, so the constants have to stay where they are for the later fields to be found.
 */
#include "Model/Base/Views/RenderingSettings.h"

#include "Core/Process.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

void RenderingSettings::StreamFields(StreamArchive& archive) {
    // Settings of older programs lead the record.
    archive.Constant<uint32_t>(1);
    if (archive.Since(220000004)) {
        archive.Constant<uint8_t>(0);
        archive.Constant(1.0f);
    }
    if (archive.Since(240000017)) archive.Constant<uint32_t>(900);
    archive.Constant<uint32_t>(1);
    archive.Constant<uint32_t>(3);
    archive.Constant<uint32_t>(128);
    archive.Constant<uint8_t>(1);
    archive.Constant<uint8_t>(1);
    if (archive.Since(230000002)) archive.Constant<uint8_t>(1);
    if (archive.Since(230000011)) archive.Constant<uint8_t>(1);
    if (archive.Since(230000019)) archive.Constant<uint32_t>(2);

    archive(TimeFactor);
    if (archive.Since(2020000007)) {
        // The quality is stored along with the volume's serial number. Reading always consumes
        // both, but keeps the quality only if the number is this machine's.
        uint32_t thisMachine = Core::Process::GetVolumeSerialNumber(), machine = thisMachine;
        Qualities quality = Quality;
        // Changes just the copy that is written; the property keeps Offline.
        if (quality == Qualities::Offline) quality = Qualities::AutomaticBalanced;
        archive(machine);
        archive(quality);
        if (archive.IsReading() && machine == thisMachine) Quality.Load(quality);
    }
    archive.Since(2020000021, QualityInformation);
    archive.Since(2020000009, HeatMapBoundA);
    archive.Since(2020000009, HeatMapBoundB);
}

} // namespace Model::Base
