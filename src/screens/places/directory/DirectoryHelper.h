#pragma once

namespace Vaziza {

class ILocationInfo;
class User;
class WorldInfo;
struct DirectoryBanner;
struct RoomAddress;
struct WorldProfile;

namespace Engine {
class VisualElement;
}

// What becomes of a tap on a place. It is entered once, however often somebody taps.
namespace UI::DirectoryHelper {

void OpenLocation(const Ref<ILocationInfo>& place);  // the way in; worlds have a page before it
void OpenLocationSlideup(const Ref<ILocationInfo>& place);  // what there is to know of it
void OpenEntry(const DirectoryBanner& banner);                    // its first place, if it has any

void EnterOwnedRoom(const Ref<WorldInfo>& room);  // somebody's room in a world
void EnterWorld(const WorldProfile& world, const RoomAddress& address, std::string password = {});

// A link that leads there. The rectangle is where somebody has asked for it.
void ShareLocation(const Ref<const ILocationInfo>& place, const Rect& origin);

void ShowFriends(std::vector<Ref<User>> friends);  // who are in a place

void ArrangeByWidth(Engine::VisualElement& page);  // what one reads about a place stands beside it if there is room

bool HasVoice();  // the user hears others: reports of a place may be about what they say

}  // namespace UI::DirectoryHelper

}  // namespace Vaziza
