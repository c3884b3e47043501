#pragma once

// What the shared signals carry of the areas below the core. Models and records come as references to shared ones,
// errors as exception_ptr. Scene objects, which may be destroyed at any time, come as plain pointers: they are good
// while the signal is dispatched, and whoever keeps one keeps a handle.
namespace Vaziza {

class ClothingPaletteMap;
class CharacterInventoryItem;
class Comment;
class EmoteItem;
class GameItem;
class IReportSubject;
class PetItem;
class Post;
class PrivacySettings;
class RegistrationStatus;
class RoomChannel;
class RoomChannelUser;
class RoomProfile;
class User;
class VoiceChannel;
class WorldInfo;
struct ExperienceInvite;
struct LoadingInfo;
struct LoginCredentials;
struct LostConnection;
struct RoomAddress;
struct RoomBoost;
struct TapEvent;
struct UserChannelConnection;

enum class NativeApplicationState;
enum class ShopFeature;
enum class UserFollowState;

namespace Events {
class EventWallet;
}
namespace Inbox {
class Conversation;
}
namespace Notifications {
class Notification;
}
namespace Shop {
class IAPSaleV2;
namespace Offerwalls {
class VideoAdService;
}
}  // namespace Shop
namespace VirtualWorld {
class Avatar2D;
class Entity;
class Furniture;
class IPlayer;
class Room;
enum class PlayerStatus;
}  // namespace VirtualWorld

}  // namespace Vaziza
