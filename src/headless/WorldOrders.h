#pragma once
#include "headless/Orders.h"

namespace Vaziza {

struct RoomAddress;

// Those that concern a world in three dimensions.
class WorldOrders final : public Orders {
 public:
  using Join = std::function<Task<>(RoomAddress address)>;
  explicit WorldOrders(Join join);
  // What somebody says there. Over when the server has repeated it.
  static Task<> Say(std::string text, std::string userId, bool isWhisper);

 private:
  struct Heard {
    std::string user, text;
    bool isWhisper;
  };

  Task<> WalkTo(Vector3 place);
  void Moderate(const OrderWords& words);
  std::string KnowWorld() const;

  std::vector<Heard> _heard;  // since the user came
  std::vector<Connection> _listening;
};

}  // namespace Vaziza
