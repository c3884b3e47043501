/*
 * Declares the cell that stands for one conversation in a list, and its skeleton. Whoever owns a
 * cell sets the press callbacks and calls BindConversation, again whenever the conversation has
 * changed or the cell is to show another. The cell keeps the conversation and, while displayed,
 * refreshes what goes stale by itself, such as the time.
 */
#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {
class User;
struct Crew;
}

namespace Vaziza::Inbox {
class Conversation;
}

namespace Vaziza::Signals {
struct UserUpdated;
}

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UIMiniStreakInfo;
class UIUserThumbnail;

// A conversation in a list: whose it is, what was said last, and when.
class UIConversationCell : public UIRecyclableCell {
  VIEW(UIConversationCell)

 public:
  // The three callbacks may stay empty; a press then does nothing.
  std::function<void(const Ref<Inbox::Conversation>&)> OnPress;
  std::function<void(const Ref<User>&)> OnUserPress;
  std::function<void(const Ref<const Crew>&)> OnCrewPress;

  // Redraws everything, also when the conversation is the one already shown. The selection isn't
  // remembered: leaving out isSelected unchecks the toggle.
  void BindConversation(const Ref<Inbox::Conversation>& conversation, bool isSelected = false);
  const Ref<Inbox::Conversation>& Conversation() const { return _conversation; }
  // This and the next two depend only on what is passed in, so other views can show the same faces
  // and titles.
  static void LoadFaces(UIUserThumbnail& thumbnail, const Inbox::Conversation& conversation);
  static std::string TitleOf(const Inbox::Conversation& conversation);
  static bool IsRenamed(const Inbox::Conversation& conversation, const Signals::UserUpdated& update);

  void PrepareForReuse() override;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void ShowNames();
  void ShowLastMessage();
  void ShowTime();  // that has passed since then
  void ShowCall();
  void ShowWhetherOpen();
  void Wave();

  BIND(VisualElement, _toggle);
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _fromUsernameLabel);
  BIND(UILabel, _fromDisplayNameLabel);
  BIND(UILabel, _previewLabel);
  BIND(UILabel, _timeLabel);
  BIND(VisualElement, _unreadBadge);
  BIND(VisualElement, _tradeBadge);
  BIND(VisualElement, _groupChatIcon);
  BIND(VisualElement, _pinnedIcon);
  BIND(VisualElement, _mutedIcon);
  BIND(UIMiniStreakInfo, _streakInfo);
  BIND(UILabel, _dotLabel);
  BIND(UIButton, _joinCallButton);
  BIND(UILabel, _joinCallButtonLabel);
  BIND(UIButton, _waveButton);
  // Empty until the first BindConversation. ShowTime and ShowWhetherOpen allow for that;
  // ShowNames, ShowLastMessage and ShowCall need it set.
  Ref<Inbox::Conversation> _conversation;
};

// What is there before any conversation is known
class UIConversationSkeletonCell : public UIRecyclableCell {
  VIEW(UIConversationSkeletonCell)
};

}  // namespace Vaziza::UI
