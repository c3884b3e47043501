#pragma once
#include "l10n/LocalizedString.h"
#include "social/inbox/IInboxManager.h"
#include "ui/lists/UICollectionSearchProvider.h"

namespace Vaziza::UI {

// A conversation, or what stands above those of one kind.
struct ConversationSearchRow {
  Ref<Inbox::Conversation> Conversation{};
  LocalizedString Title{};
  Inbox::ConversationFilterType Filter{};
};

// The conversations that a text finds. Without one, those with trades and those of groups.
class ConversationSearchProvider final : public UICollectionSearchProvider<ConversationSearchRow> {
 public:
  ConversationSearchProvider() { Pause = 300; }

  std::function<void(const Ref<Inbox::Conversation>&)> OnOpen;
  std::function<void(Inbox::ConversationFilterType)> OnSeeAll;

 private:
  Task<Result> SearchPageAsync(std::string text, PageRequest page) override;
  bool CanSearch(const std::string&) const override { return true; }
  Ref<UIView> AsyncCellForIndex(int index) override;
  void BindCell(UIView& cell, int index) override;
  int TypeForIndex(int index) override { return Items()[index].Conversation ? 0 : 1; }
  Ref<UIView> EmptyCell() override;
};

}  // namespace Vaziza::UI
