/*
 * Looks blocks up by name, walking the table given to SetTable until the entry without a name;
 * before that call every lookup gives null.
 */
#include "Core/Resources.h"

#include <cstring>

namespace Core {

namespace {
constinit const Resources::Entry* table = nullptr;
}

void Resources::SetTable(const Entry* newTable) {
    table = newTable;
}

const Resources::Entry* Resources::Find(const char* name) {
    if (!table || !name) return nullptr;
    for (const Entry* entry = table; entry->name; ++entry) {
        if (std::strcmp(entry->name, name) == 0) return entry;
    }
    return nullptr;
}

const Resources::Entry* Resources::FindByName(const Types::String& name) {
    // The converted name is a temporary that lasts until Find has returned.
    return Find(name.ToAscii().get());
}

} // namespace Core
