#pragma once

namespace Vaziza {

namespace Shop {
class Gacha;
}

// An answer may get lost, and the program may end in the middle of a spin or while its rewards are shown. Who comes back
// then gets to see what has come of it.
class LostSpins final : public ModuleOf<LostSpins> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;

  void Begin(const Shop::Gacha& gacha);  // before the servers are asked
  void End(bool isKnown);                // the user has seen what there was to see; otherwise it is looked for later

 private:
  Task<> LookFor();
  bool _isSpinning = false;
};

}  // namespace Vaziza
