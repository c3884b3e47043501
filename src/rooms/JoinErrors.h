#pragma once
#include "rooms/RoomAddress.h"

namespace Vaziza {

// The user could not get into a room.
class RoomJoinException : public Error {
 public:
  RoomJoinException(Vaziza::RoomAddress address, std::exception_ptr cause)
      : Error(MessageOf(cause)), RoomAddress(std::move(address)), Cause(std::move(cause)) {}

  Vaziza::RoomAddress RoomAddress;
  std::exception_ptr Cause;
};

// A world takes too much of the device, and has to go.
class WorldTooLargeException : public Error {
 public:
  using Error::Error;
};

enum class JoinChannelErrorCode { RequiresAgeVerification, NoPermission, InvalidChannel, Unknown };

// The user could not get into a voice channel.
class JoinChannelException : public Error {
 public:
  JoinChannelException(JoinChannelErrorCode errorCode, std::string channelId)
      : ErrorCode(errorCode), ChannelId(std::move(channelId)) {}

  JoinChannelErrorCode ErrorCode;
  std::string ChannelId;
};

}  // namespace Vaziza
