#include "server/player/quests/Quests.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
void Quests::Start()
{
    On(&Quests::PressButton);
    for (const Quest& quest : _world.quests)
        if (IsUnderWay(quest)) Announce(quest);
}

void Quests::PressButton(const PacketCGScriptButton& request)
{
    constexpr int32_t IndexBits = 0x7FFFFFFF; // the client's list of quests sets the other bit
    const Quest* quest = FindBy(_world.quests, request._id & IndexBits, &Quest::Index);
    if (!quest || !IsUnderWay(*quest)) return;
    if (quest->IsMain()) _character->trackedQuest = quest->Index;
    _player.guide.UpdateSoon();
    const bool isWithoutNpc = !quest->Race;
    if (isWithoutNpc) return _player.dialogs.OpenPages(quest->Pages, 0, quest);
    _player.dialogs.SendScript(_player.guide.HintFor(*quest), 0, QUEST_SKIN_NORMAL);
}

bool Quests::IsUnderWay(const Quest& quest) const
{
    return !_character->doneQuests.contains(quest.Index) &&
           (!quest.Race || quest.IsFromStart || _character->takenQuests.contains(quest.Index));
}

void Quests::TakeMainQuest()
{
    // Only the previous quest hands out quest items, so a quest that needs one can't be the first.
    const auto isQuestItem = [](const GivenItem& item) {
        const ItemData* kind = FindItemKind(item.Vnum);
        return kind && kind->Type == ITEM_TYPE_QUEST;
    };
    const Quest* best = nullptr;
    for (const Quest& quest : _world.quests)
    {
        if (!quest.IsMain()) continue;
        if (_character->takenQuests.contains(quest.Index)) return;
        if (quest.Level > Point(POINT_LEVEL) || std::ranges::any_of(quest.Pages.back().Needs, isQuestItem)) continue;
        if (!best || quest.Level > best->Level) best = &quest;
    }
    if (best) _character->takenQuests.insert(best->Index);
}

bool Quests::OpenDialogOf(const Npc& npc, uint32_t vid)
{
    const Quest* next = nullptr;
    for (const Quest& quest : _world.quests)
    {
        if (quest.Race != npc.Race || !IsUnderWay(quest)) continue;
        const bool isDone = !CountMissing(quest);
        if (quest.IsFromStart && !isDone) continue; // the NPC does its usual work until then
        // Quests that the player has taken come first, and among them one that only needs its reward.
        if (!next || next->IsFromStart || (isDone && CountMissing(*next))) next = &quest;
    }
    if (!next) return false;
    _player.dialogs.OpenPages(next->Pages, vid, next);
    return true;
}

void Quests::Take(uint16_t index, bool isFollowUp)
{
    const Quest* quest = FindBy(_world.quests, index, &Quest::Index);
    if (!quest || _character->doneQuests.contains(index) || !_character->takenQuests.insert(index).second) return;
    const Quest* tracked = FindBy(_world.quests, _character->trackedQuest, &Quest::Index);
    const bool keepsGoal = isFollowUp && tracked && IsUnderWay(*tracked); // which isn't the quest that has just ended
    if (quest->IsMain() && quest->Level <= Point(POINT_LEVEL) && !keepsGoal) _character->trackedQuest = index;
    _player.guide.UpdateSoon();
    Announce(*quest);
}

void Quests::Announce(const Quest& quest)
{
    constexpr uint8_t AllFields = 127; // bits of EnumQuestPacketSend
    Send(PacketGCQuestInfo{quest.Index, AllFields, QUEST_PACKET_TYPE_BEGIN, quest.Title, quest.ClockName,
                           quest.ClockValue, quest.CounterName, quest.CounterValue, quest.IconFileName});
    _player.dialogs.SendScript(fmt::format("[QUESTBUTTON idx;{}|name;{}|icon_type;scroll|icon_name;{}][DONE]",
                                           quest.Index, quest.Title, quest.IconFileName),
                               0, QUEST_SKIN_NOWINDOW);
}

void Quests::Restart(uint16_t index)
{
    const Quest* quest = FindBy(_world.quests, index, &Quest::Index);
    if (!quest) throw std::runtime_error(fmt::format("There is no quest {}", index));
    _character->doneQuests.erase(index);
    std::erase_if(_character->kills, [=](const auto& entry) { return entry.first.first == index; });
    _character->takenQuests.insert(index);
    Announce(*quest);
}

void Quests::Complete(const Quest& quest)
{
    _character->doneQuests.insert(quest.Index);
    // Despite its name, the flag only says that the packet contains a type: here it is the end.
    Send(PacketGCQuestInfo{quest.Index, QUEST_SEND_IS_BEGIN, QUEST_PACKET_TYPE_END});
    _player.dialogs.SendScript(fmt::format("[QUESTBUTTON_CLOSE idx;{}][DONE]", quest.Index), 0, QUEST_SKIN_NOWINDOW);
}

// ---- progress

void Quests::CountKill(uint32_t race)
{
    for (const Quest& quest : _world.quests)
        if (quest.Race && IsUnderWay(quest))
            for (const Kills& wanted : quest.Pages.back().Kills)
                if (wanted.Race == race) ++_character->kills[{quest.Index, race}];
    _player.guide.UpdateSoon();
}

uint32_t Quests::KillsLeft(const Quest& quest, const Kills& wanted) const
{
    const uint32_t* killed = FindIn(_character->kills, std::pair(quest.Index, wanted.Race));
    return wanted.Count - std::min(wanted.Count, killed ? *killed : 0);
}

uint32_t Quests::CountMissing(const Quest& quest)
{
    const DialogPage& last = quest.Pages.back();
    uint32_t missing = 0;
    for (const Kills& wanted : last.Kills)
        missing += KillsLeft(quest, wanted);
    for (const GivenItem& item : last.Needs)
        missing += item.Count - std::min(item.Count, _player.inventory.CountOwned(item.Vnum));
    const bool hasAchieved = last.Did == QuestObjective::NONE || _character->objectives.contains(last.Did) ||
                             (last.Did == QuestObjective::GUILD && _world.guilds.Of(Id()));
    return hasAchieved ? missing : missing + 1;
}

// Returns the main quest that the player has chosen, else the latest one for the player's level, else the first.
const Quest* Quests::TrackedQuest() const
{
    const Quest* latest = nullptr;
    for (const Quest& quest : _world.quests)
    {
        if (!quest.IsMain() || !IsUnderWay(quest)) continue;
        if (quest.Index == _character->trackedQuest) return &quest;
        if (!latest || quest.Level <= Point(POINT_LEVEL)) latest = &quest;
    }
    return latest;
}
}
