#include "social/SocialLink.h"

#include "net/WireBuilder.h"

namespace Vaziza {

SocialLink SocialLink::Read(const fbs::user::SocialLink& link) {
  return {flatbuffers::GetString(link.value()), link.type()};
}

flatbuffers::Offset<fbs::user::SocialLink> SocialLink::Serialize(WireBuilder& builder) const {
  return fbs::user::CreateSocialLink(builder, Type, builder.Text(Value));
}

}  // namespace Vaziza
