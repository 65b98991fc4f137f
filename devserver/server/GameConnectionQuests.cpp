#include "runtime/Clock.h"
#include "runtime/Find.h"
#include "server/GameConnection.h"

// Quests and dialogs. The text of a dialog is a script that the client runs.
namespace DevServer
{
void GameConnection::OpenQuests()
{
    On<PacketCGScriptAnswer>([this](const PacketCGScriptAnswer& request) { AnswerDialog(request._id); });
    On<PacketCGQuestInputString>([this](const PacketCGQuestInputString& request) {
        _typed = request._str;
        // The next page would run them as a script command.
        std::erase_if(_typed, [](char letter) { return letter == '[' || letter == ']'; });
        if (IsBlank(_typed)) _typed = Name();
        AnswerDialog(0);
    });
    On<PacketCGScriptSelectItem>([this](const PacketCGScriptSelectItem& request) {
        // 0: no item selected.
        const GameItemData* item = request._pos ? ItemAt(ItemPos(int32_t(request._pos))) : nullptr;
        _typed = std::to_string(item ? item->Vnum : 0);
        AnswerDialog(item ? 0 : 1);
    });
    On<PacketCGScriptButton>([this](const PacketCGScriptButton& request) {
        constexpr int32_t Number = 0x7FFFFFFF; // the list of quests sets the other bit
        const Quest* quest = FindBy(_world.quests, request._id & Number, &Quest::Index);
        if (!quest || !IsUnderWay(*quest)) return;
        _leading = quest->Index;
        _looksForWay = 0;
        if (quest->Race)
            SendScript(quest->Level ? HintOf(*quest) : quest->Hint, 0, QUEST_SKIN_NORMAL);
        else
            OpenDialog(quest->Pages, 0, quest);
    });
    On<PacketCGQuestRewardSelect>(
        [this](const PacketCGQuestRewardSelect& request) { ChooseReward(request._selectionIndex); });
    On<PacketCGQuestConfirm>([this](const PacketCGQuestConfirm& request) {
        if (!_world.wars.Answer(_world, *this, request._answer)) Inform(request._answer ? "SAY_AGREED" : "SAY_REFUSED");
    });
    for (const Quest& quest : _world.quests)
        if (IsUnderWay(quest)) BeginQuest(quest);
}

bool GameConnection::IsUnderWay(const Quest& quest) const
{
    return !_character->doneQuests.contains(quest.Index) &&
           (!quest.Race || _character->takenQuests.contains(quest.Index));
}

// Returns false if none of the player's quests involves this NPC.
bool GameConnection::SpeakOfQuest(const Npc& npc, uint32_t vid)
{
    const auto concerns = [&](const Quest& quest) { return quest.Race == npc.Race && IsUnderWay(quest); };
    const auto quest = std::ranges::find_if(_world.quests, concerns);
    if (quest == _world.quests.end()) return false;
    OpenDialog(quest->Pages, vid, &*quest);
    return true;
}

void GameConnection::TakeQuest(uint16_t index)
{
    const Quest* quest = FindBy(_world.quests, index, &Quest::Index);
    if (!quest || _character->doneQuests.contains(index) || !_character->takenQuests.insert(index).second) return;
    if (quest->Level <= Point(POINT_LEVEL))
        _leading = index; // a quest for a higher level doesn't replace the present goal
    _looksForWay = 0;
    BeginQuest(*quest);
}

void GameConnection::BeginQuest(const Quest& quest)
{
    constexpr uint8_t All = 127;
    Send(PacketGCQuestInfo{quest.Index, All, QUEST_PACKET_TYPE_BEGIN, quest.Title, quest.ClockName, quest.ClockValue,
                           quest.CounterName, quest.CounterValue, quest.IconFileName});
    SendScript(fmt::format("[QUESTBUTTON idx;{}|name;{}|icon_type;scroll|icon_name;{}][DONE]", quest.Index, quest.Title,
                           quest.IconFileName),
               0, QUEST_SKIN_NOWINDOW);
}

void GameConnection::RestartQuest(uint16_t index)
{
    const Quest* quest = FindBy(_world.quests, index, &Quest::Index);
    if (!quest) throw std::runtime_error(fmt::format("There is no quest {}", index));
    _character->doneQuests.erase(index);
    std::erase_if(_character->kills, [=](const auto& one) { return one.first.first == index; });
    _character->takenQuests.insert(index);
    BeginQuest(*quest);
}

void GameConnection::EndQuest(const Quest& quest)
{
    _character->doneQuests.insert(quest.Index);
    Send(PacketGCQuestInfo{quest.Index, QUEST_SEND_IS_BEGIN, QUEST_PACKET_TYPE_END});
    SendScript(fmt::format("[QUESTBUTTON_CLOSE idx;{}][DONE]", quest.Index), 0, QUEST_SKIN_NOWINDOW);
}

void GameConnection::SendScript(std::string script, uint32_t speaker, EnumQuestSkin skin)
{
    Send(PacketGCScript{skin, speaker, std::move(script)});
}

void GameConnection::OpenDialog(const std::vector<DialogPage>& pages, uint32_t speaker, const Quest* quest,
                                size_t first)
{
    if (_dialog.pages == &_world.training && &pages != &_world.training)
        _pathDue = Now(); // asks again after this dialog
    _dialog = {&pages, quest, speaker};
    _asking = {};
    if (first < pages.size()) ShowPage(first);
}

// True while an NPC nearby waits for the player's answer.
bool GameConnection::IsTalking() const
{
    constexpr float Near = 8;
    const bool isAsked =
        _dialog.pages && _dialog.page < _dialog.pages->size() && !(*_dialog.pages)[_dialog.page].Next.empty();
    const WorldEntity* speaker = isAsked ? _world.FindEntity(_dialog.speaker) : nullptr;
    return speaker && glm::distance(speaker->Goal(), _body->Goal()) < Near;
}

void GameConnection::ShowPage(size_t number)
{
    const DialogPage& page = _dialog.pages->at(number);
    const auto has = [&](const GivenItem& item) { return CountOwned(item.Vnum) >= item.Count; };
    const WorldEntity* speaker = _world.FindEntity(_dialog.speaker);
    if (page.Again && speaker && _character->gifts.contains(speaker->race)) return ShowPage(page.Again);
    const bool isLast = _dialog.quest && &page == &_dialog.quest->Pages.back();
    if (isLast && _dialog.quest->Level && CountMissing(*_dialog.quest))
        return SendScript(Token("QUEST_NOT_YET") + "[DONE]", _dialog.speaker, QUEST_SKIN_NORMAL);
    if (!_dialog.quest && page.Begins && _character->doneQuests.contains(page.Begins))
        return SendScript(Token("GUIDE_NONE") + "[DONE]", _dialog.speaker, QUEST_SKIN_NORMAL);
    if (!std::ranges::all_of(page.Needs, has))
        return SendScript(Token("FORGE_MISSING") + "[DONE]", _dialog.speaker, QUEST_SKIN_NORMAL);
    std::vector<GameItemData> given;
    for (const GivenItem& item : page.Items)
        std::ranges::copy(MakeItems(item.Vnum, item.Count), std::back_inserter(given));
    if (!HasRoom(OwnBags(), given)) return Inform(NoRoom);
    for (const GivenItem& item : page.Needs)
        TakeFromBag(item.Vnum, item.Count);
    _dialog.page = number;
    if (page.Again && speaker) _character->gifts.insert(speaker->race);
    Receive(given, page.Gold);
    if (page.Experience) Learn(page.Experience);
    if (page.SkillGroup) JoinSkillGroup(page.SkillGroup);
    if (!page.Rewards.empty()) Send(PacketGCScriptBinary{BinaryType_RewardItem, OffersNow(page)});
    std::string script = page.Script.empty() ? page.Command : page.Script;
    if (const size_t input = script.find("{input}"); input != std::string::npos) script.replace(input, 7, _typed);
    if (!page.Command.empty()) return Obey(script.substr(1));
    const bool hasOwnWindow = !page.Rewards.empty() || script.starts_with("[SELECT_ITEM]"); // a dialog would cover it
    SendScript(std::move(script), _dialog.speaker, hasOwnWindow ? QUEST_SKIN_NOWINDOW : QUEST_SKIN_NORMAL);
    if (page.IsEnd && _dialog.quest) EndQuest(*_dialog.quest);
    if (page.Begins) TakeQuest(page.Begins);
}

void GameConnection::AnswerDialog(uint8_t answer)
{
    constexpr uint8_t Next = 254;
    if (AnswerWhatIsWanted(answer) || !_dialog.pages) return;
    const auto& next = _dialog.pages->at(_dialog.page).Next;
    const size_t chosen = answer == Next ? 0 : answer;
    if (chosen < next.size() && next[chosen] < _dialog.pages->size())
        ShowPage(next[chosen]);
    else
        _dialog = {};
}

// The rewards with their present limits: how many are left for all players together, or the seconds until they are
// available.
std::vector<QuestRewardItem> GameConnection::OffersNow(const DialogPage& page) const
{
    std::vector<QuestRewardItem> offers = page.Rewards;
    for (size_t i = 0; i < offers.size(); ++i)
    {
        int32_t& limit = offers[i].Limit;
        const int32_t* traded = FindIn(_world.traded, offers[i].ItemId);
        if (offers[i].LimitType == REWARD_LIMIT_TYPE_COUNT && traded) limit = std::max(0, limit - *traded);
        if (offers[i].LimitType == REWARD_LIMIT_TYPE_TIME)
            limit = int32_t(std::clamp<int64_t>(_world.opened + limit - Clock::UnixSeconds(), 0, limit));
    }
    return offers;
}

void GameConnection::ChooseReward(size_t number)
{
    const DialogPage* page = _dialog.pages ? &_dialog.pages->at(_dialog.page) : nullptr;
    if (!page || page->Rewards.empty()) return;
    _dialog = {};
    if (!number || number > page->Rewards.size()) return; // 0: the player takes none
    const QuestRewardItem reward = OffersNow(*page)[number - 1];
    if (reward.LimitType == REWARD_LIMIT_TYPE_COUNT ? reward.Limit < 1
                                                    : reward.LimitType == REWARD_LIMIT_TYPE_TIME && reward.Limit)
        return Inform("SAY_NOT_NOW");
    if (ContainerOf(INVENTORY)->Count(reward.RequiredItemId) < reward.RequiredCount ||
        int64_t(reward.RequiredGold) > Point(POINT_GOLD))
        return Inform("SAY_COSTS");
    if (!Give(reward.ItemId, reward.Count)) return Inform(NoRoom);
    Pay(reward.RequiredGold);
    TakeFromBag(reward.RequiredItemId, reward.RequiredCount);
    ++_world.traded[reward.ItemId];
}
}
