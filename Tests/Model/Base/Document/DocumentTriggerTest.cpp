/*
 * Checks when a document trigger fires and which flag it passes. The fixture is its own handler:
 * it notes the flag and then runs react, which a test may set to write again or to fail. Tests
 * register the trigger after the fixture has inserted its node, so flags holds nothing from that
 * insertion.
 */
#include "Model/Base/Document/DocumentStructure.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

class Node final : public DocumentNode {
  public:
    explicit Node(Document* document)
        : DocumentNode(document, 0x990000) {}
    DocumentProperty<int32_t> Number{this, 0x990001};
};

class TriggerTest : public testing::Test, public DocumentTriggerHandler {
  protected:
    TriggerTest() {
        document.Attach(nullptr, false, false);
        nodes.Insert(std::make_unique<Node>(&document));
        node = nodes[0];
    }
    // Runs before the members go, so the trigger can't reach flags or react once they are
    // destroyed.
    ~TriggerTest() override { trigger->UnregisterAll(); }
    void TriggerFired(DocumentTrigger*, uint8_t flag) override {
        flags.push_back(flag);
        if (react) react();
    }

    Document document;
    DocumentNodeList<Node> nodes{&document, 0x60100};
    Node* node;
    static constexpr DocumentPropertiesTrigger::Property Watched[] = {{0, 0x990001}};
    Core::Types::Ref<DocumentTrigger> trigger = new DocumentPropertiesTrigger(this, Watched);
    std::vector<int> flags;
    std::function<void()> react;
};

TEST_F(TriggerTest, FiresOnceAtTheEndAndTellsUndoFromEdits) {
    trigger->Register(&document);
    {
        Document::WriteTransactionLock lock(&document);
        for (int i = 0; i < 3; ++i) node->Number.Set(i);
        EXPECT_TRUE(flags.empty());
    }
    document.GetUndo().Undo();
    // The 0 stands for the three edits together, the 1 for the undo.
    EXPECT_EQ(flags, (std::vector{0, 1}));
}

TEST_F(TriggerTest, AHandlerThatWritesFiresAgainOnlyForItsOwnChange) {
    trigger->Register(&document);
    // Set(1) fires, then the handler writes 2 and 3, each firing again; the third call finds 3 and
    // writes nothing.
    react = [this] {
        if (node->Number < 3) node->Number.Set(node->Number + 1, false);
    };
    node->Number.Set(1);
    EXPECT_EQ(node->Number, 3);
    EXPECT_EQ(flags.size(), 3u);
}

TEST_F(TriggerTest, UnregisteringKeepsAQueuedTriggerFromFiring) {
    trigger->Register(&document);
    // The write ends when the lock leaves scope, after react is set, so a trigger still queued
    // would fail the test.
    Document::WriteTransactionLock lock(&document);
    node->Number.Set(1);
    trigger->Unregister(&document);
    react = [] { FAIL(); };
}

} // namespace
} // namespace Model::Base
