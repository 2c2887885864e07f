/*
 * Containers for pointers, and one for plain values, that differ in what stays put when they
 * change: nodes in the linked lists, indices in the slot table, the spare room in the gap array.
 * PtrList and RefList link their nodes by hand and unlink a node before its item is deleted or
 * released, so a destructor that reaches back finds a working list. PtrArrayList leaves ownership
 * to its entries. ValPtrMap is a PtrList of pairs searched from the back, and List keeps mixed
 * objects with a flag for the borrowed ones. Sorting is stable wherever it is offered.
 */
#pragma once

#include "Core/Types/ValBuffer.h"

#include <cassert>
#include <iterator>
#include <memory>
#include <vector>

// Owning containers keep, beside the typed pointer, the item as Destructable* and delete through that; an item added
// without it is only referred to. None of them locks anything, and a null item is never added.
namespace Core::Types::Collections {

/// A doubly linked list whose nodes keep their address, so that a node names an element.
template<class T>
class PtrList final : public ReferenceCounted {
  public:
    class Node {
      public:
        T* GetItem() const { return item_; }
        Node* GetNext() const { return next_; }
        Node* GetPrevious() const { return previous_; }

      private:
        friend class PtrList;
        Node* previous_ = nullptr;
        Node* next_ = nullptr;
        T* item_ = nullptr;
        // Null for an item that is only referred to. It may be another object than item_, one that
        // keeps the item alive.
        Destructable* owned_ = nullptr;
    };

    /// Yields T*. The current node may be removed inside the loop, its successor may not.
    class Iterator {
      public:
        explicit Iterator(Node* node)
            : node_(node)
            , next_(node ? node->GetNext() : nullptr) {}
        T* operator*() const { return node_->GetItem(); }
        Iterator& operator++() { return *this = Iterator(next_); }
        bool operator==(const Iterator& other) const { return node_ == other.node_; }

      private:
        Node* node_;
        // Read ahead, since the current node may be gone by the time ++ runs.
        Node* next_;
    };

    PtrList() = default;
    PtrList(const PtrList& other)
        : ReferenceCounted(other) {
        CopyFrom(other);
    }
    ~PtrList() override { RemoveAll(); }
    PtrList& operator=(const PtrList& other) {
        // Assigning a list to itself would empty it before anything could be copied.
        if (this != &other) {
            RemoveAll();
            CopyFrom(other);
        }
        return *this;
    }

    int32_t GetCount() const { return count_; }
    bool IsEmpty() const { return count_ == 0; }
    Node* GetFirst() const { return first_; }
    Node* GetLast() const { return last_; }
    Iterator begin() const { return Iterator(first_); }
    Iterator end() const { return Iterator(nullptr); }

    Node* Append(T* item, Destructable* owner) { return Insert(item, owner, nullptr); }
    // Needs a T that converts to Destructable. For other types the owner is passed separately, or
    // the item stays unowned.
    Node* Append(T* item) { return Insert(item, item, nullptr); }
    Node* Append(std::unique_ptr<T> item) { return Append(item.release()); }
    Node* AppendUnowned(T* item) { return Insert(item, nullptr, nullptr); }
    Node* AddLast(T* item) { return Append(item); }
    // In an empty list first_ is null, which Insert takes to mean the end, so the first item needs
    // no special case.
    Node* AddFirst(T* item) { return Insert(item, item, first_); }

    /// The node's owned item is deleted last, when the list is whole again.
    void Remove(Node* node) {
        // Unlink deletes the node, so the owner has to be read before.
        Destructable* owned = node->owned_;
        Unlink(node);
        delete owned;
    }

    /// Takes the node out and hands its item back undeleted.
    T* Take(Node* node) {
        // Nothing is deleted but the node, so whoever takes an owned item has to see to its
        // deletion from now on.
        T* item = node->item_;
        Unlink(node);
        return item;
    }

    // Goes through the nodes from the front. No node holds a null item, so looking for null gives
    // null; ValPtrMap::Remove relies on that.
    Node* Find(const T* item) const {
        Node* node = first_;
        while (node && node->item_ != item) node = node->next_;
        return node;
    }
    // Of an item that was added several times, only the first node goes.
    bool RemoveItem(const T* item) {
        Node* node = Find(item);
        if (node) Remove(node);
        return node != nullptr;
    }

    void RemoveAll() {
        while (first_) Remove(first_);
    }

    // Only the links are rewritten, so node pointers held elsewhere still name the same elements,
    // and items that compare equal keep their order.
    void Sort(const Comparer<T>& comparer) {
        std::vector<Node*> nodes;
        for (Node* node = first_; node; node = node->next_) nodes.push_back(node);
        std::stable_sort(nodes.begin(), nodes.end(),
                         [&](Node* a, Node* b) { return comparer.Compare(a->item_, b->item_) < 0; });
        // Link takes last_ as the predecessor, so the list has to look empty before the first node
        // goes back in. It doesn't touch count_, which therefore stays right.
        first_ = last_ = nullptr;
        for (Node* node : nodes) Link(node, nullptr);
    }

  private:
    // Every addition ends up here. `before` is the node that will follow the new one, null for the
    // end of the list. A null item gets no node and isn't counted.
    Node* Insert(T* item, Destructable* owner, Node* before) {
        if (!item) return nullptr;
        Node* node = new Node;
        node->item_ = item;
        node->owned_ = owner;
        Link(node, before);
        ++count_;
        return node;
    }

    // Sets the node's own links first and then those of its neighbours. With A and C in the list
    // and `before` = C, B gets A as previous and C as next, then A's next and C's previous become
    // B. Where a neighbour is absent, first_ or last_ is set instead.
    void Link(Node* node, Node* before) {
        node->next_ = before;
        node->previous_ = before ? before->previous_ : last_;
        (node->previous_ ? node->previous_->next_ : first_) = node;
        (before ? before->previous_ : last_) = node;
    }

    // Joins the two neighbours, or moves first_ or last_ where there is none, and deletes the
    // node. The item is left alone: Remove and Take differ in what they do with it.
    void Unlink(Node* node) {
        (node->previous_ ? node->previous_->next_ : first_) = node->next_;
        (node->next_ ? node->next_->previous_ : last_) = node->previous_;
        --count_;
        delete node;
    }

    /// Owned items are copied, others referred to again.
    void CopyFrom(const PtrList& other) {
        for (Node* node = other.first_; node; node = node->next_) {
            if (!node->owned_) {
                AppendUnowned(node->item_);
            } else if constexpr (std::is_copy_constructible_v<T> && std::is_base_of_v<Destructable, T>) {
                // In the new list the copy is its own owner, even where a different object owned
                // the original.
                Append(new T(*node->item_));
            } else {
                // Reached when T can't be copied or isn't Destructable itself, in which case there
                // is nothing to delete a copy through.
                assert(!"items that own something else can't be copied");
            }
        }
    }

    int32_t count_ = 0;
    Node* first_ = nullptr;
    Node* last_ = nullptr;
};

/// A doubly linked list that holds one reference to each item.
template<class T>
class RefList final : public ReferenceCounted {
  public:
    class Node {
      public:
        T* GetItem() const { return item_.Get(); }
        Node* GetNext() const { return next_; }
        Node* GetPrevious() const { return previous_; }

      private:
        friend class RefList;
        Node* previous_ = nullptr;
        Node* next_ = nullptr;
        Ref<T> item_;
    };

    /// Keeps the current item alive. The loop may remove the current node, but not the one after it.
    class Iterator {
      public:
        explicit Iterator(const RefList& list) { MoveTo(list.first_); }
        T* GetItem() const { return item_.Get(); }
        Node* GetNode() const { return node_; }
        void Next() { MoveTo(next_); }

        // For range-based loops.
        explicit Iterator(Node* node) { MoveTo(node); }
        T* operator*() const { return item_.Get(); }
        Iterator& operator++() {
            Next();
            return *this;
        }
        // Only the position counts, so the end is simply a null node.
        bool operator==(const Iterator& other) const { return node_ == other.node_; }

      private:
        // Takes a reference to the item and reads the successor at once, while the node certainly
        // exists. Null makes the end iterator.
        void MoveTo(Node* node) {
            node_ = node;
            item_ = node ? node->item_ : Ref<T>();
            next_ = node ? node->next_ : nullptr;
        }
        Node* node_ = nullptr;
        Ref<T> item_;
        Node* next_ = nullptr;
    };

    RefList() = default;
    RefList(const RefList& other)
        : ReferenceCounted(other) {
        for (T* item : other) Append(item);
    }
    RefList& operator=(const RefList& other) {
        if (this != &other) {
            RemoveAll();
            for (T* item : other) Append(item);
        }
        return *this;
    }
    ~RefList() override { RemoveAll(); }

    int32_t GetCount() const { return count_; }
    bool IsEmpty() const { return count_ == 0; }
    Node* GetFirst() const { return first_; }
    Node* GetLast() const { return last_; }
    Iterator begin() const { return Iterator(first_); }
    Iterator end() const { return Iterator(nullptr); }

    Node* Append(Ref<T> item) {
        // A null reference adds nothing and gives no node.
        if (!item) return nullptr;
        Node* node = new Node;
        node->item_ = std::move(item);
        node->previous_ = last_;
        (last_ ? last_->next_ : first_) = node;
        last_ = node;
        ++count_;
        return node;
    }

    void Remove(Node* node) {
        (node->previous_ ? node->previous_->next_ : first_) = node->next_;
        (node->next_ ? node->next_->previous_ : last_) = node->previous_;
        --count_;
        // Held until the function returns. If this is the last reference, the item's destructor
        // runs when the node is gone and the list is whole again.
        Ref<T> item = std::move(node->item_);
        delete node;
    }

    bool RemoveItem(const T* item) {
        Node* node = first_;
        while (node && node->item_.Get() != item) node = node->next_;
        if (node) Remove(node);
        return node != nullptr;
    }

    void RemoveAll() {
        while (first_) Remove(first_);
    }

  private:
    int32_t count_ = 0;
    Node* first_ = nullptr;
    Node* last_ = nullptr;
};

/// An array of pointers that owns those items that were added with an owner.
template<class T>
class PtrArrayList final : public ReferenceCounted {
  public:
    // Can be moved but not copied, so that two entries never delete the same owner. An entry that
    // was moved from holds nulls and deletes nothing.
    class Entry {
      public:
        Entry() = default;
        Entry(T* item, Destructable* owner)
            : item_(item)
            , owner_(owner) {}
        // The members start out null, so the assignment finds no old owner to delete.
        Entry(Entry&& other) noexcept { *this = std::move(other); }
        Entry& operator=(Entry&& other) noexcept {
            Destructable* old = owner_;
            item_ = std::exchange(other.item_, nullptr);
            owner_ = std::exchange(other.owner_, nullptr);
            // The old owner goes last, when both entries have their new contents. When an entry is
            // moved onto itself the exchanges put the same owner back, and this test keeps it from
            // being deleted.
            if (old != owner_) delete old;
            return *this;
        }
        ~Entry() { delete owner_; }
        T* GetItem() const { return item_; }

      private:
        friend class PtrArrayList;
        T* item_ = nullptr;
        Destructable* owner_ = nullptr;
    };

    uint32_t GetCount() const { return entries_.GetCount(); }
    bool IsEmpty() const { return entries_.IsEmpty(); }
    T* operator[](size_t index) const { return entries_[index].item_; }
    T* GetItem(size_t index) const { return entries_[index].item_; }

    void Append(T* item, Destructable* owner) {
        // A null item makes no entry, and an owner passed with it stays with the caller.
        if (item) entries_.Append(Entry(item, owner));
    }
    void Append(T* item) { Append(item, item); }
    void Append(std::unique_ptr<T> item) { Append(item.release()); }
    void AppendUnowned(T* item) { Append(item, nullptr); }

    /// Takes the entry out and hands the item back undeleted.
    T* RemoveAt(uint32_t index) {
        T* item = entries_[index].item_;
        // Otherwise the entry would delete the owner on leaving the array, and the caller would
        // get a dead item.
        entries_[index].owner_ = nullptr;
        entries_.RemoveAt(index);
        return item;
    }

    /// The item goes last, when the list is whole again.
    void DeleteAt(uint32_t index) {
        Destructable* owner = std::exchange(entries_[index].owner_, nullptr);
        entries_.RemoveAt(index);
        delete owner;
    }

    static constexpr uint32_t NotFound = 0xFFFFFFFF;
    uint32_t Find(const T* item) const {
        for (uint32_t i = 0; i < GetCount(); ++i) {
            if (entries_[i].item_ == item) return i;
        }
        return NotFound;
    }

    void Sort(const Comparer<T>& comparer) {
        std::stable_sort(entries_.begin(), entries_.end(),
                         [&](const Entry& a, const Entry& b) { return comparer.Compare(a.item_, b.item_) < 0; });
    }

    class Iterator {
      public:
        // Points straight into the buffer, so unlike with the linked lists the loop must not add
        // or remove entries.
        explicit Iterator(const Entry* entry)
            : entry_(entry) {}
        T* operator*() const { return entry_->GetItem(); }
        Iterator& operator++() {
            ++entry_;
            return *this;
        }
        bool operator==(const Iterator& other) const { return entry_ == other.entry_; }

      private:
        const Entry* entry_;
    };
    Iterator begin() const { return Iterator(entries_.begin()); }
    Iterator end() const { return Iterator(entries_.end()); }

  private:
    ValBuffer<Entry> entries_;
};

/// Slots whose indices never change while they are occupied. Freed slots are reused first in, first out, so that an
/// index that somebody still remembers comes back as late as possible. Refers to its items, never owns them.
template<class T>
class PtrLinkedArrayList final : public ReferenceCounted {
  public:
    static constexpr uint32_t None = 0xFFFFFFFF;

    uint32_t GetCount() const { return count_; }
    uint32_t GetCapacity() const { return uint32_t(slots_.size()); }
    // Walks down from the last slot past the free ones. With slots 0 and 3 of 16 in use it gives
    // 3. With none in use `end` reaches 0, and 0 - 1 wraps round to 0xFFFFFFFF.
    uint32_t GetHighestUsed() const {
        uint32_t end = GetCapacity();
        while (end && !slots_[end - 1].item) --end;
        return end - 1; // None when there is none
    }
    // Null for an index out of range and for a free slot. An index remembered from a removed item
    // may give a newer item once the slot is in use again.
    T* GetItem(uint32_t index) const { return index < slots_.size() ? slots_[index].item : nullptr; }

    /// Occupied slots in order of addition.
    uint32_t GetFirstUsed() const { return firstUsed_; }
    // A slot that was just removed is the last of the free list and has no successor, so a loop
    // that removes must read the next index first.
    uint32_t GetNextUsed(uint32_t index) const { return slots_[index].next; }

    uint32_t Add(T* item) {
        if (firstFree_ == None) Grow();
        // A copy, because Unlink changes firstFree_ through its reference.
        uint32_t index = firstFree_;
        Unlink(index, firstFree_, lastFree_);
        slots_[index].item = item;
        LinkLast(index, firstUsed_, lastUsed_);
        ++count_;
        return index;
    }

    // Searches from the oldest addition, so of an item added twice the earlier one goes. An
    // unknown item changes nothing.
    void Remove(const T* item) {
        uint32_t index = firstUsed_;
        while (index != None && slots_[index].item != item) index = slots_[index].next;
        if (index != None) RemoveAt(index);
    }

    /// Without a search, by what Add returned.
    void RemoveAt(uint32_t index) {
        // The slot has to be occupied: a free one hangs in the other list, and unlinking it here
        // would mix up the ends of both.
        Unlink(index, firstUsed_, lastUsed_);
        slots_[index].item = nullptr;
        LinkLast(index, firstFree_, lastFree_);
        --count_;
    }

  private:
    // Each slot is in exactly one of two lists, the used or the free one, and both run through the
    // same two links. Indices serve as links because growing the vector moves the slots in memory.
    struct Slot {
        uint32_t previous = None;
        uint32_t next = None;
        T* item = nullptr;
    };

    // Called when no slot is free. The table gets 16 slots, then 32, then 64, and the new ones
    // join the free list in ascending order, so that the first items get 0, 1, 2 and so on.
    void Grow() {
        uint32_t old = uint32_t(slots_.size());
        slots_.resize(old ? size_t(old) * 2 : 16);
        for (uint32_t i = old; i < slots_.size(); ++i) LinkLast(i, firstFree_, lastFree_);
    }

    // The two ends passed by reference decide which list is meant. In an empty one `last` is None,
    // and the slot becomes the first as well.
    void LinkLast(uint32_t index, uint32_t& first, uint32_t& last) {
        slots_[index].previous = last;
        slots_[index].next = None;
        (last == None ? first : slots_[last].next) = index;
        last = index;
    }

    // The slot's own links keep their old values; the callers follow up with LinkLast, which
    // overwrites both.
    void Unlink(uint32_t index, uint32_t& first, uint32_t& last) {
        Slot& slot = slots_[index];
        (slot.previous == None ? first : slots_[slot.previous].next) = slot.next;
        (slot.next == None ? last : slots_[slot.next].previous) = slot.previous;
    }

    std::vector<Slot> slots_;
    uint32_t count_ = 0;
    uint32_t firstUsed_ = None, lastUsed_ = None;
    uint32_t firstFree_ = None, lastFree_ = None;
};

/// An array that keeps its spare room where it was changed last. So changes side by side move nothing, however many
/// they are, and Find looks there first.
template<class T>
class GapArray final {
  public:
    static constexpr uint32_t None = 0xFFFFFFFF;

    uint32_t GetCount() const { return uint32_t(slots_.size()) - room_; }
    // Elements before the gap lie at their own index, the others room_ slots further on. With the
    // gap at 2 and a room of 3, element 1 is in slot 1 and element 2 in slot 5.
    const T& operator[](size_t index) const { return slots_[index < gap_ ? index : index + room_]; }

    void Insert(uint32_t index, T element) {
        if (index == GetCount() && gap_ < index) {
            // Appending leaves the room where it is, so too much of it is given back here.
            if (room_ > index) {
                // With 4 elements and a room of 5, for example, the vector shrinks from 9 slots to
                // 4 before the new element is added.
                slots_.erase(slots_.begin() + gap_, slots_.begin() + gap_ + room_);
                room_ = 0;
            }
            slots_.push_back(std::move(element));
            return;
        }
        if (!room_) {
            // As much room as there are elements, so 8 of them get 8 spare slots and the next
            // insertions beside each other need no new ones. The spare slots are filled with T(),
            // so T needs a default constructor.
            const uint32_t room = std::max(GetCount(), 1u);
            slots_.insert(slots_.begin() + gap_, room, T());
            room_ = room;
        }
        MoveGap(index);
        // The room now begins at `index`. The element takes its first slot, and the gap starts one
        // further on.
        slots_[gap_++] = std::move(element);
        --room_;
    }
    T Take(uint32_t index) {
        // With the gap somewhere before it, the last element is the vector's last slot and can
        // simply be popped, and the gap stays where it is. With the gap at the very end that slot
        // may be a spare one, so this case goes the other way.
        if (index + 1 == GetCount() && gap_ <= index) {
            T last = std::move(slots_.back());
            slots_.pop_back();
            return last;
        }
        MoveGap(index);
        // The element is now the first one behind the room, and counting its slot as room takes it
        // out. From a b _ c d, with the gap at 2, Take(2) returns c from slot 3 and leaves a room
        // of 2.
        return std::move(slots_[gap_ + room_++]);
    }

    /// None when it isn't there.
    uint32_t Find(const T& element) const {
        const uint32_t count = GetCount();
        // The last element is tried first because appending and popping don't move the gap there.
        if (count && (*this)[count - 1] == element) return count - 1;
        // Goes outwards from the gap on both sides: with 5 elements and the gap at 3 the order is
        // 3, 2, 4, 1, 0. Among equal elements the one met first is returned, which need not be the
        // lowest index.
        for (uint32_t distance = 0; distance < std::max(gap_, count - gap_); ++distance) {
            // `before` wraps round once distance reaches gap_; the test on distance below keeps it
            // from being used then.
            const uint32_t after = gap_ + distance, before = gap_ - 1 - distance;
            if (after < count && (*this)[after] == element) return after;
            if (distance < gap_ && (*this)[before] == element) return before;
        }
        return None;
    }

  private:
    // Moves only the elements between the old and the new place across the room. From a b c _ _ d,
    // index 1 makes a _ _ b c d. The ranges can overlap, so elements going up are moved last one
    // first and those going down first one first.
    void MoveGap(uint32_t index) {
        const auto gap = slots_.begin() + gap_, end = gap + room_;
        if (index < gap_) {
            std::move_backward(slots_.begin() + index, gap, end);
        } else {
            std::move(end, end + (index - gap_), gap);
        }
        gap_ = index;
    }

    std::vector<T> slots_;
    uint32_t gap_ = 0; ///< where the room begins
    uint32_t room_ = 0;
};

/// A small map. Among equal keys the pair added first wins, and pairs are walked in the order of their addition.
template<class K, class V>
class ValPtrMap final : public Destructable {
  public:
    class Pair final : public Destructable {
      public:
        Pair(K key, V* value, Destructable* owner)
            : key_(std::move(key))
            , value_(value)
            , owner_(owner) {}
        // A copy would delete the same owner a second time.
        Pair(const Pair&) = delete;
        ~Pair() override { delete owner_; }
        const K& GetKey() const { return key_; }
        V* GetValue() const { return value_; }

      private:
        K key_;
        V* value_;
        Destructable* owner_;
    };

    ValPtrMap() = default;
    ValPtrMap(const ValPtrMap&) = delete;

    // New pairs go to the front and searches start at the back, which is what lets the oldest pair
    // win. A second value for a key is kept, but Find doesn't see it until the older pair is
    // removed.
    void Insert(K key, V* value, Destructable* owner) { pairs_.AddFirst(new Pair(std::move(key), value, owner)); }
    void Insert(K key, V* value) { Insert(std::move(key), value, value); }

    V* Find(const K& key) const {
        Pair* pair = FindPair(key);
        return pair ? pair->GetValue() : nullptr;
    }
    Pair* FindPair(const K& key) const {
        for (auto* node = pairs_.GetLast(); node; node = node->GetPrevious()) {
            if (node->GetItem()->GetKey() == key) return node->GetItem();
        }
        return nullptr;
    }
    // For an unknown key FindPair gives null, which is in no node, so the result is false.
    // Otherwise only the oldest pair with the key goes, and the next one added with it comes into
    // view.
    bool Remove(const K& key) { return pairs_.RemoveItem(FindPair(key)); }
    void RemoveAll() { pairs_.RemoveAll(); }
    int32_t GetCount() const { return pairs_.GetCount(); }

    template<class F>
    void ForEach(F&& visit) const {
        // The node is read again after the visit to get to its neighbour, so the callback must not
        // remove the pair it is shown.
        for (auto* node = pairs_.GetLast(); node; node = node->GetPrevious()) {
            visit(node->GetItem()->GetKey(), node->GetItem()->GetValue());
        }
    }

  private:
    PtrList<Pair> pairs_;
};

/// Orders the objects of a List by the sign of the result.
class ListObjectComparer {
  public:
    virtual int32_t Compare(const Destructable* a, const Destructable* b) const = 0;

  protected:
    // Protected and not virtual: nobody can delete an object through a mere comparer.
    ~ListObjectComparer() = default;
};

/// A list of mixed objects that can order itself: a derived class overrides Compare.
class List : public Destructable, public ListObjectComparer {
  public:
    List() = default;
    List(const List&) = delete;
    ~List() override {
        for (const Element& element : elements_) {
            if (!element.borrowed) delete element.object;
        }
    }

    int32_t GetCount() const { return int32_t(elements_.size()); }
    // Null past the end. A negative number turns into a huge index and so gives null as well.
    Destructable* GetAt(uint32_t index) const { return index < elements_.size() ? elements_[index].object : nullptr; }
    void Append(Destructable* object, bool borrowed = false) {
        if (object) elements_.push_back({object, borrowed});
    }
    /// The object is handed back undeleted.
    Destructable* RemoveAt(uint32_t index) {
        Destructable* object = elements_[index].object;
        // An Element deletes nothing when it is erased. Unless the object was borrowed, the caller
        // has to delete it from now on.
        elements_.erase(elements_.begin() + index);
        return object;
    }
    void Sort(const ListObjectComparer& comparer) {
        std::stable_sort(elements_.begin(), elements_.end(),
                         [&](const Element& a, const Element& b) { return comparer.Compare(a.object, b.object) < 0; });
    }
    // Goes through the virtual Compare, so a derived class decides on the order.
    void Sort() { Sort(*this); }

    // Everything is equal here, and as the sort is stable, a list that doesn't override this keeps
    // its order.
    int32_t Compare(const Destructable*, const Destructable*) const override { return 0; }

  private:
    struct Element {
        Destructable* object;
        bool borrowed;
    };
    std::vector<Element> elements_;
};

} // namespace Core::Types::Collections
