/*
 * Moves furniture according to the pattern of its descriptor. InitializeMovePattern sets speeds
 * and the place to return to, StartMovePattern begins a looping tween or a timed routine, and
 * StopMovePattern ends either. Paths are found cell by cell on the room's surface grid, from the
 * first cell beyond the piece to the last one that is free. Throwing pieces keep a pool of
 * projectiles, which are furniture themselves and use the same search for their flight.
 */
#include "core/tween/TweenScene.h"
#include "device/PerformanceManager.h"
#include "engine/EngineLog.h"
#include "world2d/NavGrid.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/Furniture.h"
#include "world2d/furniture/FurnitureManager.h"

// Furniture that moves by itself. All of this is only shown: servers keep the place where a piece was put.
namespace Vaziza::VirtualWorld {

namespace {

// Also keeps durations above zero when a way has no cells to cross.
constexpr float ShortestMove = 0.25f;  // seconds

Tween Calm(Tween tween) { return Requirement(tween, PerformanceLevel::LowPower); }

}  // namespace

void Furniture::InitializeMovePattern() {
  switch (Descriptor().MovePattern) {
    case MovePattern::BackAndForth:
      // Kept without the lift; StopMovePattern hands this to MoveTo, so it must be set before the
      // piece starts to move.
      _originPosition = Owner().Position() - Vector3{0, _lift, 0};
      break;
    case MovePattern::StraightLine:
      // StartMovePattern does nothing for this pattern: the speed serves PrepareFlight, which
      // refuses to fly a piece without one.
      Speed = 5;
      _animationDurationMultiplier = 6;
      break;
    default: break;
  }
}

void Furniture::StartMovePattern() {
  if (!_state) return;
  switch (Descriptor().MovePattern) {
    case MovePattern::BackAndForth:
      if (Speed > 0) BeginBackAndForth();
      break;
    case MovePattern::FireProjectile:
      if (Cadence == 0) break;
      if (_asset->ChildAsset) {
        // A higher cadence means a shorter wait: 1 fires every 10 seconds, 10 every second, and
        // anything above stays at one second.
        _movePattern = Engine::RunRoutine(FireProjectiles(std::max(11 - Cadence, 1)));
      } else {
        constexpr auto text = "Furniture `{}` has a move pattern of `FireProjectile` but does not have a child asset";
        Engine::LogWarning(fmt::format(text, Descriptor().Id));
      }
      break;
    case MovePattern::CycleStates: {
      constexpr float shortest = 0.05f;
      // The lower limit keeps a state with a duration of 0 from changing without a pause.
      _movePattern = Engine::RunRoutine(
          CycleStates(std::max(_state->CycleDuration * _animationDurationMultiplier, shortest)));
      break;
    }
    default: break;
  }
}

void Furniture::StopMovePattern() {
  _movePattern.Close();
  // Without a running tween the piece has not left its place, so nothing is put back. Projectiles
  // have tweens of their own and fly on.
  if (!_movement.IsPlaying()) return;
  _movement.Stop();
  if (Descriptor().MovePattern == MovePattern::BackAndForth) MoveTo(_originPosition);
}

Engine::Routine Furniture::CycleStates(double seconds) {
  for (;;) {
    co_await Engine::Seconds(seconds);
    SetState(_asset->GetNextState(_state));
  }
}

// --- Over the floor

bool Furniture::IsMovablePosition(Vector3Int cell) const {
  const auto* grid = GetRoom().NavGrid().SurfaceGrid();
  if (!grid) return false;
  const Vector3 middle = grid->CellToWorld(cell) - GetRoom().Owner().Position();
  if (GetRoom().Layout->IsTile({int(std::floor(middle.x)), int(std::floor(middle.z))}, RoomLayout::Empty)) return false;
  // With the default threshold the tolerance is 0.03. For a piece at height 0, a carpet up to 0.02
  // is no obstacle, as 0 < 0.02 - 0.03 fails; nor is a shelf at 1 above a piece 1 high, as 1 >=
  // 1.03 fails.
  const float tolerance = FurnitureManager::FlatFurnitureThreshold() + 0.01f, bottom = Owner().Position().y;
  return std::ranges::none_of(grid->At(cell), [&](auto& slot) {
    return bottom < slot.MaxY - tolerance && bottom + _height >= slot.MinY + tolerance;
  });
}

// None if the origin itself is blocked. Otherwise cells counts the steps after the origin, so 0
// means that it is free but the next cell is not.
std::optional<Furniture::Way> Furniture::GetFurthestInDirection(Vector3Int origin, Vector3Int step) const {
  if (!IsMovablePosition(origin)) return std::nullopt;
  const auto& grid = *GetRoom().NavGrid().SurfaceGrid();
  Way way;
  Vector3Int cell = origin;
  for (; IsMovablePosition(cell + step); cell = cell + step) ++way.cells;
  way.start = grid.CellToWorld(origin) - grid.HalfCellSize();  // where furniture has its position
  way.end = grid.CellToWorld(cell) - grid.HalfCellSize();
  return way;
}

void Furniture::BeginBackAndForth() {
  const auto* grid = GetRoom().NavGrid().SurfaceGrid();
  if (!grid) return;
  const Vector3 place = Owner().Position();
  // Its middle, so that rounding does not choose another cell.
  const Vector3Int cell = grid->WorldToCell(place + grid->HalfCellSize());
  const Vector3Int step = ToFurnitureDirection(_state->Direction), back = Vector3Int{} - step;
  // The search starts one cell away on both sides, so the piece's own cell is not tested and can't
  // block it.
  const auto backward = GetFurthestInDirection(cell + back, back), forward = GetFurthestInDirection(cell + step, step);
  Vector3 near = place, far = place;
  int cells = 0;
  // The added one is the step from the piece to the first cell. With three free cells ahead and
  // none behind, forward->cells is 2 and the sum 3; at speed 2 one pass takes 1.5 seconds.
  if (backward) near = {backward->end.x, place.y, backward->end.z}, cells += backward->cells + 1;
  if (forward) far = {forward->end.x, place.y, forward->end.z}, cells += forward->cells + 1;
  const float seconds = std::max(float(cells) / float(Speed), ShortestMove);
  // Starts at the near end, so that both halves of the loop cover the same distance in the same
  // time.
  Owner().SetPosition(near);
  auto move = [&](Vector3 to) { return TweenPosition(Owner(), to, VectorOptions::IgnoreY).Duration(seconds); };
  _movement = Calm(Tween::Sequence(*this).Element(move(far)).Element(move(near)).Loop()).Play();
}

// --- Throwing

Engine::Routine Furniture::FireProjectiles(double seconds) {
  const auto* grid = GetRoom().NavGrid().SurfaceGrid();
  if (!grid) co_return;
  // Worked out once, for the place and direction that the piece has when the routine begins.
  const Vector3Int start = grid->WorldToCell(Owner().Position() + grid->HalfCellSize()) +
                           ToFurnitureDirection(_state->Direction);
  for (;;) {
    co_await Engine::Seconds(seconds);
    Fire(start);
  }
}

void Furniture::Fire(Vector3Int gridStart) {
  constexpr size_t most = 16;  // more than are in the air at the fastest cadence
  // Projectiles that were destroyed elsewhere leave empty handles, which must go before the pool
  // is indexed.
  std::erase_if(_projectiles, [](auto& projectile) { return !projectile; });
  const size_t next = _projectiles.empty() ? 0 : _nextProjectile % _projectiles.size();
  const bool isFlying = !_projectiles.empty() && _projectiles[next]->_movement.IsPlaying();
  if (isFlying && _projectiles.size() >= most) return;
  // The pool is used in a ring. It grows only if the next one is still in the air; with 16 and the
  // next one flying, this shot is left out.
  const bool isNew = _projectiles.empty() || isFlying;
  auto& projectile = isNew ? AddProjectile() : *_projectiles[next];
  if (!isNew) _nextProjectile = next + 1;
  if (!projectile.PrepareFlight(_state->Direction, gridStart)) return;
  projectile.Owner().SetActive(true);
  projectile._movement.Play();
}

Furniture& Furniture::AddProjectile() {
  const auto& asset = _asset->ChildAsset;
  auto& projectile = Entity::Instantiate<Furniture>(GetRoom().FurnitureTransform(), GenerateId(), OwnerId());
  projectile._thrownBy = Id();
  projectile.SetUp(GetRoom(), asset, {.WorldPosition = Owner().Position(), .Direction = Direction(),
                                      .IsAccountBound = _isAccountBound});
  // Has to follow SetUp, as it reads the descriptor. The projectile then stays inactive until Fire
  // has found a way for it.
  projectile.InitializeMovePattern();
  projectile.Owner().SetActive(false);
  _projectiles.emplace_back(&projectile);
  return projectile;
}

bool Furniture::PrepareFlight(IsoDirection direction, Vector3Int gridStart) {
  if (Speed <= 0 || !_state) return false;
  if (direction != _state->Direction) SetDirection(direction);
  const auto way = GetFurthestInDirection(gridStart, ToFurnitureDirection(direction));
  if (!way) return false;
  // A reused projectile must let go of its last flight before it is set back to the start.
  _movement.Stop(false);
  Owner().SetPosition({way->start.x, Owner().Position().y, way->start.z});
  const float seconds = std::max(float(way->cells) / float(Speed), ShortestMove);
  // Only prepared here; Fire activates the projectile and then plays this. Deactivating at the end
  // hides it until its next turn in the pool.
  _movement = Calm(TweenPosition(Owner(), way->end, VectorOptions::IgnoreY).Duration(seconds))
                  .AutoStop()
                  .DeactivateOnStop();
  return true;
}

}  // namespace Vaziza::VirtualWorld
