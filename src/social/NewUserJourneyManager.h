#pragma once
#include "device/SettingsRecords.h"
#include "social/INewUserJourneyManager.h"

namespace Vaziza {

// Keeps how far a new user has come, between two runs too. Everybody else has seen all of it.
class NewUserJourneyManager final : public ModuleOf<NewUserJourneyManager, INewUserJourneyManager> {
 public:
  bool ShowDailyQuestsCoachMark() const override { return !_state.DailyQuestOutfitChosen; }
  bool ShowDirectoryStarterRooms() const override { return !_state.FullDirectoryUnlocked; }
  bool ShowChatBar() const override { return _state.FullDirectoryUnlocked || !IsAtHome() || _hasHadGuests; }
  bool ShowOnlyMissionsWidget() const override;
  bool ShowRoomIndicators() const override { return _state.FullDirectoryUnlocked || !IsAtHome(); }
  bool ShowTravelCoachMark() const override {
    return !_state.FullDirectoryUnlocked && IsAtHome() && !_hasHadGuests;
  }
  bool LoadSeasonPassImmediately() const override { return _state.FullDirectoryUnlocked; }

  void UpdateDailyQuestsOutfitChosen() override { Set({true, _state.FullDirectoryUnlocked}); }
  void UnlockFullDirectory() override;
  void SetNew() override { Set(NewUserJourneyState::New()); }

  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  static bool IsAtHome();
  void Set(NewUserJourneyState state);

  NewUserJourneyState _state = NewUserJourneyState::Default();
  bool _hasHadGuests = false;  // in the room where the user is
};

}  // namespace Vaziza
