#include "server/player/quests/Quests.h"
#include "data/MobTables.h"
#include "net/packets/GCWorld.h"
#include "runtime/Clock.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include <deque>

namespace DevServer
{
using GameMain::MetaData::EnumMobRank;
using GameMain::MetaData::MobData;

void Quests::Start()
{
    On<PacketCGScriptButton>([this](const PacketCGScriptButton& request) {
        constexpr int32_t Number = 0x7FFFFFFF; // the list of quests sets the other bit
        const Quest* quest = FindBy(_world.quests, request._id & Number, &Quest::Index);
        if (!quest || !IsUnderWay(*quest)) return;
        _trackedQuest = quest->Index;
        _player.guide.UpdateSoon();
        if (quest->Race)
            _player.dialogs.SendScript(quest->Level ? _player.guide.HintOf(*quest) : quest->Hint, 0, QUEST_SKIN_NORMAL);
        else
            _player.dialogs.OpenPages(quest->Pages, 0, quest);
    });
    for (const Quest& quest : _world.quests)
        if (IsUnderWay(quest)) Announce(quest);
}

bool Quests::IsUnderWay(const Quest& quest) const
{
    return !_character->doneQuests.contains(quest.Index) &&
           (!quest.Race || _character->takenQuests.contains(quest.Index));
}

// Gives a player without a main quest the one for the present level. Skips quests that need a quest item: only the
// previous quest hands it out.
void Quests::TakeMainQuest()
{
    const Quest* fitting = nullptr;
    for (const Quest& quest : _world.quests)
    {
        if (!quest.Level) continue;
        if (_character->takenQuests.contains(quest.Index)) return;
        const auto isFromBefore = [](const GivenItem& item) {
            const ItemData* kind = FindItemKind(item.Vnum);
            return kind && kind->Type == ITEM_TYPE_QUEST;
        };
        if (std::ranges::any_of(quest.Pages.back().Needs, isFromBefore)) continue;
        if (quest.Level <= Point(POINT_LEVEL) && (!fitting || quest.Level > fitting->Level)) fitting = &quest;
    }
    if (fitting) _character->takenQuests.insert(fitting->Index);
}

bool Quests::SpeakTo(const Npc& npc, uint32_t vid)
{
    const auto concerns = [&](const Quest& quest) { return quest.Race == npc.Race && IsUnderWay(quest); };
    const auto quest = std::ranges::find_if(_world.quests, concerns);
    if (quest == _world.quests.end()) return false;
    _player.dialogs.OpenPages(quest->Pages, vid, &*quest);
    return true;
}

void Quests::Take(uint16_t index)
{
    const Quest* quest = FindBy(_world.quests, index, &Quest::Index);
    if (!quest || _character->doneQuests.contains(index) || !_character->takenQuests.insert(index).second) return;
    if (quest->Level <= Point(POINT_LEVEL))
        _trackedQuest = index; // a quest for a higher level doesn't replace the present goal
    _player.guide.UpdateSoon();
    Announce(*quest);
}

void Quests::Announce(const Quest& quest)
{
    constexpr uint8_t All = 127;
    Send(PacketGCQuestInfo{quest.Index, All, QUEST_PACKET_TYPE_BEGIN, quest.Title, quest.ClockName, quest.ClockValue,
                           quest.CounterName, quest.CounterValue, quest.IconFileName});
    _player.dialogs.SendScript(fmt::format("[QUESTBUTTON idx;{}|name;{}|icon_type;scroll|icon_name;{}][DONE]",
                                           quest.Index, quest.Title, quest.IconFileName),
                               0, QUEST_SKIN_NOWINDOW);
}

void Quests::Restart(uint16_t index)
{
    const Quest* quest = FindBy(_world.quests, index, &Quest::Index);
    if (!quest) throw std::runtime_error(fmt::format("There is no quest {}", index));
    _character->doneQuests.erase(index);
    std::erase_if(_character->kills, [=](const auto& one) { return one.first.first == index; });
    _character->takenQuests.insert(index);
    Announce(*quest);
}

void Quests::End(const Quest& quest)
{
    _character->doneQuests.insert(quest.Index);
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
    if (last.Did == QuestObjective::GUILD && _world.guilds.Of(Id())) return missing;
    return missing + (last.Did != QuestObjective::NONE && !_character->objectives.contains(last.Did));
}

// ---- goals

// Returns the quest that was taken last, else the latest one that suits the player's level, else the first.
const Quest* Quests::TrackedQuest() const
{
    const Quest* latest = nullptr;
    for (const Quest& quest : _world.quests)
    {
        if (!quest.Level || !IsUnderWay(quest)) continue;
        if (quest.Index == _trackedQuest) return &quest;
        if (!latest || quest.Level <= Point(POINT_LEVEL)) latest = &quest;
    }
    return latest;
}
}
