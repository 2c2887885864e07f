#pragma once

#include "Model/Base/Object.h"

namespace UI::Gx {

/// The objects that a picking pass has drawn. Each pixel holds its object's number; 0 is nothing.
struct ObjectPicks {
    /// The numbers and 0 fill a map of 512 x 512.
    static constexpr uint32_t MapWidth = 512, MaximumCount = MapWidth * MapWidth - 1;

    std::vector<Model::Base::Object*> objects;
    /// Of a rectangle selection: those for which no pixel has to be looked at.
    std::vector<Model::Base::Object*> whollyInside;

    /// The parts of an object follow each other and share its number. 0 when there are too many.
    uint32_t GetNumber(Model::Base::Object& object) {
        if (objects.empty() || objects.back() != &object) {
            if (objects.size() == MaximumCount) return 0;
            objects.push_back(&object);
        }
        return uint32_t(objects.size());
    }
    Model::Base::Object* Find(uint32_t number) const {
        return number >= 1 && number <= objects.size() ? objects[number - 1] : nullptr;
    }
};

} // namespace UI::Gx
