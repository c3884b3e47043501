#pragma once
#include "avatar/CharacterAnimationType.h"
#include "engine/DataAsset.h"

namespace Vaziza {

// How the movements are called that clothes bring along. Whoever wears a piece with the set "Skate" walks as
// "ao-walk-Skate" says, and does all else of that set likewise.
class AnimationEffectConfig final : public Engine::DataAsset {
 public:
  using Type = CharacterAnimationType;
  struct AnimationTypeSettings {  // of a type that is called otherwise
    Type animationType{};
    std::optional<std::string> formatString{}, animationNameFormat{};
    void ReadFields(Engine::DataReader& fields) { FIELDS(animationType, formatString, animationNameFormat); }
  };
  struct AnimationSet {
    std::string name{};
    std::vector<Type> animationTypes{};
    void ReadFields(Engine::DataReader& fields) { FIELDS(name, animationTypes); }
  };

  const std::string& DefaultSetName() const { return _defaultSetName; }
  const AnimationSet* GetSet(std::string_view name) const;  // none: there is no such set
  std::vector<std::string> GetSetNames() const;

  // In formats {0} is the type, in lower case, and {1} the set.
  const AnimationTypeSettings* GetSettings(Type type) const;  // none: it has no own
  const std::string& GetFormatString(Type type) const;
  const std::string& GetAnimationNameFormat(Type type) const;
  std::string GenerateAssetName(Type type, std::string_view set) const;
  std::string GenerateAnimationName(Type type, std::string_view set) const;
  std::optional<std::string> ExtractSetNameFromAssetName(Type type, std::string_view assetName) const;

 protected:
  void ReadFields(Engine::DataReader& fields) override {
    FIELDS(_defaultFormatString, _defaultAnimationNameFormat, _animationTypeSettings, _sets, _defaultSetName);
  }

 private:
  using enum CharacterAnimationType;
  std::string _defaultFormatString = "{0}_{1}_effect", _defaultAnimationNameFormat = "ao-{0}-{1}";
  std::vector<AnimationTypeSettings> _animationTypeSettings;
  std::vector<AnimationSet> _sets{{"Movement", {Walk, WalkDiagonal, WalkVertical, Jog, JogDiagonal, JogVertical, Run,
                                                RunDiagonal, RunVertical, Idle}}};
  std::string _defaultSetName = "Movement";
};

}  // namespace Vaziza
