#pragma once
#include "core/Names.h"
#include "runtime/Enumeration.h"
#include "runtime/Object.h"

namespace GameMain
{
class IActor;
ENUMERATION(EnumTextTailType, uint8_t, Entity, Item)

// What hangs over a character or over something on the ground: its name and what it says. TextTailManager shows and hides it.
class TextTail final : public Component
{
public:
    EnumTextTailType Type = EnumTextTailType::Entity;
    uint32_t VID = 0;
    Ref<IActor> Owner;
    float Height = 0; // over its owner
    std::string Text, ChatText;
    bool IsChatVisible = false;

    void OnUpdate(); // follows its owner
};
}
