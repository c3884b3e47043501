#pragma once
#include "core/UndoStack.h"
#include "net/Changes.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/Furniture.h"
#include "world2d/furniture/StackGrid.h"

namespace Vaziza::VirtualWorld {

// Where a piece of furniture stands in its room, and which way it faces. What is absent stays as it is.
struct FurnitureTransform {
  std::optional<Vector3> Position{};
  std::optional<IsoDirection> Direction{};
};

// A room while somebody furnishes it. Others go on in the room itself; the design is a copy, and each change can be taken
// back. What others save meanwhile comes into it, too, unless the user has changed the same thing. What the user puts up
// or takes down leaves the inventory at once, and returns if it is never saved. Positions are those of the room, whose
// near corner is zero.
class RoomDesign {
 public:
  static Task<std::unique_ptr<RoomDesign>> OpenAsync(Engine::Handle<Room2D> original);
  ~RoomDesign();

  Room2D& Room() const { return *_room; }
  bool IsModified() const;  // since it was saved last
  Task<> SaveAsync();
  const std::optional<FurnitureEntity>& SavedBackdrop() const { return _savedBackdrop; }

  // --- Where a piece may stand

  struct Surface {  // what a finger points at
    Vector3 Position, Normal;
  };
  FurnitureTransform TransformOf(const Furniture& piece) const;
  // The nearest place on the room's grid. `offset`: from the finger to the corner of what hangs on a wall, along it and
  // up. `isPushed`: out of what it touches, on top of a table or beside it.
  std::optional<FurnitureTransform> Snap(const Furniture& piece, const Surface& surface, Vector2 offset = {},
                                         bool isPushed = true) const;
  // On top of whatever stands there.
  std::optional<FurnitureTransform> SnapTo(const Furniture& piece, Vector2 corner, IsoDirection direction) const;
  // The one nearest to a point that is free: on the floor if possible, otherwise on something.
  std::optional<FurnitureTransform> FindPlace(const Furniture& piece, Vector3 nearby) const;
  bool Fits(const Furniture& piece, const FurnitureTransform& transform) const;
  float FindTopBelow(const Furniture& piece) const;  // on which it stands

  // --- What can't be undone: while a finger has a piece

  void Move(Furniture& piece, const FurnitureTransform& transform);
  Task<Engine::Handle<Furniture>> InstantiateAsync(Ref<const FurnitureDescriptor> descriptor, bool isAccountBound);

  void GiveDestination(Furniture& piece);  // a teleporter that has none leads to the room's door

  // --- Changes

  void Add(Furniture& piece);  // that was instantiated here
  void Remove(Furniture& piece);
  // One of a wall or a floor that covers all takes the place of the nearest that looks otherwise. False: there is none.
  bool Replace(Furniture& piece, Vector3 nearby);
  void Transform(Furniture& piece, FurnitureTransform transform);
  // To which it can turn where it stands. None: there is no room, or one would see no difference.
  std::optional<IsoDirection> NextSideOf(const Furniture& piece) const;
  bool Rotate(Furniture& piece);       // to that side; false if there is none
  bool ChangeState(Furniture& piece);  // likewise
  void SetTeleport(Furniture& piece, TeleportConfiguration configuration);
  void SetCadence(Furniture& piece, int32_t cadence);
  void SetSpeed(Furniture& piece, int32_t speed);
  void SetBackdrop(std::optional<FurnitureEntity> backdrop);

  bool CanUndo() const { return !_history.IsEmpty(); }
  bool CanRedo() const { return _history.RedoCount() > 0; }
  void Undo();
  void Redo();
  std::function<void(Furniture* selected)> OnChanged;  // after each change: the piece that it was about, if that is there
  std::function<void()> OnOthersChanged;              // after somebody else's: pieces may have gone

 private:
  class Command;
  struct Cell {
    ObjectId Id;
    Bounds WorldBounds;
    friend bool operator==(const Cell& a, const Cell& b) { return a.Id == b.Id; }
  };

  struct Neighbour {
    Furniture* Piece;
    Bounds Box;
  };
  using Neighbours = std::vector<Neighbour>;  // collected once for all places that are tried

  RoomDesign(Engine::Handle<Room2D> original, Engine::Handle<Room2D> room);
  void Do(Furniture& piece, std::function<void(Furniture& piece, bool isUndo)> change, bool isDestructive = false,
          bool isPartOfLast = false);
  void Show(Furniture& piece);
  void Hide(Furniture& piece);
  void TellChange();
  void ExchangeUnsaved(bool isInUse);
  void Follow(Received<Room2D::ChangedEvent> event);
  Task<> FollowAsync(Received<Room2D::ChangedEvent> event, std::set<ObjectId> own);
  void PlaceFirst(const Furniture& piece);

  Bounds BoxOf(const Furniture& piece, const FurnitureTransform& transform = {}) const;
  std::optional<FurnitureTransform> SnapToWall(const Furniture& piece, const Surface& surface, Vector2 offset,
                                               bool isCorrected) const;
  bool IsInside(const Bounds& box) const;
  Neighbours NeighboursOf(const Furniture& piece) const;
  bool Fits(const Furniture& piece, const FurnitureTransform& transform, const Neighbours& neighbours) const;
  bool IsFree(const Furniture& piece, const FurnitureTransform& transform, const Neighbours& neighbours) const;
  float WayTo(const Furniture& piece, const Bounds& box, Vector3 nearby, const Neighbours& neighbours) const;
  void Place(const Furniture& piece);
  void TakeOut(const Furniture& piece);

  const std::string _roomId;  // of the room itself
  const Engine::Handle<Room2D> _room;
  StackGrid<Cell> _grid;  // all but what hangs on walls
  Design::UndoStack _history;
  int _savedGroupIndex = 0;
  std::optional<FurnitureEntity> _savedBackdrop;
  bool _isUnsure = false;  // whether the last save has arrived
  std::set<ObjectId> _beingSaved;  // servers tell of these, too
  Changes _following;
  Connection _listening, _hearing;
};

}  // namespace Vaziza::VirtualWorld
