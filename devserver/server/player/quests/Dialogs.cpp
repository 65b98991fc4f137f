#include "server/player/quests/Dialogs.h"
#include "runtime/Clock.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
void Dialogs::Start()
{
    On<PacketCGScriptAnswer>([this](const PacketCGScriptAnswer& request) { Answer(request._id); });
    On<PacketCGQuestInputString>([this](const PacketCGQuestInputString& request) {
        _typed = request._str;
        // The next page would run them as a script command.
        std::erase_if(_typed, [](char letter) { return letter == '[' || letter == ']'; });
        if (IsBlank(_typed)) _typed = Name();
        Answer(0);
    });
    On<PacketCGScriptSelectItem>([this](const PacketCGScriptSelectItem& request) {
        // 0: no item selected.
        const GameItemData* item = request._pos ? _player.inventory.ItemAt(ItemPos(int32_t(request._pos))) : nullptr;
        _typed = std::to_string(item ? item->Vnum : 0);
        Answer(item ? 0 : 1);
    });
    On<PacketCGQuestRewardSelect>(
        [this](const PacketCGQuestRewardSelect& request) { ChooseReward(request._selectionIndex); });
    On<PacketCGQuestConfirm>([this](const PacketCGQuestConfirm& request) {
        if (!_world.wars.AnswerCall(_world, _player, request._answer))
            Inform(request._answer ? "SAY_AGREED" : "SAY_REFUSED");
    });
}

void Dialogs::OpenPages(const std::vector<DialogPage>& pages, uint32_t speaker, const Quest* quest, size_t first)
{
    if (_dialog.pages == &_world.skillPathDialog && &pages != &_world.skillPathDialog)
        _player.skillPath.OfferLater(); // asks again after this dialog
    _dialog = {&pages, quest, speaker};
    _player.npcs.ForgetQuestion();
    if (first < pages.size()) ShowPage(first);
}

void Dialogs::SendScript(std::string script, uint32_t speaker, EnumQuestSkin skin)
{
    Send(PacketGCScript{skin, speaker, std::move(script)});
}

// True while an NPC nearby waits for the player's answer.
bool Dialogs::IsOpen() const
{
    constexpr float Near = 8;
    const bool isAsked =
        _dialog.pages && _dialog.page < _dialog.pages->size() && !(*_dialog.pages)[_dialog.page].Next.empty();
    const WorldEntity* speaker = isAsked ? _world.FindEntity(_dialog.speaker) : nullptr;
    return speaker && glm::distance(speaker->Destination(), _body->Destination()) < Near;
}

void Dialogs::ShowPage(size_t number)
{
    const DialogPage& page = _dialog.pages->at(number);
    const auto has = [&](const GivenItem& item) { return _player.inventory.CountOwned(item.Vnum) >= item.Count; };
    const WorldEntity* speaker = _world.FindEntity(_dialog.speaker);
    if (page.Again && speaker && _character->gifts.contains(speaker->race)) return ShowPage(page.Again);
    const bool isLast = _dialog.quest && &page == &_dialog.quest->Pages.back();
    if (isLast && _dialog.quest->Level && _player.quests.CountMissing(*_dialog.quest))
        return SendScript(Token("QUEST_NOT_YET") + "[DONE]", _dialog.speaker, QUEST_SKIN_NORMAL);
    if (!_dialog.quest && page.Begins && _character->doneQuests.contains(page.Begins))
        return SendScript(Token("GUIDE_NONE") + "[DONE]", _dialog.speaker, QUEST_SKIN_NORMAL);
    if (!std::ranges::all_of(page.Needs, has))
        return SendScript(Token("FORGE_MISSING") + "[DONE]", _dialog.speaker, QUEST_SKIN_NORMAL);
    std::vector<GameItemData> given;
    for (const GivenItem& item : page.Items)
        std::ranges::copy(MakeItems(item.Vnum, item.Count), std::back_inserter(given));
    if (!_player.inventory.HasRoom(_player.inventory.OwnBags(), given)) return Inform(NoRoom);
    for (const GivenItem& item : page.Needs)
        _player.inventory.TakeOwned(item.Vnum, item.Count);
    _dialog.page = number;
    if (page.Again && speaker) _character->gifts.insert(speaker->race);
    _player.inventory.Receive(given, page.Gold);
    if (page.Experience) _player.experience.Gain(page.Experience);
    if (page.SkillGroup) _player.skillPath.Join(page.SkillGroup);
    if (!page.Rewards.empty()) Send(PacketGCScriptBinary{BinaryType_RewardItem, OffersNow(page)});
    std::string script = page.Script.empty() ? page.Command : page.Script;
    if (const size_t input = script.find("{input}"); input != std::string::npos) script.replace(input, 7, _typed);
    if (!page.Command.empty()) return _player.chat.RunCommand(script.substr(1));
    const bool hasOwnWindow = !page.Rewards.empty() || script.starts_with("[SELECT_ITEM]"); // a dialog would cover it
    SendScript(std::move(script), _dialog.speaker, hasOwnWindow ? QUEST_SKIN_NOWINDOW : QUEST_SKIN_NORMAL);
    if (page.IsEnd && _dialog.quest) _player.quests.End(*_dialog.quest);
    if (page.Begins) _player.quests.Take(page.Begins);
}

void Dialogs::Answer(uint8_t answer)
{
    constexpr uint8_t Next = 254;
    if (_player.npcs.AnswerWhatIsWanted(answer) || !_dialog.pages) return;
    const auto& next = _dialog.pages->at(_dialog.page).Next;
    const size_t chosen = answer == Next ? 0 : answer;
    if (chosen < next.size() && next[chosen] < _dialog.pages->size())
        ShowPage(next[chosen]);
    else
        _dialog = {};
}

// The rewards with their present limits: how many are left for all players together, or the seconds until they are
// available.
std::vector<QuestRewardItem> Dialogs::OffersNow(const DialogPage& page) const
{
    std::vector<QuestRewardItem> offers = page.Rewards;
    for (size_t i = 0; i < offers.size(); ++i)
    {
        int32_t& limit = offers[i].Limit;
        const int32_t* traded = FindIn(_world.chosenRewards, offers[i].ItemId);
        if (offers[i].LimitType == REWARD_LIMIT_TYPE_COUNT && traded) limit = std::max(0, limit - *traded);
        if (offers[i].LimitType == REWARD_LIMIT_TYPE_TIME)
            limit = int32_t(std::clamp<int64_t>(_world.firstStart + limit - Clock::UnixSeconds(), 0, limit));
    }
    return offers;
}

void Dialogs::ChooseReward(size_t number)
{
    const DialogPage* page = _dialog.pages ? &_dialog.pages->at(_dialog.page) : nullptr;
    if (!page || page->Rewards.empty()) return;
    _dialog = {};
    if (!number || number > page->Rewards.size()) return; // 0: the player takes none
    const QuestRewardItem reward = OffersNow(*page)[number - 1];
    if (reward.LimitType == REWARD_LIMIT_TYPE_COUNT ? reward.Limit < 1
                                                    : reward.LimitType == REWARD_LIMIT_TYPE_TIME && reward.Limit)
        return Inform("SAY_NOT_NOW");
    if (_player.inventory.ContainerOf(INVENTORY)->Count(reward.RequiredItemId) < reward.RequiredCount ||
        int64_t(reward.RequiredGold) > Point(POINT_GOLD))
        return Inform("SAY_COSTS");
    if (!_player.inventory.Give(reward.ItemId, reward.Count)) return Inform(NoRoom);
    _player.inventory.Pay(reward.RequiredGold);
    _player.inventory.TakeOwned(reward.RequiredItemId, reward.RequiredCount);
    ++_world.chosenRewards[reward.ItemId];
}
}
