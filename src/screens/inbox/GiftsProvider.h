/*
 * Declares a paged list of gifts together with the cells that fill it. The provider is given a
 * claim handler once and passes it on to each gift cell it makes; binding later changes only the
 * gift. The owner can listen to OnChanged and then ask whether unopened gifts are among those
 * loaded.
 */
#pragma once
#include "social/inbox/IInboxManager.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;

using GiftHandler = std::function<void(const Inbox::Gift& gift)>;

// First those that nobody has opened, then the others. The servers list them apart.
class GiftsProvider final : public UICollectionSkeletonAsyncProvider<Ref<const Inbox::Gift>> {
 public:
  explicit GiftsProvider(GiftHandler onClaim) : _onClaim(std::move(onClaim)) {}

  std::function<void()> OnChanged;
  bool HasUnopenedGifts() const;

 private:
  Task<Result> FetchPageAsync(PageRequest page) override;
  std::string IdOf(const Ref<const Inbox::Gift>& gift) const override { return gift->Id; }
  Ref<UIView> AsyncCellForIndex(int index) override;
  void Bind(UIView& cell, int index) override;
  Ref<UIView> SkeletonCell() override;
  int NumberOfSkeletonCells() override { return 5; }
  Ref<UIView> EmptyCell() override;
  // Which cells came doesn't matter to the listener, so the indices are dropped.
  void OnCellsInserted(int, int) override { if (OnChanged) OnChanged(); }

  const GiftHandler _onClaim;
};

// A present on its plinth, with what is in it unless it came wrapped.
class UIGiftCell : public UIRecyclableCell {
  VIEW(UIGiftCell)

 public:
  void BindGift(const Ref<const Inbox::Gift>& gift);
  // Set when the cell is made, not when it is bound. While it is empty, claiming does nothing.
  GiftHandler OnClaim;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  void ShowTitle();
  void ShowItems();
  void ShowExpiration();
  void AskToClaim();

  BIND(UIImage, _boxImage);
  BIND(UILabel, _titleLabel);
  BIND(UILabel, _expiredLabel);
  BIND(VisualElement, _items);
  BIND(UIButton, _claimButton);
  BIND(UILabel, _claimButtonLabel);
  BIND(UILabel, _claimedLabel);
  // Empty until BindGift, which has to come before any press or Show method, as these use it
  // unchecked.
  Ref<const Inbox::Gift> _gift;
  Connection _ticking;
};

class UIGiftSkeletonCell : public UIView {
  VIEW(UIGiftSkeletonCell)
};

}  // namespace Vaziza::UI
