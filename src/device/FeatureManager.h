#pragma once

namespace Vaziza {

// Which features the servers have switched on for the user, in this session.
class FeatureManager final : public ModuleOf<FeatureManager> {
 public:
  using Feature = fbs::user::UserFeatureContent;
  bool IsEnabled(Feature feature) const { return std::ranges::find(_features, feature) != _features.end(); }

  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  std::vector<Feature> _features;
};

}  // namespace Vaziza
