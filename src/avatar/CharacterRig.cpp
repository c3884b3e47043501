/*
 * Keeps the body of a character dressed, turned towards the camera and animated. Changes of
 * clothes only raise a flag; the next Update turns it into one load, and ShowOutfit hands the
 * result to the renderer. An animation asked for before the first outfit waits in _pending and is
 * started by ShowOutfit. _facingDirection follows the node's rotation, while _billboardDirection
 * is what is drawn, and the two may differ during front-only animations. _skeleton stays null
 * until an outfit has been shown, which is how the other methods know whether there is something
 * to animate.
 */
#include "avatar/CharacterRig.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterAsset.h"
#include "avatar/CharacterManager.h"
#include "avatar/CharacterRenderer.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/UsualQuality.h"
#include "content/IAssetManager.h"
#include "core/Async.h"
#include "core/HashBuilder.h"
#include "device/PerformanceSettings.h"
#include "engine/graphics/Material.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneCamera.h"
#include "items/ClothingPaletteMap.h"

namespace Vaziza {

COMPONENT_CLASS(CharacterRig);

namespace {

constexpr float DirectionTolerance = 0.005f;  // who turns slowly past the camera doesn't flicker
constexpr Vector3 Forward{0, 0, 1}, Up{0, 1, 0};

Vector3 Flattened(Vector3 direction) { return Normalized(Vector3{direction.x, 0, direction.z}); }

constexpr float ShadowDepth = 0.8f;  // against its width

}  // namespace

CharacterRig& CharacterRig::Instantiate(ICharacter& character, const CharacterRigSettings& settings,
                                        Engine::Node* parent, std::optional<ImageQuality> quality,
                                        Ref<const Engine::Material> material) {
  // Read once, here: rigs that exist keep their quality when the flag changes. A quality given by
  // the caller comes before both.
  const bool isNear = Module::Get<CharacterManager>().UseAvatarWorldHighRenderQuality;
  const auto usual = isNear ? PerformanceSettings::AvatarWorldHighRenderQuality : UsualAvatarQuality();
  auto& node = (parent ? *parent : character.CharacterNode()).AddChild("Rig");
  return node.Add<CharacterRig>(character, settings, quality.value_or(usual), std::move(material));
}

CharacterRig::CharacterRig(ICharacter& character, const CharacterRigSettings& settings, ImageQuality quality,
                           Ref<const Engine::Material> material)
    : _character(character), _settings(settings), _material(std::move(material)), _quality(quality) {}

CharacterRig::~CharacterRig() = default;

void CharacterRig::OnCreated() {
  // The shadow hangs below the owner and not below the billboard, so that mirroring and stretching
  // the latter leaves it alone.
  _billboard = &Owner().AddChild("Billboard");
  _renderer = &_billboard->AddChild("Character").Add<CharacterRenderer>(Module::Get<CharacterManager>().Rendering());
  _connections.push_back(_renderer->OnAnimationEvent.Add([this](auto& name) { OnAnimationEvent.Send(name); }));
  _connections.push_back(_renderer->OnUpdated.Add([this] { OnAnimationUpdated.Send(); }));
  if (_settings.hasShadow) {
    _shadow = &Module::Get<CharacterManager>().AddShadow(Owner());
    _shadow->SetLocalScale({});  // until the skeleton tells
  }
  UpdateBillboard(nullptr, true);
}

void CharacterRig::OnEnabled() {
  if (auto* manager = CharacterManager::Instance()) manager->RegisterRig(*this);
}

void CharacterRig::OnDisabled() {
  if (auto* manager = CharacterManager::Instance()) manager->UnregisterRig(*this);
}

void CharacterRig::OnDestroyed() {
  // The renderer's events capture a plain this, so they are disconnected here, and a load that
  // still runs is cancelled.
  AsyncContext::Cancel(_loading);
  _connections.clear();
}

void CharacterRig::Update() {
  if (_tryAgainAt > 0 && Clock::Current().Seconds() >= _tryAgainAt) {
    _tryAgainAt = 0;
    // Forced, because with the same outfit the key would make UpdateOutfit return at once.
    SetOutfitDirty(true);
  }
  // Cleared before the call, so that a change made meanwhile counts for the next frame. Several
  // changes between two updates cost one load.
  if (std::exchange(_isOutfitDirty, false)) UpdateOutfit();
  if (_renderer->IsVisible()) UpdateBillboard();
}

// --- What it wears

// A network that is back brings what it kept, without anybody asking for it.
void CharacterRig::TryAgainLater() {
  constexpr double first = 5;
  constexpr int most = 6;  // some things don't exist
  // Waits 5, 10, 20, 40, 80 and 160 seconds after one failure and the next, then sets no further
  // time.
  if (_failures < most) _tryAgainAt = Clock::Current().Seconds() + first * (1 << _failures);
  ++_failures;
}

void CharacterRig::SetOutfitDirty(bool force) {
  _isOutfitDirty = true;
  if (force) _outfitKey = 0;
}

void CharacterRig::SetQuality(ImageQuality quality) {
  // Forced, since the quality isn't part of the key; colours are, so SetColors needn't do it.
  if (std::exchange(_quality, quality) != quality) SetOutfitDirty(true);
}

void CharacterRig::SetColors(Ref<const ClothingPaletteMap> colors) {
  _colors = std::move(colors);
  SetOutfitDirty();
}

std::span<const CharacterAttribute> CharacterRig::Attributes() const {
  return _renderer->Animator().IsEmpty() ? std::span<const CharacterAttribute>()
                                         : _renderer->Animator().Asset().Attributes();
}

void CharacterRig::UpdateOutfit() {
  const auto all = _character.Outfits();
  std::vector<ClothingEntity> clothing;
  bool includeFallbacks = false;
  for (auto& [outfit, skeletonId] : all) {
    clothing.insert(clothing.end(), outfit.Clothing().begin(), outfit.Clothing().end());
    includeFallbacks |= outfit.IncludeFallbacks();
  }
  // Nothing to wear leaves the old looks as they are. Past this line there is at least one outfit,
  // so all.front() exists.
  if (clothing.empty()) return;
  const CharacterOutfit outfit{Outfit(std::move(clothing), nullptr, includeFallbacks), all.front().SkeletonId};
  HashBuilder hash;
  outfit.AddTo(hash);
  if (_colors) _colors->AddTo(hash);
  if (std::exchange(_outfitKey, hash.ToHash()) == hash.ToHash()) return;
  _tryAgainAt = 0;

  AsyncContext::Cancel(_loading);
  // The task works on copies and a handle, because the rig may change or be destroyed while it
  // waits.
  _loading = Async::Run([self = Engine::Handle(this), outfit, quality = _quality, colors = _colors,
                         material = _material, forceFront = _forceFront](Ref<AsyncContext> context) -> Task<> {
    // Tells whether the rig still exists and this is its latest load, and if so lets go of
    // _loading. It therefore says yes only once for each load.
    auto done = [&] { return self && self->_loading == context ? std::exchange(self->_loading, nullptr) : nullptr; };
    try {
      Parts parts;
      parts.skeleton = co_await Module::Get<IAssetManager>().LoadAssetAsync<CharacterSkeleton>(outfit.SkeletonId);
      auto load = [&](CharacterSide side) {
        return CharacterAsset::LoadAsync(outfit, side, quality, colors, material);
      };
      auto front = load(CharacterSide::Front);
      // No back is loaded if the front is forced or the skeleton has none; parts.back stays null
      // then.
      if (!forceFront && parts.skeleton->GetSide(CharacterSide::Back)) parts.back = co_await load(CharacterSide::Back);
      parts.front = co_await std::move(front);
      if (!done()) co_return;
      // Worked out before parts is moved away. What is incomplete is shown all the same and loaded
      // again later.
      const bool isComplete = parts.front->IsComplete && (!parts.back || parts.back->IsComplete);
      self->ShowOutfit(outfit, std::move(parts));
      // ShowOutfit runs callbacks and listeners, and these may destroy the rig.
      if (!self) co_return;
      if (isComplete) self->_failures = 0;
      else self->TryAgainLater();
    } catch (...) {
      // Passed on without another try: a load that was replaced, a rig that is gone, or an error
      // from ShowOutfit, as done() was used up before it.
      if (!done()) throw;
      // Otherwise the failed outfit would count as worn, and a plain SetOutfitDirty would do
      // nothing.
      self->_outfitKey = 0;
      self->TryAgainLater();
      if (self->_failures == 1) throw;  // the others say the same
    }
  });
}

void CharacterRig::ShowOutfit(const CharacterOutfit& outfit, Parts parts) {
  // Compares with the old skeleton, so this and the next check have to come before _skeleton is
  // replaced.
  if (_shadow && _skeleton != parts.skeleton) {
    const float size = parts.skeleton->ShadowSize() * _settings.baseRenderScale;
    _shadow->SetLocalScale({size, size * ShadowDepth, 1});
    const auto position = parts.skeleton->ShadowPosition();
    _shadow->SetLocalPosition({position.x, _settings.shadowHeight, position.y});
  }
  if (_skeleton && _skeleton != parts.skeleton) _animation = nullptr;
  // Set together with the animator's assets: GetAnimationOverride reads them without a check, and
  // PlayAnimation calls it only once there is a skeleton.
  _skeleton = std::move(parts.skeleton);
  _renderer->Initialize(std::move(parts.front), std::move(parts.back), ToSide(_facingDirection));
  _character.CharacterNode().ForEachBelow<ICharacterAttributeProvider>(
      [this](ICharacterAttributeProvider& provider) { provider.UpdateAttributes(Attributes()); }, true);
  // Forced, because the new assets need their side even if the direction is the same.
  UpdateBillboard(_animation.get(), true);
  // Taken out before it's played, as PlayAnimation clears _pending and would treat it as an old
  // request.
  if (auto request = std::exchange(_pending, std::nullopt)) {
    if (request->animation) {
      PlayAnimation(std::move(request->animation), std::move(request->options));
    } else {
      PlayAnimation(request->animationId, std::move(request->options));
    }
  } else if (auto* playing = _renderer->Animator().Current()) {
    // What it wears now may move in another way.
    if (auto override = GetAnimationOverride(_animation); override && override != _animation) {
      // Goes on at the same part: halfway through 2 seconds becomes halfway through 3. There is no
      // second override, which could pick another one at random.
      PlayAnimation(override, {.loop = playing->IsLooping, .timeScale = playing->TimeScale,
                               .normalizedTime = AnimationNormalizedTime(),
                               .onCompleted = std::move(playing->OnCompleted), .allowOverride = false});
    }
  }
  // Last, so that listeners find the new outfit, its side and its animation in place.
  OnOutfitLoaded.Send(outfit);
}

// --- Where it looks

void CharacterRig::UpdateBillboard(const CharacterAnimation* animation, bool force) {
  auto* camera = _character.BillboardCamera();
  if (!camera) return;
  const auto angles = camera->Owner().Rotation().EulerAngles();
  _billboard->SetRotation(Quaternion::Euler({_enablePitchBillboard ? angles.x : 0, angles.y, 0}));
  if (_shadow) _shadow->SetRotation(Quaternion::Euler({90, angles.y, 0}));
  if (_character.IsAnchored() && !_character.IsMoving()) _character.UpdateAnchor(*camera);
  // Before the scale below, which mirrors by the _billboardDirection that is set here.
  UpdateSide(animation, force);
  const float cosine = std::cos(angles.x * DegreesToRadians);
  // An upright picture seen from above looks shorter by the cosine, which this makes up for: 30
  // degrees give about 1.15, while 60 would give 2 and are held at 1.5. Pitched billboards face
  // the camera and need none.
  const float stretch = _enablePitchBillboard || cosine <= 0 ? 1 : std::clamp(1 / cosine, 1.0f, 1.5f);
  const float scale = _settings.baseRenderScale;
  _billboard->SetLocalScale({_renderScale.x * scale * (IsMirrored(_billboardDirection) ? -1 : 1),
                             _renderScale.y * scale * stretch, _renderScale.z * scale});
}

void CharacterRig::UpdateSide(const CharacterAnimation* animation, bool force) {
  // Where the character looks is kept apart from what is drawn, so that a front-only animation can
  // bring the front forward without losing the direction.
  _facingDirection = CalcFacingDirection();
  auto direction = _facingDirection;
  if (IsSeenFromFrontOnly(animation)) direction = ToFront(direction);
  if (direction == _billboardDirection && !force) return;
  const bool hasTurned = ToSide(std::exchange(_billboardDirection, direction)) != ToSide(direction);
  if (!_renderer->Animator().IsEmpty()) _renderer->Animator().SetSide(ToSide(direction));
  auto* camera = _character.BillboardCamera();
  if (hasTurned && _character.IsAnchored() && !_character.IsMoving()) _character.UpdateAnchor(*camera);
}

fbs::geometry::IsoDirection CharacterRig::CalcFacingDirection() const {
  const auto direction = _character.CharacterNode().Rotation() * Forward;
  const auto ahead = Flattened(_character.BillboardCamera()->Owner().Rotation() * Forward);
  // A side is taken above 0.005 and left only at -0.005 or below: at 0.003 whoever looked right
  // still does, and so does whoever looked left.
  auto isBeyond = [](float value, bool isSoAlready) { return value > (isSoAlready ? -1 : 1) * DirectionTolerance; };
  // Fronts are drawn looking right and backs looking left, so right is an unmirrored front or a
  // mirrored back.
  const bool wasRight = IsMirrored(_facingDirection) != IsFront(_facingDirection);
  const bool isRight = isBeyond(Dot(direction, Cross(Up, ahead)), wasRight);
  const bool isFront = isBeyond(-Dot(direction, ahead), IsFront(_facingDirection));
  const auto back = isRight ? IsoDirection::BackRight : IsoDirection::BackLeft;
  const bool hasBack = !_skeleton || _skeleton->GetSide(CharacterSide::Back);
  const bool isForced = _forceFront || !hasBack || (!_character.IsIdle() && IsSeenFromFrontOnly(_animation.get()));
  return isFront || isForced ? ToFront(back) : back;
}

bool CharacterRig::IsSeenFromFrontOnly(const CharacterAnimation* animation) const {
  return _forceFrontDuringFrontOnlyAnimations && animation && animation->IsFrontOnly();
}

void CharacterRig::Look(Vector3 direction, bool leftRightOnly) {
  auto* camera = _character.BillboardCamera();
  if (!camera) return;
  const auto wanted = Flattened(direction);
  if (leftRightOnly) {
    // Left and right are judged as the camera sees them; front or back stays as it is.
    const bool isLeft = Dot(wanted, Cross(Up, Flattened(camera->Owner().Rotation() * Forward))) < 0;
    const bool isFront = IsFront(_facingDirection);
    Look(isFront ? (isLeft ? IsoDirection::FrontLeft : IsoDirection::FrontRight)
                 : (isLeft ? IsoDirection::BackLeft : IsoDirection::BackRight));
  } else if (wanted != Vector3()) {
    _character.CharacterNode().SetRotation(Quaternion::LookRotation(wanted));
    UpdateBillboard();
  }
}

void CharacterRig::LookAt(Vector3 position, bool leftRightOnly) {
  const auto way = position - _character.CharacterNode().Position();
  // Closer than 0.01 the way has no dependable direction, so the character keeps looking where it
  // did.
  if (Length(way) >= 0.01f) Look(way, leftRightOnly);
}

void CharacterRig::Look(IsoDirection direction) {
  auto* camera = _character.BillboardCamera();
  if (!camera) return;
  auto& node = _character.CharacterNode();
  auto angles = node.Rotation().EulerAngles();
  angles.y = ToCenteredYRotation(direction, camera->Owner().Rotation().EulerAngles().y);
  node.SetRotation(Quaternion::Euler(angles));
  UpdateBillboard();
}

void CharacterRig::FaceFront() {
  if (!IsFront(_facingDirection)) Look(ToFront(_facingDirection));
}

void CharacterRig::FaceBack() {
  if (IsFront(_facingDirection)) Look(Flipped(_facingDirection));
}

Vector3 CharacterRig::RenderPosition() const { return _renderer->RenderPosition(); }
void CharacterRig::SetRenderPosition(Vector3 position) { _renderer->SetRenderPosition(position); }
bool CharacterRig::RenderShadow() const { return _shadow && _shadow->IsActive(); }
void CharacterRig::SetRenderShadow(bool show) {
  if (_shadow) _shadow->SetActive(show);
}
Engine::PropertyBlock& CharacterRig::Properties() { return _renderer->Properties(); }

// --- What it does

void CharacterRig::SetPending(std::optional<Request> request, bool completeOld) {
  // Replaced before the callback runs, so that a request made by the callback isn't overwritten
  // here.
  const auto old = std::exchange(_pending, std::move(request));
  if (old && completeOld && old->options.onCompleted) old->options.onCompleted();
}

bool CharacterRig::PlayAnimation(const std::string& animationId, PlayOptions options) {
  // Until there is a skeleton, the latest request for the default layer waits for ShowOutfit, and
  // true doesn't yet mean that the animation exists. Other layers are refused.
  if (!_skeleton) {
    if (options.layer != CharacterLayer::Default) return false;
    SetPending(std::nullopt, options.completeOld);
    _pending = Request{.animationId = animationId, .options = std::move(options)};
    return true;
  }
  return PlayAnimation(_skeleton->FindAnimation(animationId), std::move(options));
}

bool CharacterRig::PlayAnimation(Ref<const CharacterAnimation> animation, PlayOptions options) {
  if (!animation) return false;
  // Noted now, as options is moved away below.
  const bool isDefault = options.layer == CharacterLayer::Default;
  if (isDefault) SetPending(std::nullopt, options.completeOld);
  if (!_skeleton) {
    if (isDefault) _pending = Request{.animation = std::move(animation), .options = std::move(options)};
    return isDefault;
  }
  if (options.allowOverride) animation = GetAnimationOverride(animation);
  if (!animation) return false;
  // The animation is passed along because _animation is still the old one.
  if (isDefault) UpdateBillboard(animation.get());  // it may have to be seen from the front
  if (!_renderer->Animator().Play(animation, std::move(options))) return false;
  if (isDefault) _animation = std::move(animation);
  return true;
}

// Who wears other idle animations has no breaks but their own.
Ref<const CharacterAnimation> CharacterRig::GetAnimationOverride(const Ref<const CharacterAnimation>& animation) const {
  const auto type = animation->Type();
  if (type == CharacterAnimationType::Unknown) return animation;
  const auto& worn = _renderer->Animator().Asset();
  if (auto override = worn.GetRandomAnimation(type)) return override;
  const bool isBreak = type == CharacterAnimationType::IdleBreak || type == CharacterAnimationType::ShortIdleBreak;
  // Null makes PlayAnimation return false before it touches the animator, so the break is left out
  // and what was playing goes on.
  return isBreak && worn.GetRandomAnimation(CharacterAnimationType::Idle) ? nullptr : animation;
}

void CharacterRig::StopAllAnimations(int skeletonIndex, CharacterLayer layer) {
  // Just this layer of the first skeleton has a pending request and a remembered animation to
  // clear.
  const bool isMain = skeletonIndex == 0 && layer == CharacterLayer::Default;
  if (isMain) SetPending(std::nullopt, true);
  _renderer->Animator().Stop(size_t(skeletonIndex), layer);
  if (isMain) _animation = nullptr;
}

void CharacterRig::SetTalking(bool talks) {
  constexpr auto layer = CharacterLayer::Talking;
  // Talking counts only while the front is drawn, so after a turn it's the next call that starts
  // or stops it.
  talks = talks && IsFront(_billboardDirection);
  if (talks == (_renderer->Animator().Current(layer) != nullptr)) return;
  if (talks) PlayAnimation("talking", {.loop = true, .layer = layer});
  else StopAllAnimations(0, layer);
}

void CharacterRig::SetAnimationSpeed(float speed, CharacterLayer layer) {
  if (auto* playing = _renderer->Animator().Current(layer)) playing->TimeScale = speed;
}

std::string CharacterRig::AnimationName() const { return _animation ? _animation->Name() : std::string(); }

bool CharacterRig::IsAnimationLooping() const {
  const auto* playing = _renderer->Animator().Current();
  return playing && playing->IsLooping;
}

float CharacterRig::AnimationTime() const {
  const auto* playing = _renderer->Animator().Current();
  return playing ? playing->Time : 0;
}

float CharacterRig::AnimationNormalizedTime() const {
  const auto* playing = _renderer->Animator().Current();
  // The length may depend on the side, so the one that is shown counts: 0.5 seconds of 2 give
  // 0.25.
  return playing ? playing->Time / playing->Duration(_renderer->Animator().Side()) : 0;
}

bool CharacterRig::HasAnimation(std::string_view animationId) const {
  const auto animation = _skeleton ? _skeleton->FindAnimation(animationId) : nullptr;
  return animation && animation->HasSide(CharacterSide::Front);
}

Ref<const CharacterAnimation> CharacterRig::GetRandomAnimation(CharacterAnimationType type) const {
  const auto animation = _skeleton ? _skeleton->GetRandomAnimation(type) : nullptr;
  // This is null, too, if what is worn rules out the break.
  return animation ? GetAnimationOverride(animation) : nullptr;
}

}  // namespace Vaziza
