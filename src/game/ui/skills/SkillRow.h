#pragma once
#include "core/ItemPos.h"
#include "entities/Emotion.h"
#include "ui/Image.h"
#include "ui/Label.h"

namespace GameMain
{
// The ring around a picture. It shows the grade of active skills, and is plain for everything else.
constexpr std::string_view PlainRing = "ui/skill/background/bg_common_circle.png";
std::string GetSkillRing(int32_t skillIndex, int32_t grade);

// Returns the player's level of a skill as lists show it, such as "M5" for level 5 of the grade Master. The levels of
// riding go on through all grades: "G34". Empty for level 0.
std::string GetSkillLevelText(int32_t skillIndex);

// Shows a skill, an emotion or an item: its picture on a ring, name and description, and a skill's level. Its layout is
// UserInterface/GUI/Character/SkillRow; the frame around it shows whether it is selected.
class SkillRow final : public Component
{
public:
    void SetSkill(int32_t skillIndex); // at the player's level
    void SetEmotion(EnumEmotion emotion);
    void SetItem(int32_t cell); // cell of the bag
    void Clear();               // shows that the quick slot is empty

    void Widgets(auto&& bind)
    {
        bind("Ring", _imgBackground);
        bind("Icon", _imgIcon);
        bind("Name", _textName);
        bind("Description", _textDesc);
        bind("Grade", _trGrade);
        bind("Grade/Text", _textGrade);
        for (size_t i = 0; i < std::size(_imgGrade); ++i)
            bind("Grade/Marks/Mark" + std::to_string(i), _imgGrade[i]);
    }

private:
    void Show(std::string_view name, std::string_view description, std::string_view ring, const std::string& icon);

    Ref<Image> _imgBackground, _imgIcon;
    Ref<Label> _textName, _textDesc, _textGrade;
    Ref<Object> _trGrade;
    Ref<Icon> _imgGrade[4]; // a mark for each grade
};
}
