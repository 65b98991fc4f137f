#include "ui/slots/UISlot.h"
#include "core/Constants.h"
#include "core/TextureManager.h"
#include "model/GameSkill.h"
#include "model/ItemManager.h"

namespace GameMain
{
namespace
{

bool ShowsGrade(uint32_t item, const MetaData::ItemData& row)
{
    if (item == 11901 || item == 11902 || item == 11903 || item == 50201 || item == uint32_t(ERROR_RUVEK_STONE))
        return false;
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

// Stone IDs are grouped in hundreds by grade. In each hundred, 0, 4, 8 and 12 are older kinds, and 30 to 45 the current
// ones.
int32_t GetRuvekStonePlusByItemId(int32_t itemId)
{
    const int32_t hundred = (itemId - 28000) / 100, rest = itemId % 100;
    if (itemId < 28000 || hundred > 5) return -1;
    if (hundred == 5) return rest == 0 || rest == 4 ? 0 : rest == 8 || rest == 12 ? 5 : -1;
    if (rest >= 30 && rest <= 45) return hundred;
    if (rest == 12) return hundred;
    if (rest == 0 || rest == 4 || rest == 8) return hundred == 2 ? 2 : 0;
    return -1;
}

void UISlot::SetItem(int32_t itemIndex, int32_t itemCount, bool hasAttribute)
{
    const MetaData::ItemData* row = itemIndex ? ItemManager::Get(uint32_t(itemIndex)) : nullptr;
    if (!row) return Clear();
    Asset<Picture> picture = TextureManager::Instance().GetOrCreateSprite(row->GetItemIcon());
    if (!picture) picture = TextureManager::Instance().GetOrCreateSprite("icon/item/27995.tga");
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
    Set(0, 1, 1, TextureManager::Instance().GetOrCreateSprite("Assets/_Art/ui/Main/frm_gold.png"));
    SetNumberLine({});
}

void UISlot::SetCount(int32_t count) { SetNumberLine(count < 1 ? "" : fmt::to_string(count)); }

void UISlot::SetCount(int32_t grade, int32_t count) { SetNumberLine(SkillGradeText(grade, count)); }

void UISlot::SetNumberLine(std::string_view text)
{
    _numberLine->Host()->SetActive(!text.empty());
    if (!text.empty()) _numberLine->SetText(text);
}

// Setting the same content again keeps the covered cells and all layers.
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
    const float shown = _isMultiSizeAnimationEnabled ? _cellSize.x : std::max(_cellSize.y, float(_rows * ITEM_HEIGHT));
    _face->ContentSize = _cellSize;
    if (GetRectSize() != glm::vec2(_cellSize.x, shown)) GetRectTransform().SetSize({_cellSize.x, shown});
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
    _face->ShowGround(true);
    _face->Layers &= SlotComplete | SlotNotFound; // these two stay until they are switched off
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
    const float highest = _cellSize.y - _cellSize.x;
    float& offset = _face->ContentOffset;
    offset = std::clamp(offset + (_isMovingUp ? Speed : -Speed) * time, 0.0f, std::max(highest, 0.0f));
    if (offset >= highest)
        _isMovingUp = false;
    else if (offset <= 0)
        _isMovingUp = true;
}
}
