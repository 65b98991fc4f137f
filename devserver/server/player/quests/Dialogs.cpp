#include "server/player/quests/Dialogs.h"
#include "runtime/Clock.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
void Dialogs::Start()
{
    On<PacketCGScriptAnswer>([this](const PacketCGScriptAnswer& request) { HandleAnswer(request._id); });
    On(&Dialogs::HandleTypedText);
    On(&Dialogs::HandleSelectedItem);
    On<PacketCGQuestRewardSelect>(
        [this](const PacketCGQuestRewardSelect& request) { ChooseReward(request._selectionIndex); });
    On<PacketCGQuestConfirm>([this](const PacketCGQuestConfirm& request) {
        if (!_world.wars.AnswerCall(_world, _player, request._answer))
            Inform(request._answer ? "SAY_AGREED" : "SAY_REFUSED");
    });
}

void Dialogs::OpenPages(const std::vector<DialogPage>& pages, uint32_t speaker, const Quest* quest, size_t firstPage)
{
    const bool replacesSkillPathDialog = _dialog.pages == &_world.skillPathDialog && &pages != &_world.skillPathDialog;
    if (replacesSkillPathDialog) _player.skillPath.OfferLater(); // after this dialog
    // Without pages, the NPC has nothing to say.
    _dialog = {pages.empty() ? nullptr : &pages, quest, speaker};
    _player.npcs.ForgetQuestion();
    if (firstPage < pages.size()) ShowPage(firstPage);
}

void Dialogs::SendScript(std::string script, uint32_t speaker, EnumQuestSkin skin)
{
    Send(PacketGCScript{skin, speaker, std::move(script)});
}

bool Dialogs::IsNpcWaiting() const
{
    constexpr float MaxDistance = 8; // units; farther away, the player has left the NPC
    if (!_dialog.pages || _dialog.page >= _dialog.pages->size()) return false;
    const bool hasAnswers = !(*_dialog.pages)[_dialog.page].Next.empty();
    const WorldEntity* speaker = hasAnswers ? _world.FindEntity(_dialog.speaker) : nullptr;
    return speaker && glm::distance(speaker->Destination(), _body->Destination()) < MaxDistance;
}

// ---- pages

void Dialogs::ShowPage(size_t number)
{
    const DialogPage& page = _dialog.pages->at(number);
    const WorldEntity* speaker = _world.FindEntity(_dialog.speaker);
    const bool hasGivenBefore = page.Again && speaker && _character->gifts.contains(speaker->race);
    if (hasGivenBefore) return ShowPage(page.Again);
    if (const char* refusal = FindRefusal(page))
        return SendScript(Token(refusal) + "[DONE]", _dialog.speaker, QUEST_SKIN_NORMAL);
    std::vector<GameItemData> givenItems;
    for (const GivenItem& item : page.Items)
        std::ranges::copy(MakeItems(item.Vnum, item.Count), std::back_inserter(givenItems));
    if (!_player.inventory.HasRoom(_player.inventory.OwnBags(), givenItems)) return Inform(NoRoom);

    _dialog.page = number;
    if (page.Again && speaker) _character->gifts.insert(speaker->race);
    ExchangeItems(page, givenItems);
    SendPage(page);
}

const char* Dialogs::FindRefusal(const DialogPage& page)
{
    const Quest* quest = _dialog.quest;
    const bool isReward = quest && quest->IsMain() && &page == &quest->Pages.back();
    if (isReward && _player.quests.CountMissing(*quest)) return "QUEST_NOT_YET";
    const bool beginsDoneQuest = !quest && page.Begins && _character->doneQuests.contains(page.Begins);
    if (beginsDoneQuest) return "GUIDE_NONE";
    const auto owns = [&](const GivenItem& item) { return _player.inventory.CountOwned(item.Vnum) >= item.Count; };
    return std::ranges::all_of(page.Needs, owns) ? nullptr : "FORGE_MISSING";
}

void Dialogs::ExchangeItems(const DialogPage& page, const std::vector<GameItemData>& givenItems)
{
    for (const GivenItem& item : page.Needs)
        _player.inventory.Take(item.Vnum, item.Count);
    _player.inventory.EarnOrDrop(page.Gold);
    _player.inventory.Put(givenItems, {.dropsRest = true});
    if (page.Experience) _player.experience.Gain(page.Experience);
    if (page.SkillGroup) _player.skillPath.Join(page.SkillGroup);
}

void Dialogs::SendPage(const DialogPage& page)
{
    constexpr std::string_view InputMark = "{input}";
    if (!page.Rewards.empty()) Send(PacketGCScriptBinary{BinaryType_RewardItem, AvailableRewards(page)});
    std::string script = page.Script.empty() ? page.Command : page.Script;
    if (const size_t mark = script.find(InputMark); mark != std::string::npos)
        script.replace(mark, InputMark.size(), _input);
    if (!page.Command.empty()) return _player.chat.RunCommand(script.substr(1));            // without the slash
    const bool hasOwnWindow = !page.Rewards.empty() || script.starts_with("[SELECT_ITEM]"); // a dialog would cover it
    SendScript(std::move(script), _dialog.speaker, hasOwnWindow ? QUEST_SKIN_NOWINDOW : QUEST_SKIN_NORMAL);
    if (page.IsEnd && _dialog.quest) _player.quests.Complete(*_dialog.quest);
    if (page.Begins) _player.quests.Take(page.Begins, /*isFollowUp=*/_dialog.quest != nullptr);
}

// ---- answers

void Dialogs::HandleAnswer(uint8_t answer)
{
    constexpr uint8_t NextButton = 254; // of a page without a question
    if (_player.npcs.ChooseService(answer) || !_dialog.pages) return;
    const std::vector<uint8_t>& nextPages = _dialog.pages->at(_dialog.page).Next;
    const size_t index = answer == NextButton ? 0 : answer;
    if (index < nextPages.size() && nextPages[index] < _dialog.pages->size()) return ShowPage(nextPages[index]);
    const auto ended = std::exchange(_dialog, {});
    const WorldEntity* speaker = _world.FindEntity(ended.speaker);
    // A trader still sells to a player who has put off the trader's quest.
    if (ended.quest && speaker && speaker->npc && !speaker->npc->Shop.empty())
        _player.npcs.OfferServices(*speaker->npc, ended.speaker);
}

void Dialogs::HandleTypedText(const PacketCGQuestInputString& request)
{
    _input = request._str;
    // The next page would run brackets as a script command.
    std::erase_if(_input, [](char letter) { return letter == '[' || letter == ']'; });
    if (IsBlank(_input)) _input = Name();
    HandleAnswer(0);
}

void Dialogs::HandleSelectedItem(const PacketCGScriptSelectItem& request)
{
    constexpr uint8_t HasItem = 0, HasNoItem = 1; // answers
    const bool isSelected = request._pos != 0;    // clients send 0 for none, so an item in the first cell doesn't count
    const GameItemData* item = isSelected ? _player.inventory.ItemAt(ItemPos(int32_t(request._pos))) : nullptr;
    _input = std::to_string(item ? item->Vnum : 0);
    HandleAnswer(item ? HasItem : HasNoItem);
}

// ---- rewards

// Returns the rewards with their present limits: how many are left for all players together, or the seconds until they
// are available.
std::vector<QuestRewardItem> Dialogs::AvailableRewards(const DialogPage& page) const
{
    std::vector<QuestRewardItem> rewards = page.Rewards;
    for (QuestRewardItem& reward : rewards)
    {
        int32_t& limit = reward.Limit;
        const int32_t* chosen = FindIn(_world.chosenRewards, reward.ItemId);
        if (reward.LimitType == REWARD_LIMIT_TYPE_COUNT && chosen) limit = std::max(0, limit - *chosen);
        if (reward.LimitType == REWARD_LIMIT_TYPE_TIME)
            limit = int32_t(std::clamp<int64_t>(_world.firstStart + limit - Clock::UnixSeconds(), 0, limit));
    }
    return rewards;
}

void Dialogs::ChooseReward(size_t number)
{
    const DialogPage* page = _dialog.pages ? &_dialog.pages->at(_dialog.page) : nullptr;
    if (!page || page->Rewards.empty()) return;
    _dialog = {};
    if (!number || number > page->Rewards.size()) return;
    const QuestRewardItem reward = AvailableRewards(*page)[number - 1];
    const bool isSoldOut = reward.LimitType == REWARD_LIMIT_TYPE_COUNT && reward.Limit < 1;
    const bool isTooEarly = reward.LimitType == REWARD_LIMIT_TYPE_TIME && reward.Limit;
    if (isSoldOut || isTooEarly) return Inform("SAY_NOT_NOW");
    const bool hasItems = // not CountOwned(): worn items and higher grades are no payment
        _player.inventory.ContainerOf(INVENTORY)->Count(reward.RequiredItemId) >= reward.RequiredCount;
    if (!hasItems || int64_t(reward.RequiredGold) > Point(POINT_GOLD)) return Inform("SAY_COSTS");
    if (!_player.inventory.Put(reward.ItemId, reward.Count)) return Inform(NoRoom);
    _player.inventory.Pay(reward.RequiredGold);
    _player.inventory.Take(reward.RequiredItemId, reward.RequiredCount);
    ++_world.chosenRewards[reward.ItemId];
}
}
