/*
 * Turns the commands that open a closet into a ClosetMode and shows the closet made for it as a
 * full-screen popup. The handlers differ in the mode they fill in, and OpenClosetView does the
 * opening for them. The outfit of the day goes a longer way: its info may have to be fetched
 * first, and what is saved there is handed on to the view that creates a look post.
 */
#include "commands/Items.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "items/OutfitOfTheDayManager.h"
#include "items/SubmitOotdSource.h"
#include "screens/closet/UICloset.h"
#include "screens/feed/create/UICreateLookPost.h"
#include "screens/main/CommandTable.h"
#include "ui/IGame.h"

namespace Vaziza {

using UI::ClosetMode;

static Ref<UI::UIView> OpenClosetView(ClosetMode mode,
                                      UI::PopupAnimation animation = UI::PopupAnimation::SlideInBottom) {
  auto closet = UI::UICloset::Instantiate(std::move(mode));
  // The popup asks the closet before it closes, so a panel or unsaved changes can hold it open.
  // The closure has only a plain pointer and does not prolong the closet's life.
  return IGame::Instance->OpenInFullScreen(
      {.View = closet,
       .ShouldClose = [closet = closet.get()](auto answer) { closet->ShouldClose(std::move(answer)); },
       .Animation = animation,
       .NavControllerStyle = UI::PopupNavControllerStyle::None});
}

// The outfit is put together first; what comes of it is a look in the feed.
static void OpenForOutfitOfTheDay(const OpenClosetForOOTD& command) {
  const auto enable = [origin = command.Origin](bool isEnabled) {
    if (const auto button = origin.lock()) button->SetEnabled(isEnabled);
  };
  // While the info is fetched the button cannot be pressed, or a second press would open a second
  // closet. Both ways out, failure and success, enable it again. It is held weakly, since its page
  // may go meanwhile.
  enable(false);
  Async::Run([command, enable]() -> Task<> {
    auto info = command.Info;
    try {
      if (!info) info = co_await Module::Get<OutfitOfTheDayManager>().GetInfoAsync(OutfitOfTheDayManager::Type::Daily);
    } catch (...) {
      enable(true);
      throw;
    }
    enable(true);
    const auto source = command.SubmitOotdSource.value_or(SubmitOotdSource::FeedPostShared);
    OpenClosetView(ClosetMode::ForOutfitOfTheDay(info, [info, source](const Outfit& outfit) {
      // The outfit is copied, as the reference belongs to the closet that saves it and the post
      // needs one of its own.
      ScheduleCommand(OpenFullscreen{.View = UI::UICreateLookPost::Instantiate(
                                         {.Outfit = std::make_shared<const Outfit>(outfit), .Ootd = info, .OotdSource = source})});
    }));
  });
}

COMMANDS(OnGame<OpenCloset>([](IGame&, auto& command) {
           OpenClosetView({.FirstPage = UI::ToPageGroup(command.PageId)}, command.Animation);
         }),
         OnGame<OpenPetCloset>([](IGame&, auto& command) {
           OpenClosetView({.FirstPage = UI::PageGroup::Pets, .Pet = command.PetItem}, command.Animation);
         }),
         OnGame<OpenClosetForCustom>([](IGame&, auto& command) {
           return OpenClosetView(ClosetMode::ForWorld(command));
         }),
         On<OpenClosetForOOTD>(OpenForOutfitOfTheDay));

}  // namespace Vaziza
