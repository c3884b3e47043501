#pragma once
#include "avatar/Outfit.h"
#include "core/UndoStack.h"

namespace Vaziza {

// A step of dressing. Each time it is applied it changes places with what the editor shows.
class OutfitUndoCommand final : public Design::UndoCommand {
 public:
  class IContext {  // the editor
   public:
    virtual ~IContext() = default;
    virtual Outfit GetOutfit() const = 0;
    virtual void SetOutfit(const Outfit& outfit, bool isPaletteUpdate) = 0;
  };
  enum class Kind { Items, Palette, Layering, Height };

  OutfitUndoCommand(IContext& context, Outfit outfit, Kind kind = Kind::Items)
      : Type(kind), _context(context), _outfit(std::move(outfit)) {}
  const Kind Type;

 protected:
  void Apply() override {
    auto before = _context.GetOutfit();
    _context.SetOutfit(_outfit, Type == Kind::Palette);
    _outfit = std::move(before);
  }

 private:
  IContext& _context;
  Outfit _outfit;
};

}  // namespace Vaziza
