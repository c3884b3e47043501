#pragma once
#include "commands/Commands.h"

namespace Vaziza {

class IGame;
class UICommandExecutor;

void ShowWhatsNew(const std::string& postId, Ref<const void> lease);  // what the makers wrote about an update

// What commands about posts and comments do.
void OpenPost(const std::string& postId, UICommandExecutor& executor);
void OpenPostEditor(IGame& game, const EditPost& command);
void OpenPostCreator(IGame& game, const RouteToCreatePost& command);
void OpenLookCreator(IGame& game, const RouteToClosetCamera& command);
void OpenOutfitOfTheDay(const OpenClosetForOOTD& command);
void AskToDeletePost(const DeletePost& command);
void TogglePin(const UpdatePostPinStatus& command);
void TogglePin(const UpdateCommentPinStatus& command);
void HidePostFromProfile(const UpdatePostHiddenFromProfileStatus& command);  // asks first, but not to show it again

}  // namespace Vaziza
