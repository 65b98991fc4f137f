#include "screens/crafts/PanelReceivedItem.h"
#include "core/GameTypes.h"
#include "data/SkillData.h"
#include "locale/TR.h"
#include "model/GameSkill.h"
#include "model/ItemManager.h"
#include "model/events/RewardEvents.h"
#include "runtime/Instantiate.h"

namespace GameMain
{
namespace
{
constexpr uint32_t Purse = 50026, SkillBook = 50300, ForgetBook = 70037, ForgetPage = 70055;

std::string NameOf(uint32_t itemId, uint32_t socket0)
{
    const std::string name = TR::LocalizeItem(fmt::to_string(itemId), false);
    if (itemId == Purse) return socket0 ? name + " " + ToMoneyStr(socket0) : name;
    if (itemId != SkillBook && itemId != ForgetBook && itemId != ForgetPage) return name;
    const MetaData::SkillData* skill = GameSkill::GetSkillData(Saturate<int32_t>(socket0));
    if (!skill) return name;
    return TR::LocalizeSkill(fmt::format("{}_NAME1", socket0)) + (itemId == ForgetPage ? " " : "<br>") +
           TR::LocalizeGame(itemId == SkillBook ? "TOOLTIP_SKILLBOOK_NAME" : "TOOLTIP_SKILL_FORGET_BOOK_NAME");
}
}

void PickupItemComponent::SetItem(uint32_t itemId, int64_t count, uint32_t socket0)
{
    _uiSlot->Clear();
    _textItemName->SetText("");
    _textCount->SetText("");
    if (!itemId && count > 0)
    {
        _uiSlot->SetGold(Saturate<int32_t>(count));
        _textItemName->SetText(ToMoneyStr(count));
        return;
    }
    if (!ItemManager::Get(itemId)) return;
    _uiSlot->SetAnimation(true);
    _uiSlot->SetItem(int32_t(itemId), 0, false);
    _uiSlot->SetNumberLine({}); // its count stands behind the name
    _textItemName->SetText(NameOf(itemId, socket0));
    if (count > 1) _textCount->SetText(fmt::to_string(count));
}

void PanelReceivedItem::Created()
{
    _prefab->Host()->SetActive(false);
    if (!RewardEvents::Instantiated()) return;
    RewardEvents& rewards = RewardEvents::Instance();
    rewards.EventServerInfo_ReceivedItem.Add(*this, [this](uint32_t itemId, uint32_t count, uint32_t socket0) { Create(itemId, count, socket0); });
    rewards.EventReceiveGold.Add(*this, [this](int32_t amount) { OnReceiveGold(amount); });
}

void PanelReceivedItem::Create(uint32_t itemId, uint32_t count, uint32_t socket0)
{
    if (itemId) Show(itemId, count, socket0);
    else OnReceiveGold(count);
}

void PanelReceivedItem::OnReceiveGold(int64_t amount)
{
    _accumulatedGold += amount;
    _goldAccumulateTimer = GOLD_ACCUMULATE_DELAY;
}

void PanelReceivedItem::Show(uint32_t itemId, int64_t count, uint32_t socket0)
{
    const Ref<PickupItemComponent> row = _pool.Take();
    row->SetItem(itemId, count, socket0);
    row->Host()->SetActive(true);
    constexpr size_t Places = 4; // between the party and the joystick
    if (_listItems.size() > Places) _listItems[_listItems.size() - Places - 1]->Host()->SetActive(false);
}

Ref<PickupItemComponent> PanelReceivedItem::MakeRow() { return Instantiate(_prefab->Host(), _trParent)->Get<PickupItemComponent>(); }

void PanelReceivedItem::TakeRow(const Ref<PickupItemComponent>& row)
{
    row->SetTime(0);
    row->Host()->MoveLast();
    _listItems.push_back(row);
}

void PanelReceivedItem::ReturnRow(const Ref<PickupItemComponent>& row)
{
    row->Host()->SetActive(false);
    std::erase(_listItems, row);
}

void PanelReceivedItem::OnUpdate(float time)
{
    if (_goldAccumulateTimer > 0)
    {
        _goldAccumulateTimer -= time;
        if (_goldAccumulateTimer <= 0 && _accumulatedGold > 0) Show(0, std::exchange(_accumulatedGold, 0), 0);
    }
    for (const Ref<PickupItemComponent>& row : _listItems)
    {
        if (row->GetTime() > ShownTime) // one a frame, and those behind it don't age
        {
            _pool.Return(row);
            return;
        }
        row->SetTime(row->GetTime() + time);
    }
}
}
