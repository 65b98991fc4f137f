#include "ui/logic/UILogicSlot.h"
#include "core/TextureManager.h"
#include "entities/Emotion.h"
#include "model/GameSkill.h"
#include "model/ItemManager.h"

namespace GameMain
{
void UILogicSlot::SetItem(int32_t itemIndex, int32_t itemCount)
{
    const MetaData::ItemData* row = itemIndex ? ItemManager::Get(uint32_t(itemIndex)) : nullptr;
    if (!row) return Clear();
    Set(uint32_t(itemIndex), std::max<uint8_t>(row->Size, 1),
        TextureManager::Instance().GetOrCreateSprite(row->GetItemIcon()));
    SetCount(itemCount);
}

void UILogicSlot::SetSkill(int32_t skillIndex, int32_t skillGrade, int32_t)
{
    const std::string icon = GameSkill::GetSkillIcon(skillIndex, skillGrade);
    const Asset<Picture> picture = icon.empty() ? Asset<Picture>() : TextureManager::Instance().GetOrCreateSprite(icon);
    if (picture)
        Set(uint32_t(skillIndex), 1, picture);
    else
        Clear();
}

void UILogicSlot::SetEmotion(uint32_t emotion)
{
    const std::string icon = Emotion::GetIcon(EnumEmotion(emotion));
    if (icon.empty()) return Clear();
    Set(emotion, 1, TextureManager::Instance().GetOrCreateSprite(icon));
    SetText({});
}

void UILogicSlot::SetCount(int32_t count) { SetText(count < 1 ? "" : fmt::to_string(count)); }
void UILogicSlot::SetCount(int32_t grade, int32_t level) { SetText(SkillGradeText(grade, level)); }

void UILogicSlot::SetText(const std::string& text)
{
    _numberLine->Host()->SetActive(!text.empty());
    _numberLine->SetText(text);
}

void UILogicSlot::Set(uint32_t id, uint8_t height, const Asset<Picture>& picture)
{
    if (!_isItem || _itemIndex != id)
    {
        Clear();
        _isItem = true;
        _itemIndex = id;
        _placedItemSizeY = height;
    }
    State = 0;
    if (!picture) return;
    _face->Content = picture;
    FitContent();
}

void UILogicSlot::Created()
{
    UILogicElement::Created();
    GetRectTransform().Resized.Add(*this, [this] { FitContent(); });
}

void UILogicSlot::FitContent()
{
    const glm::vec2 size(_cellSize.x, _placedItemSizeY * _cellSize.y);
    if (_face->Content && GetRectTransform().Size() != size) _face->Resize(size);
}

void UILogicSlot::Clear()
{
    _face->Content = {};
    _face->Resize(_cellSize);
    _isActive = _isItem = false;
    _placedItemSizeY = 1;
    State = 0;
    _itemIndex = 0;
    SetText({});
}

bool UILogicSlot::Contains(glm::vec2 pixels) const
{
    const Rectangle& rectangle = GetRectTransform();
    Rect area = rectangle.Local();
    if (_isItem)
    {
        area.max.x = std::max(area.max.x, area.min.x + ITEM_WIDTH);
        area.min.y = std::min(area.min.y, area.max.y - float(ITEM_HEIGHT * _placedItemSizeY));
    }
    return area.Contains(rectangle.ScreenToLocal(pixels));
}

void UILogicSlot::Hover(bool isInside)
{
    _isPointerInside = isInside;
    EvaluateAndTransitionHoveredState(/*instant=*/false);
}

void UILogicSlot::Press(bool isDown)
{
    _isPointerDown = isDown;
    EvaluateAndTransitionPressedState(/*instant=*/!isDown);
}

void UILogicSlot::Deactivated()
{
    UILogicElement::Deactivated();
    ResetFeedback();
}
}
