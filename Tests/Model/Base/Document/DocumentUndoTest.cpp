/*
 * Checks that undo and redo bring a document back exactly, with its items, values, references and
 * owned children. The small tests each follow one rule of the history: what makes a step, how
 * states are told apart, what counts as changed and how a drag is grouped. The last test makes
 * random edits, keeps a text of the document after each step and compares these texts while it
 * walks the history back and forth.
 */
#include "Core/Types/Random.h"
#include "Model/Base/Document/DocumentStructure.h"

#include <gtest/gtest.h>

#include <sstream>

namespace Model::Base {
namespace {

/// Has one property of each kind, and lists of its own kind.
class Item final : public DocumentNode {
  public:
    explicit Item(Document* document)
        : DocumentNode(document, 0x990000) {}
    DocumentProperty<int32_t> Number{this, 0x990001};
    DocumentNodeReferenceProperty<Item> Friend{this, 0x990002};
    DocumentNodeProperty<Item> Child{this, 0x990003};
    DocumentNodeList<Item> Items{this, 0x990004};
};

class TestDocument final : public Document {
  public:
    TestDocument() { Attach(nullptr, false, false); }
    // The body runs before Items is destroyed, so the history is emptied and the document detached
    // while the list still exists.
    ~TestDocument() override {
        GetUndo().Clear();
        Detach(true);
    }
    DocumentNodeList<Item> Items{this, 0x60100};

    // Writes the tree as text, so that two states can be compared as strings. A new item gives its
    // identifier followed by "0 - () []": number, friend, owned child and list. The identifier is
    // part of it, so an equal item under another identifier counts as a difference.
    std::string Describe() const {
        std::ostringstream text;
        for (Item* item : Items) Describe(text, item);
        return text.str();
    }

    /// Every item with the list it is in, or null for an owned child.
    using Found = std::vector<std::pair<Item*, DocumentNodeList<Item>*>>;
    Found FindAll() {
        Found found;
        FindAll(Items, found);
        return found;
    }

  private:
    static void FindAll(DocumentNodeList<Item>& items, Found& found) {
        for (Item* item : items) {
            found.emplace_back(item, &items);
            FindAll(item->Items, found);
            if (!item->Child) continue;
            found.emplace_back(item->Child.Get(), nullptr);
            FindAll(item->Child->Items, found);
        }
    }
    static std::string NameOf(const Item* item) { return item ? item->GetIdentifier().ToString().ToNative() : "-"; }
    // Follows Child and Items down but only names the friend, since friends may point in a circle
    // or at the item itself and the recursion would not end.
    static void Describe(std::ostringstream& text, const Item* item) {
        EXPECT_TRUE(item->IsAttached());
        text << NameOf(item) << ' ' << item->Number << ' ' << NameOf(item->Friend.Get()) << " (";
        if (item->Child) Describe(text, item->Child.Get());
        text << ") [";
        for (Item* child : item->Items) Describe(text, child);
        text << "]\n";
    }
};

class DocumentUndoTest : public testing::Test {
  protected:
    Item* AddItem() {
        document.Items.Insert(std::make_unique<Item>(&document));
        return document.Items[document.Items.GetCount() - 1];
    }
    TestDocument document;
    DocumentUndo& undo = document.GetUndo();
};

TEST_F(DocumentUndoTest, OneTransactionIsOneStep) {
    Item* item = AddItem();
    {
        Document::WriteTransactionLock lock(&document);
        item->Number.Set(1);
        item->Number.Set(2);
    }
    // One step comes from AddItem and one from the whole transaction, although that sets the
    // number twice.
    EXPECT_EQ(undo.GetUndoCount(), 2u);
    undo.Undo();
    EXPECT_EQ(item->Number, 0);
    undo.Redo();
    EXPECT_EQ(item->Number, 2);
    EXPECT_EQ(undo.GetRedoCount(), 0u);
}

TEST_F(DocumentUndoTest, KnowsAnEarlierStateAgain) {
    Item* item = AddItem();
    uint64_t saved = undo.GetState();
    item->Number.Set(1);
    EXPECT_NE(undo.GetState(), saved);
    undo.Undo();
    EXPECT_EQ(undo.GetState(), saved);
    item->Number.Set(2); // as many steps as before, but another document
    uint64_t second = undo.GetState();
    undo.Undo();
    // The first undo returns to the saved state, this one also takes back the insertion of the
    // item.
    undo.Undo();
    EXPECT_NE(undo.GetState(), saved);
    undo.Redo();
    EXPECT_EQ(undo.GetState(), saved);
    undo.Redo();
    EXPECT_EQ(undo.GetState(), second);
}

TEST_F(DocumentUndoTest, KnowsWhatHasToBeSaved) {
    Item* item = AddItem();
    undo.SetSaved();
    item->Number.Set(1);
    EXPECT_TRUE(undo.IsChanged());
    undo.Undo();
    EXPECT_FALSE(undo.IsChanged());

    // What makes no step can't be undone either.
    item->Number.Set(2);
    // The undo below takes back the 2 but not this mark, so the document stays changed until
    // SetSaved.
    undo.MarkChanged();
    undo.Undo();
    EXPECT_TRUE(undo.IsChanged());
    undo.SetSaved();
    EXPECT_FALSE(undo.IsChanged());
}

TEST_F(DocumentUndoTest, RemovalTakesReferencesAlongAndBringsThemBack) {
    Item* target = AddItem();
    Item* item = AddItem();
    item->Friend.Set(target);
    document.Items.Remove(target);
    EXPECT_EQ(item->Friend.Get(), nullptr);
    // The removal and the cleared reference are one step. The second round repeats it on a target
    // that has already been brought back once, and it must still be the same object.
    for (int round = 0; round < 2; ++round) {
        undo.Undo();
        EXPECT_EQ(item->Friend.Get(), target);
        EXPECT_EQ(document.Items[0], target);
        undo.Redo();
        EXPECT_EQ(item->Friend.Get(), nullptr);
    }
}

TEST_F(DocumentUndoTest, OtherEditsDuringADragDoNotEndIt) {
    Item* item = AddItem();
    item->Number.Set(5);
    document.BeginWrite(Document::BeginMode::NewGroup);
    // Leaves an empty group open, which the writes with ContinueGroup join later.
    document.EndWrite(Document::EndMode::KeepGroupOpen);
    // Live data and selections come in between.
    document.BeginWrite(Document::BeginMode::NewGroup);
    document.EndWrite(Document::EndMode::Commit);
    for (int position : {6, 7}) {
        document.BeginWrite(Document::BeginMode::ContinueGroup);
        item->Number.Set(position);
        document.EndWrite(Document::EndMode::KeepGroupOpen);
    }
    // Makes no change itself, but rolls back the whole open group: the number goes from 7 to 5,
    // not to 6.
    document.BeginWrite(Document::BeginMode::ContinueGroup);
    document.EndWrite(Document::EndMode::RollBack);
    EXPECT_EQ(item->Number, 5);
    undo.Undo();
    EXPECT_EQ(item->Number, 0) << "the edit before the drag must still be there to undo";
}

TEST_F(DocumentUndoTest, EditsThatLeaveNoStepMayDeleteWhatStepsName) {
    Item* item = AddItem();
    item->Child.Set(std::make_unique<Item>(&document));
    item->Child->Number.Set(3);
    // Removes the child without a step, while the steps that set it and its number remain in the
    // history. The loops below then have to get over them in both directions; the test passes if
    // they end without a crash.
    item->Child.Clear(false);
    document.Items.Clear();
    while (undo.GetUndoCount()) undo.Undo();
    while (undo.GetRedoCount()) undo.Redo();
}

// Random edits of every kind; each committed state must come back exactly on the way to the start and forth again.
TEST_F(DocumentUndoTest, EveryStateComesBack) {
    // Fixed seeds make each run repeat the same edits, and the messages name the seed that failed.
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        TestDocument document;
        DocumentUndo& undo = document.GetUndo();
        Core::Types::Random random(seed);
        // states[i] is the document after i steps, starting with the empty one at 0, so there is
        // one more state than there are steps.
        std::vector<std::string> states{document.Describe()};
        for (int edit = 0; edit < 40; ++edit) {
            TestDocument::Found items = document.FindAll();
            auto pick = [&] { return items[random.Next() % items.size()]; };
            document.BeginWrite(Document::BeginMode::NewGroup);
            for (uint32_t i = random.Next() % 3 + 1; i; --i) {
                // An empty document offers nothing to pick, and the remainder by a size of 0 must
                // not be taken. The null item leads to case 0, which inserts one.
                auto [item, list] = items.empty() ? std::pair<Item*, DocumentNodeList<Item>*>() : pick();
                switch (item ? random.Next() % 6 : 0) {
                case 0:
                    document.Items.Insert(std::make_unique<Item>(&document));
                    break;
                case 1:
                    item->Number.Set(int32_t(random.Next() % 100));
                    break;
                case 2:
                    item->Friend.Set(pick().first);
                    break;
                case 3:
                    item->Items.Insert(std::make_unique<Item>(&document));
                    break;
                case 4:
                    item->Child.Set(random.Next() % 2 ? std::make_unique<Item>(&document) : nullptr);
                    break;
                case 5:
                    // An owned child is in no list, so it can be neither removed from one nor
                    // moved.
                    if (!list) break;
                    // Items of the document's own list are always removed. Others are removed or
                    // moved up to that list, about half each.
                    random.Next() % 2 || list == &document.Items ? (void)list->Remove(item)
                                                                 : document.Items.MoveHere(item, *list);
                    break;
                }
                // What was picked may be gone now.
                items = document.FindAll();
            }
            // About one write in eight is rolled back, which must undo its one to three changes
            // together and leave the last noted state.
            bool rollBack = random.Next() % 8 == 0;
            document.EndWrite(rollBack ? Document::EndMode::RollBack : Document::EndMode::Commit);
            if (rollBack) {
                ASSERT_EQ(document.Describe(), states.back()) << "seed " << seed;
            } else if (undo.GetUndoCount() == states.size()) {
                // Only an edit that made a step gets here: with one state noted, the first step
                // raises the count to 1, which equals the size. An edit that changed nothing
                // leaves it at 0 and adds no state.
                states.push_back(document.Describe());
            }
        }
        // The second round undoes steps that have already been redone, and its first check covers
        // the last state, which the redo loop doesn't compare.
        for (int round = 0; round < 2; ++round) {
            for (size_t i = states.size() - 1; i > 0; --i) {
                ASSERT_EQ(document.Describe(), states[i]) << "seed " << seed << ", undoing step " << i;
                undo.Undo();
            }
            // Starts at state 0, where the loop above ended without comparing it.
            for (size_t i = 0; i + 1 < states.size(); ++i) {
                ASSERT_EQ(document.Describe(), states[i]) << "seed " << seed << ", redoing step " << i;
                undo.Redo();
            }
        }
    }
}

} // namespace
} // namespace Model::Base
