#include "ui/slots/UISlot.h"
#include "core/Constants.h"
#include "core/TextureManager.h"
#include "model/GameSkill.h"
#include "model/ItemManager.h"

namespace GameMain
{
namespace
{
// Returns whether the slot shows the item's grade, such as "+9", instead of the count.
bool ShowsGrade(uint32_t item, const MetaData::ItemData& row)
{
    constexpr uint32_t WithoutGrade[] = {11901, 11902, 11903, 50201, ERROR_RUVEK_STONE}; // the last digit isn't a grade
    if (std::ranges::find(WithoutGrade, item) != std::end(WithoutGrade)) return false;
    switch (row.Type)
    {
    case ITEM_TYPE_WEAPON: return row.SubType != WEAPON_ARROW && row.SubType != WEAPON_QUIVER;
    case ITEM_TYPE_ARMOR:
    case ITEM_TYPE_BELT: return true;
    case ITEM_TYPE_RUVEK: return GetRuvekStonePlusByItemId(int32_t(item)) >= 0;
    default: return false;
    }
}
}

// The IDs of stones are grouped in hundreds: 28000 to 28099 are those of grade 0, and so on. The last two digits are
// the kind: 30 to 45 are current ones; 0, 4, 8 and 12 older ones, some of which have another grade than their group.
int32_t GetRuvekStonePlusByItemId(int32_t itemId)
{
    constexpr int32_t FirstStone = 28000, LastGroup = 5;
    const int32_t group = (itemId - FirstStone) / 100, kind = itemId % 100;
    if (itemId < FirstStone || group > LastGroup) return -1;
    const bool isCurrent = kind >= 30 && kind <= 45, isOld = kind == 0 || kind == 4 || kind == 8 || kind == 12;
    if (group == LastGroup)
    {
        if (!isOld) return -1;
        return kind >= 8 ? 5 : 0;
    }
    if (isCurrent || kind == 12) return group;
    if (!isOld) return -1;
    return group == 2 ? 2 : 0;
}

void UISlot::SetItem(int32_t itemIndex, int32_t itemCount, bool hasAttribute)
{
    const MetaData::ItemData* row = itemIndex ? ItemManager::Get(uint32_t(itemIndex)) : nullptr;
    if (!row) return Clear();
    Asset<Picture> picture = TextureManager::Instance().GetOrCreateSprite(row->GetItemIcon());
    if (!picture) picture = TextureManager::Instance().GetOrCreateSprite("icon/item/27995.tga"); // an empty bottle
    const uint8_t height = std::max<uint8_t>(row->Size, 1);
    if (height == 1) _isMultiSizeAnimationEnabled = false;
    Set(uint32_t(itemIndex), 1, height, std::move(picture));
    SetCount(itemCount);
    if (!ShowsGrade(uint32_t(itemIndex), *row)) return;
    const int32_t grade = row->Type == ITEM_TYPE_RUVEK ? GetRuvekStonePlusByItemId(itemIndex) : itemIndex % 10;
    SetNumberLine(fmt::format(fmt::runtime(hasAttribute ? "<color=yellow>+{}</color>" : "+{}"), grade));
}

void UISlot::SetSkill(int32_t skillIndex, int32_t skillGrade, int32_t)
{
    const std::string icon = GameSkill::GetSkillIcon(skillIndex, skillGrade);
    const Asset<Picture> picture = icon.empty() ? Asset<Picture>() : TextureManager::Instance().GetOrCreateSprite(icon);
    if (!picture) return Clear();
    Set(uint32_t(skillIndex), 1, 1, picture);
}

void UISlot::SetGold(int32_t gold)
{
    if (gold < 1) return Clear();
    _isMultiSizeAnimationEnabled = false;
    // Unlike other pictures, this one has the prefix in its address: see assets/icons/pointers.txt.
    Set(0, 1, 1, TextureManager::Instance().GetOrCreateSprite("Assets/_Art/ui/Main/frm_gold.png"));
    SetNumberLine({});
}

void UISlot::SetCount(int32_t count) { SetNumberLine(count < 1 ? "" : fmt::to_string(count)); }

void UISlot::SetCount(int32_t grade, int32_t level) { SetNumberLine(SkillGradeText(grade, level)); }

void UISlot::SetNumberLine(std::string_view text)
{
    _numberLine->Host()->SetActive(!text.empty());
    if (!text.empty()) _numberLine->SetText(text);
}

// Sets the content. The same content again keeps the covered cells and all flags.
void UISlot::Set(uint32_t id, uint8_t width, uint8_t height, Asset<Picture> picture)
{
    const bool isSame = _isItem && id == _itemIndex;
    if (!isSame) Clear();
    State = 0;
    _isItem = true;
    _itemIndex = id;
    if (picture)
    {
        SetSize(width, height);
        _face->Content = std::move(picture);
    }
    if (isSame) return;
    _placedItemSizeX = width;
    _placedItemSizeY = height;
    if (_buttonCover) _buttonCover->Host()->SetActive(true);
}

void UISlot::SetSize(uint8_t width, uint8_t height)
{
    _cellSize = glm::vec2(width * ITEM_WIDTH, height * ITEM_HEIGHT);
    // Animated content scrolls within a square; otherwise the slot is as tall as its content.
    const float slotHeight =
        _isMultiSizeAnimationEnabled ? _cellSize.x : std::max(_cellSize.y, float(_rows * ITEM_HEIGHT));
    const glm::vec2 slotSize(_cellSize.x, slotHeight);
    _face->ContentSize = _cellSize;
    if (GetRectSize() != slotSize) GetRectTransform().SetSize(slotSize);
}

void UISlot::DisableSlot(Colour colour, bool setColor)
{
    if (setColor) _face->DisabledTint = colour;
    _face->Set(SlotDisabled, true);
}

void UISlot::Clear()
{
    _isActive = false;
    State = 0;
    _itemIndex = 0;
    _isItem = false;
    _face->Content = {};
    _face->ContentOffset = 0;
    _face->SetCovered(false);
    _face->Flags &= SlotComplete | SlotNotFound; // keeps these two: only their own functions switch them off
    _placedItemSizeX = _placedItemSizeY = 1;
    SetSize(1, 1);
    SetNumberLine({});
}

Rectangle& UISlot::GetBaseRectTransform() const
{
    const Ref<Object> area = Host()->Find("BaseArea"); // exists in layouts with a touch handler
    return area ? Rectangle::GetOrAdd(*area) : GetRectTransform();
}

void UISlot::SetTouchHandlerEnabled(bool isEnabled)
{
    if (!_touchHandler) return;
    _touchHandler->SetEnabled(isEnabled);
    if (const Ref<Object> area = Host()->Find("BaseArea")) area->SetActive(isEnabled);
}

void UISlot::OnUpdate(float time)
{
    if (!_isMultiSizeAnimationEnabled) return;
    constexpr float Speed = 50; // units a second
    const float maxOffset = _cellSize.y - _cellSize.x;
    float& offset = _face->ContentOffset;
    offset = std::clamp(offset + (_isMovingUp ? Speed : -Speed) * time, 0.0f, std::max(maxOffset, 0.0f));
    if (offset >= maxOffset)
        _isMovingUp = false;
    else if (offset <= 0)
        _isMovingUp = true;
}
}
