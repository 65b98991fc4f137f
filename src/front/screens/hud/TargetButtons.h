#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"
#include <bitset>

namespace GameMain
{
// The actions on another player's character, in the order of the buttons on the card.
OPEN_ENUMERATION(EnumTargetButton, int32_t, TARGET_BUTTON_WHISPER, TARGET_BUTTON_EXCHANGE, TARGET_BUTTON_FIGHT,
                 TARGET_BUTTON_ACCEPT_FIGHT, TARGET_BUTTON_AVENGE, TARGET_BUTTON_FRIEND, TARGET_BUTTON_INVITE_PARTY,
                 TARGET_BUTTON_LEAVE_PARTY, TARGET_BUTTON_EXCLUDE, TARGET_BUTTON_INVITE_GUILD, TARGET_BUTTON_DISMOUNT,
                 TARGET_BUTTON_EXIT_OBSERVER, TARGET_BUTTON_VIEW_EQUIPMENT, TARGET_BUTTON_REQUEST_ENTER_PARTY,
                 TARGET_BUTTON_BUILDING_DESTROY, TARGET_BUTTON_EMOTION_ALLOW, TARGET_BUTTON_VOTE_BLOCK_CHAT,
                 TARGET_BUTTON_REPORT)

using TargetButtons = std::bitset<TARGET_BUTTON_REPORT + 1>;
constexpr uint32_t ExchangeLimitRange = 30; // units; the greatest distance for a trade

bool MayActOnTarget(uint32_t vid); // false while the two characters fight, and for an observer
TargetButtons FindTargetButtons(uint32_t vid, const std::string& name); // the actions that are possible now
void PressTargetButton(EnumTargetButton button, uint32_t vid, const std::string& name);
}
