#pragma once
#include "core/ItemPos.h"
#include "entities/Emotion.h"
#include "ui/Image.h"
#include "ui/Label.h"

namespace GameMain
{
// The ring around a picture: it tells the grade of a skill that is used in a fight, and is plain for everything else.
constexpr std::string_view PlainRing = "ui/skill/background/bg_common_circle.png";
std::string GetSkillRing(int32_t skillIndex, int32_t grade);

// What the player knows of a skill, as a list tells it: "M5", "G34" for riding, which counts on through its grades. Empty for level 0.
std::string GetSkillLevelText(int32_t skillIndex);

// Shows a skill, an emotion or an item: its picture on a ring, what it is, and how far a skill has come. Its layout is
// UserInterface/GUI/Character/SkillRow; the frame around it says whether it is chosen.
class SkillRow final : public Component
{
public:
    void SetSkill(int32_t skillIndex); // at the player's level
    void SetEmotion(EnumEmotion emotion);
    void SetItem(int32_t cell); // of the bag
    void Clear();               // an empty place of the quick bar

    void Widgets(auto&& bind)
    {
        bind("Ring", _imgBackground);
        bind("Icon", _imgIcon);
        bind("Name", _textName);
        bind("Description", _textDesc);
        bind("Grade", _trGrade);
        bind("Grade/Text", _textGrade);
        for (size_t i = 0; i < std::size(_imgGrade); ++i) bind("Grade/Marks/Mark" + std::to_string(i), _imgGrade[i]);
    }

private:
    void Show(std::string_view name, std::string_view description, std::string_view ring, const std::string& icon);

    Ref<Image> _imgBackground, _imgIcon;
    Ref<Label> _textName, _textDesc, _textGrade;
    Ref<Object> _trGrade;
    Ref<Icon> _imgGrade[4];
};
}
