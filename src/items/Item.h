#pragma once
#include "items/ItemDescriptor.h"
#include "items/ItemKey.h"

namespace Vaziza {

class GameItem;
struct ItemMetaData;

// What makes a stack another one than the next, and how much it begins with.
struct ItemStack {
  int32_t Count = 1;
  bool IsAccountBound = false;
  Ref<const ItemMetaData> Metadata{};
};

// Some copies of an item that the user owns, and what they do with them. Lives on the main thread; screens share it and
// change the flags in place.
class Item {
 public:
  virtual ~Item() = default;
  virtual ItemType Type() const = 0;

  const ItemKey& Key() const;
  const std::string& DescriptorId() const { return _descriptor->Id; }
  // The newest one that is known, and if none is, after signing out, that of the last time. Never none.
  Ref<const ItemDescriptor> Descriptor() const;
  std::string Name() const { return Descriptor()->Name; }
  virtual ItemRarity Rarity() const { return Descriptor()->Rarity; }
  virtual std::string ImageUrl() const { return {}; }  // empty: that of its descriptor, or it is drawn
  bool IsAccountBound() const { return Key().IsAccountBound; }
  const Ref<const ItemMetaData>& Metadata() const { return _metadata; }
  std::string SetId() const { return Key().SetId; }  // of the set that it came with

  int32_t Count() const { return _count; }
  void SetCount(int64_t count);  // never below 0
  virtual int32_t InUseCount() const { return _inUseCount; }  // worn, placed in a room
  virtual void SetInUseCount(int32_t count) { _inUseCount = std::max(count, 0); }
  int32_t AvailableCount() const { return _count - InUseCount(); }
  bool IsAvailable() const { return AvailableCount() > 0; }
  int32_t AvailableDuplicateCount() const { return std::min(AvailableCount(), _count - 1); }

  bool IsTradable() const { return !IsAccountBound() && Descriptor()->IsTradable; }
  bool HasAccountBoundIndicator() const;
  bool HasMultiStyleIndicator() const;
  bool IsDefaultItem() const { return Descriptor()->Rarity == ItemRarity::None; }
  bool IsDiscardable() const;
  bool IsRecyclable() const;  // the shop takes it back
  bool IsPartOfSet() const;
  bool IsLocked() const;  // for some time nobody else may have it
  bool IsNFT() const;
  bool IsNFI() const;
  std::optional<Clock::Utc> ExpiresAt() const;
  std::string SkeletonId() const;  // of whom it is for; empty: nobody wears it
  bool MatchesSet(const ItemKey& set) const;  // it came with that one

  Vaziza::GameItemType ToGameItemType() const;
  Ref<GameItem> ToGameItem() const { return ToGameItem(AvailableCount()); }
  Ref<GameItem> ToGameItem(int32_t amount) const;

  Clock::Utc UpdatedAt{}, AcquiredAt{};
  bool IsStarred = false;
  bool IsNew = false;  // the user has not seen it yet
  bool IsInRemoteInventory = true;
  bool IsHidden = false;

 protected:
  Item(Ref<const ItemDescriptor> descriptor, ItemStack stack);  // remembers the descriptor
  virtual std::string PetStackId() const { return {}; }
  int32_t _count = 0;

 private:
  mutable Ref<const ItemDescriptor> _descriptor;
  mutable std::optional<ItemKey> _key;
  Ref<const ItemMetaData> _metadata;
  bool _isAccountBound;
  int32_t _inUseCount = 0;
};

template <class T>
class ItemOf : public Item {
 public:
  explicit ItemOf(Ref<const T> descriptor, ItemStack stack = {}) : Item(std::move(descriptor), std::move(stack)) {}
  Ref<const T> Descriptor() const { return std::static_pointer_cast<const T>(Item::Descriptor()); }
};

}  // namespace Vaziza
