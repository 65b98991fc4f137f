#pragma once
#include "core/Enumerations.h"
#include "races/Motions.h"
#include <string>

namespace GameMain
{
// The name plate of an entity. The handler of EventCreateEntityHUD creates it and moves it with the entity.
class EntityHUD
{
public:
    virtual ~EntityHUD() = default;
    virtual void SetType(uint32_t race, EnumActorType type) = 0;
    virtual void SetVisibleName(const std::string& richText) = 0;
    virtual void SetGuildName(const std::string& name) = 0; // plain text; empty = none
    virtual void SetMessageBubbleActive(bool isActive) = 0;
    virtual void SetMessageBubbleText(const std::string& text) = 0;
};
}
