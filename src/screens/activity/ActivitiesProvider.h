#pragma once
#include "social/Activities.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"

namespace Vaziza::UI {

// Since the list was opened last, or by date
enum class ActivityGroup { Pinned, New, Today, ThisWeek, Older };

struct ActivityEntry {
  std::variant<PinnedActivity, Activity> What;
  ActivityGroup Group;
};

// What has happened around the user, below the reminders that came with the first page.
class ActivitiesProvider final : public UICollectionSkeletonAsyncProvider<Ref<const ActivityEntry>> {
 public:
  ActivitiesProvider();

  Event<bool> Loaded;  // a page has come; true: there is nothing at all

 private:
  Task<Result> FetchPageAsync(PageRequest page) override;
  std::string IdOf(const Ref<const ActivityEntry>& entry) const override;
  int TypeForCellAtIndex(int index) override;
  Ref<UIView> AsyncCellForIndex(int index) override;
  void Bind(UIView& cell, int index) override;
  Ref<UIView> SkeletonCell() override;
  int NumberOfSkeletonCells() override { return 8; }
  Ref<UIView> EmptyCell() override;
  void ChangeActivities(const Ref<User>& user, const std::function<void(Activity&)>& change);
  void LeaveOutDot(const Ref<const ActivityEntry>& entry);  // once it was opened
  void TakeAnswer(const Ref<User>& user, bool accepted);  // to a request to follow

  Connection _followListening;
};

}  // namespace Vaziza::UI
