#include "ui/skills/SkillRow.h"
#include "core/Constants.h"
#include "core/TextureManager.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "model/ItemManager.h"
#include "ui/slots/SlotFace.h"

namespace GameMain
{
std::string GetSkillRing(int32_t skillIndex, int32_t grade)
{
    return GameSkill::GetSkillType(skillIndex) == SKILL_TYPE_ACTIVE
               ? fmt::format("ui/skill/background/bg_skill_circle_{}.png", grade)
               : std::string(PlainRing);
}

std::string GetSkillLevelText(int32_t skillIndex)
{
    const SkillInstance& skill = GamePlayer::Instance().GetSkill(uint32_t(skillIndex));
    // Riding shows its level through all grades, other skills that within their grade.
    constexpr int32_t LevelsOfLowerGrades[] = {0, 19, 29, 39}; // by grade
    int32_t level = skill.Level;
    if (skillIndex == SkillIndex_Riding && level > 0 && size_t(skill.Grade) < std::size(LevelsOfLowerGrades))
        level += LevelsOfLowerGrades[skill.Grade];
    return SkillGradeText(skill.Grade, level);
}

void SkillRow::Show(std::string_view name, std::string_view description, std::string_view ring, const std::string& icon)
{
    _textName->SetText(name);
    _textName->SetTextPosition(description.empty() ? TextPosition::Left : TextPosition::TopLeft);
    _textDesc->SetText(description);
    const auto show = [](const Ref<Image>& image, const std::string& address) {
        image->SetPicture(address.empty() ? Asset<Picture>() : TextureManager::Instance().GetOrCreateSprite(address));
    };
    show(_imgBackground, std::string(ring));
    show(_imgIcon, icon);
    _trGrade->SetActive(false);
}

void SkillRow::SetSkill(int32_t skillIndex)
{
    // Nearly all skills have their own number as slot, see SkillInstance.
    const int32_t grade = GamePlayer::Instance().GetSkillGrade(uint32_t(skillIndex));
    Show(GameSkill::GetSkillName(skillIndex, grade), GameSkill::GetSkillDesc(skillIndex),
         GetSkillRing(skillIndex, grade), GameSkill::GetSkillIcon(skillIndex, grade));
    const std::string level = GetSkillLevelText(skillIndex);
    _trGrade->SetActive(!level.empty());
    _textGrade->SetText(level);
    for (int32_t i = 0; i < int32_t(std::size(_imgGrade)); ++i)
        _imgGrade[i]->Tint = i <= grade ? "" : "unlit"; // grades reached so far keep their colour
}

void SkillRow::SetEmotion(EnumEmotion emotion)
{
    Show(Emotion::GetName(emotion), "", PlainRing, Emotion::GetIcon(emotion));
}

void SkillRow::SetItem(int32_t cell)
{
    const uint32_t id = GamePlayer::Instance().GetItemIndex(cell), count = GamePlayer::Instance().GetItemCount(cell);
    const MetaData::ItemData* item = ItemManager::Get(id);
    if (!item) return Clear();
    Show(TR::LocalizeItem(id), count > 1 ? fmt::format("x {}", count) : "", PlainRing, item->GetItemIcon());
}

void SkillRow::Clear() { Show(TR::LocalizeGame("SELECT_EMPTY_SLOT"), "", "", ""); }
}
