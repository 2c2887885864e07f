/*
 * Lets tests import models from memory by replacing the table of Core::Resources. The texts are
 * not copied and must outlive the object, and only one object may live at a time, since the
 * destructor clears the table for all.
 */
#pragma once

#include "Core/Resources.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

namespace Interoperability::WaveFront {

/// Puts models into the resource pack for as long as it lives.
class TestModels {
  public:
    struct Model {
        const char* name;
        const char* text;
    };
    explicit TestModels(std::initializer_list<Model> models) {
        for (const Model& model : models) {
            table_.push_back({model.name, std::strlen(model.text), reinterpret_cast<const unsigned char*>(model.text)});
        }
        // The empty entry ends the table. Its address is taken after this, as adding entries may
        // move them.
        table_.push_back({});
        Core::Resources::SetTable(table_.data());
    }
    TestModels(const TestModels&) = delete;
    ~TestModels() { Core::Resources::SetTable(nullptr); }

  private:
    std::vector<Core::Resources::Entry> table_;
};

} // namespace Interoperability::WaveFront
