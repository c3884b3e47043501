/*
 * Builds the names of assets and animations from a type and a clothing set, and finds the set
 * again in an asset name. Formats come from the type's own settings where they have one, else from
 * the defaults. Where data lists an entry twice, the later one wins.
 */
#include "avatar/AnimationEffectConfig.h"

#include "base/Text.h"

namespace Vaziza {

namespace {

// With "{0}_{1}_effect", Walk and "Skate" this gives "walk_Skate_effect".
std::string Format(std::string_view format, CharacterAnimationType type, std::string_view set) {
  return Replace(Replace(format, "{0}", ToLowerAscii(NameOf(type))), "{1}", set);
}

// What stands in the place of the set.
std::optional<std::string> ExtractSetName(CharacterAnimationType type, std::string_view name, std::string_view format) {
  constexpr std::string_view marker = "#SETNAME#";
  // The marker shows which text the format puts before and after the set; "walk_Skate_effect"
  // without "walk_" and "_effect" leaves "Skate". A format without {1} loses the marker, and there
  // is no set to find.
  const auto filled = Format(format, type, marker);
  const size_t at = filled.find(marker);
  if (at == filled.npos) return std::nullopt;
  const auto before = std::string_view(filled).substr(0, at), after = std::string_view(filled).substr(at + marker.size());
  // The length is compared too, since both parts could overlap: "walk_effect" starts with "walk_"
  // and ends with "_effect", but has 11 characters instead of at least 12.
  if (name.size() < before.size() + after.size() || !name.starts_with(before) || !name.ends_with(after)) return std::nullopt;
  return std::string(name.substr(at, name.size() - before.size() - after.size()));
}

// The last one of its kind counts.
template <class T, class K>
const T* FindLast(const std::vector<T>& all, K T::*key, const auto& wanted) {
  const auto found = std::ranges::find(all.rbegin(), all.rend(), wanted, key);
  // Points into the vector, so it holds only as long as the vector is not changed.
  return found == all.rend() ? nullptr : &*found;
}

}  // namespace

const AnimationEffectConfig::AnimationSet* AnimationEffectConfig::GetSet(std::string_view name) const {
  return FindLast(_sets, &AnimationSet::name, name);
}

std::vector<std::string> AnimationEffectConfig::GetSetNames() const {
  std::vector<std::string> names;
  for (auto& set : _sets) names.push_back(set.name);
  return names;
}

const AnimationEffectConfig::AnimationTypeSettings* AnimationEffectConfig::GetSettings(Type type) const {
  return FindLast(_animationTypeSettings, &AnimationTypeSettings::animationType, type);
}

const std::string& AnimationEffectConfig::GetFormatString(Type type) const {
  const auto* own = GetSettings(type);
  return own && own->formatString ? *own->formatString : _defaultFormatString;
}

const std::string& AnimationEffectConfig::GetAnimationNameFormat(Type type) const {
  const auto* own = GetSettings(type);
  return own && own->animationNameFormat ? *own->animationNameFormat : _defaultAnimationNameFormat;
}

std::string AnimationEffectConfig::GenerateAssetName(Type type, std::string_view set) const {
  return Format(GetFormatString(type), type, set);
}

std::string AnimationEffectConfig::GenerateAnimationName(Type type, std::string_view set) const {
  return Format(GetAnimationNameFormat(type), type, set);
}

std::optional<std::string> AnimationEffectConfig::ExtractSetNameFromAssetName(Type type, std::string_view assetName) const {
  const auto set = ExtractSetName(type, assetName, GetFormatString(type));
  // A name that does not fit the type's own format may still fit the default one.
  return set ? set : ExtractSetName(type, assetName, _defaultFormatString);
}

}  // namespace Vaziza
