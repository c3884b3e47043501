#pragma once
#include "avatar/CharacterMesh.h"
#include "avatar/PlayOptions.h"

namespace fbs::content {
struct BoneBinding;
struct SlotBinding;
}

namespace Vaziza {

// How one character moves: what plays on its layers, and where that puts its bones. Clips fade into one another; what
// none of them moves rests. Clocks run on the main thread, poses may be computed on any.
class CharacterAnimator {
 public:
  static constexpr float FadeTime = 0.1f;

  // What it wears from now on, seen from both sides or from one. What plays goes on, unless it is another skeleton's.
  void SetAssets(Ref<const CharacterAsset> front, Ref<const CharacterAsset> back, CharacterSide side);
  void SetSide(CharacterSide side);  // if it has that side
  bool IsEmpty() const { return !_meshes[size_t(_side)]; }
  CharacterSide Side() const { return _side; }
  CharacterMesh& Mesh() const { return *_meshes[size_t(_side)]; }
  const CharacterAsset& Asset() const { return Mesh().Asset(); }

  // False if it can't: it has no such layer, or is not seen from this side.
  bool Play(Ref<const CharacterAnimation> clip, PlayOptions options, size_t skeleton = 0);
  void Stop(size_t skeleton, CharacterLayer layer);  // whoever waits for its end hears of it

  struct Playback {
    Ref<const CharacterAnimation> Clip;  // none: what lies below comes back
    float Time = 0, TimeScale = 1;       // seconds
    bool IsLooping = false;
    std::function<void()> OnCompleted{};
    float Weight = 1;    // against what played before
    int LastFrame = -1;  // whose events have been sent
    struct Bone {
      size_t Index;
      const fbs::content::BoneBinding* Binding;
    };
    struct Slot {
      size_t Index;
      const fbs::content::SlotBinding* Binding;
    };
    std::vector<Bone> Bones{};  // that it moves on this side
    std::vector<Slot> Slots{};
    std::vector<uint16_t> Cursors{};  // the key that each of its curves has reached

    float Duration(CharacterSide side) const;
  };
  Playback* Current(CharacterLayer layer = CharacterLayer::Default);  // on the body; none if nothing plays
  const Playback* Current(CharacterLayer layer = CharacterLayer::Default) const {
    return const_cast<CharacterAnimator*>(this)->Current(layer);
  }

  struct Notices {
    std::vector<std::string> Events;
    std::vector<std::function<void()>> Completed;
  };
  Notices Advance(float seconds);

  // Shows the slots as they are now, and tells where each bone takes the art that lies on it.
  void UpdatePose(float seconds, std::span<Transform2D> skin);
  Transform2D BoneMatrix(int bone) const;  // in the space of the character, as of the last pose
  float RootMotion() const { return _rootMotion; }  // how far the character went by itself in the last pose

 private:
  struct Layer {
    size_t Skeleton;
    CharacterLayer Id;
    std::vector<Playback> Playbacks{};  // the last one plays, the others are being left
    std::function<void()> Stopped{};
    float NextIdle = 0;  // of what clothes bring along: seconds
  };
  struct BonePhysics {
    bool HasStarted = false;
    Vector2 Position, Velocity;
    float Angle = 0, AngleVelocity = 0;
  };
  using BoneValues = std::array<float, 8>;  // by CurveProperty

  Layer* FindLayer(size_t skeleton, CharacterLayer id);
  void Bind(const Layer& layer, Playback& playback) const;
  void PlayIdleOfItem(Layer& layer);
  void Evaluate(Playback& playback, std::span<BoneValues> pose);
  void UpdateSlots();
  Transform2D ApplyPhysics(size_t bone, const Transform2D& place, float seconds);

  CharacterSide _side = CharacterSide::Front;
  std::array<std::unique_ptr<CharacterMesh>, 2> _meshes;
  std::vector<Layer> _layers;  // the body's first; later ones win
  std::vector<CharacterMesh::Slot> _slots;  // kept for their memory
  std::vector<Transform2D> _places;
  std::vector<BonePhysics> _physics;
  float _rootMotion = 0;
  std::optional<float> _lastRootPosition;
};

}  // namespace Vaziza
