#pragma once
#include "core/Enumerations.h"
#include "session/GameNetworkStream.h"
#include "session/GameRequests.h"

// What the windows of offline shops share.
namespace GameMain
{
inline std::string_view ShopTitle(std::string_view name) // "owner@title"; the whole name without an owner
{
    const size_t at = name.find('@');
    return at == name.npos ? name : name.substr(at + 1);
}

inline void SayShopIsLeft()
{
    if (GameNetworkStream::Instantiated()) GameRequests::Instance().SendChatPacket("/closeofflineshop", CHAT_TYPE_TALKING);
}
}
