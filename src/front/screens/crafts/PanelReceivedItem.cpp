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
constexpr uint32_t Purse = 50026, SkillBook = 50300, ForgetBook = 70037, ForgetPage = 70055; // item IDs

// Returns the name of an item. Socket 0 holds the amount of a purse, and the skill of a book or page.
std::string GetName(uint32_t itemId, uint32_t socket0)
{
    std::string name = TR::LocalizeItem(itemId);
    if (itemId == Purse) return socket0 ? name + " " + ToMoneyStr(socket0) : name;
    const bool isForSkill = itemId == SkillBook || itemId == ForgetBook || itemId == ForgetPage;
    if (!isForSkill) return name;
    const MetaData::SkillData* skill = GameSkill::GetSkillData(Saturate<int32_t>(socket0));
    if (!skill) return name;
    const std::string skillName = TR::LocalizeSkill(fmt::format("{}_NAME1", socket0));
    const char* separator = itemId == ForgetPage ? " " : "<br>"; // a page's name has one line
    const char* kindKey = itemId == SkillBook ? "TOOLTIP_SKILLBOOK_NAME" : "TOOLTIP_SKILL_FORGET_BOOK_NAME";
    return skillName + separator + TR::LocalizeGame(kindKey);
}
}

void PickupItemComponent::SetItem(uint32_t itemId, int64_t count, uint32_t socket0)
{
    _uiSlot->Clear();
    _textItemName->SetText("");
    _textCount->SetText("");
    _textCount->Host()->SetActive(itemId && count > 1);
    const bool isGold = !itemId && count > 0;
    if (isGold)
    {
        _uiSlot->SetGold(Saturate<int32_t>(count));
        _textItemName->SetText(TR::LocalizeGame("GAME_PICK_MONEY", ToMoneyStr(count)));
        return;
    }
    if (!ItemManager::Get(itemId)) return;
    _uiSlot->SetAnimation(true);
    _uiSlot->SetItem(int32_t(itemId), 0, false);
    _uiSlot->SetNumberLine({}); // the count is shown after the name
    _textItemName->SetText(GetName(itemId, socket0));
    if (count > 1) _textCount->SetText(fmt::to_string(count));
}

void PickupItemComponent::SetSmall(bool isSmall)
{
    if (std::exchange(_isSmall, isSmall) == isSmall) return;
    constexpr float SlotScale = 44.0f / 64, SmallSlotScale = 34.0f / 64; // slots have 64 units
    Rectangle::GetOrAdd(*Host()).SetSize(1, isSmall ? SmallHeight : Height);
    _uiSlot->Host()->SetLocalScale(glm::vec3(isSmall ? SmallSlotScale : SlotScale));
    _textItemName->SetStyle(isSmall ? "tiny" : "small");
    const float textLeft = isSmall ? 44 : 58, rightMargin = isSmall ? 4 : 10; // units
    Rectangle::GetOrAdd(*_textItemName->Host()->Parent()).SetOffsets({textLeft, 0}, {-rightMargin, 0});
}

// Shortens a book's name to the name of the skill; the picture shows that it is a book.
void PickupItemComponent::ShortenName()
{
    const size_t skillLength = _textItemName->Text().find("<br>");
    const bool isLaidOut = _time > 0;
    if (isLaidOut && skillLength != std::string::npos && _textItemName->IsCut())
        _textItemName->SetText(_textItemName->Text().substr(0, skillLength));
}

void PanelReceivedItem::Created()
{
    _prefab->Host()->SetActive(false);
    if (!RewardEvents::Instantiated()) return;
    RewardEvents& rewards = RewardEvents::Instance();
    rewards.EventServerInfo_ReceivedItem.Add(
        *this, [this](uint32_t itemId, uint32_t count, uint32_t socket0) { Create(itemId, count, socket0); });
    rewards.EventReceiveGold.Add(*this, [this](int32_t amount) { OnReceiveGold(amount); });
}

void PanelReceivedItem::Create(uint32_t itemId, uint32_t count, uint32_t socket0)
{
    if (itemId)
        Show(itemId, count, socket0);
    else
        OnReceiveGold(count);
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
    if (itemId)
        PlayTouchSound("take");
    else
        _coins->Play();
    LayOutRows();
}

// Shows as many of the newest rows as fit above the joystick. Below the panel of a party they are smaller.
void PanelReceivedItem::LayOutRows()
{
    constexpr int MaxRows = 4;
    constexpr float JoystickHeight = 226, Gap = 6, Width = 264; // units
    constexpr float WidthBelowParty = 200;                      // leaves room for the party's buttons
    const float top = GetTop ? GetTop() : 0;
    const bool isBelowParty = top > 0;
    const float rowHeight = isBelowParty ? PickupItemComponent::SmallHeight : PickupItemComponent::Height;
    Rectangle::GetOrAdd(*_trParent->Parent()).SetSize(0, isBelowParty ? WidthBelowParty : Width);
    const float freeHeight = Rectangle::Of(*Host())->Size().y - top - JoystickHeight;
    const auto rowCount = size_t(std::clamp(int((freeHeight + Gap) / (rowHeight + Gap)), 1, MaxRows));
    for (size_t i = 0; i < _listItems.size(); ++i)
    {
        const bool isAmongNewest = i + rowCount >= _listItems.size();
        _listItems[i]->SetSmall(isBelowParty);
        _listItems[i]->ShortenName();
        _listItems[i]->Host()->SetActive(isAmongNewest);
    }
}

Ref<PickupItemComponent> PanelReceivedItem::MakeRow()
{
    return Instantiate(_prefab->Host(), _trParent)->Get<PickupItemComponent>();
}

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
    _trParent->SetActive(!(IsAreaOccupied && IsAreaOccupied()));
    if (!_listItems.empty()) LayOutRows();
    for (const Ref<PickupItemComponent>& row : _listItems)
    {
        if (row->GetTime() > ShownTime) // one row a frame; later rows don't age in that frame
        {
            _pool.Return(row);
            return;
        }
        row->SetTime(row->GetTime() + time);
    }
}
}
