#pragma once
#include "core/GameTypes.h"
#include "screens/character/CharacterDetails.h"
#include "screens/items/CharacterPreview.h"
#include "ui/Accordion.h"
#include "ui/Image.h"
#include "ui/Motion.h"
#include "ui/ProgressBar.h"
#include "ui/Toggle.h"
#include "ui/popup/PopupSub.h"

namespace GameMain
{
// The values of the player's character, and buttons to raise and lower its strength, vitality, dexterity and
// intelligence.
class PopupCharacterInfo final : public PopupSub
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupCharacter/CharacterInfo";

    void Refresh(); // updates everything but the detailed bonuses, which stay as they were at the opening
    void RefreshAlignment();
    static std::string GetTotalAttackText();
    static std::string GetTotalMagicAttackText();

    void Created() override;
    void Activated() override;
    void Deactivated() override { _preview->Clear(); }
    void Update(float) override;
    void Widgets(auto&& bind)
    {
        bind("Hero/Preview", _preview);
        bind("Hero/Face/Picture", _imgFace);
        bind("Hero/Name", _textName);
        bind("Hero/Level", _textLevel);
        bind("Hero/Guild", _trGuild);
        bind("Hero/Guild/Name", _textGuild);
        bind("Hero/AlignmentName", _textAlignmentName);
        bind("Hero/Alignment", _textAlignment);
        bind("Hero/Experience", _sliderExp);
        bind("Hero/Experience/Text", _textExp);
        bind("Hero/ExperienceBonus", _expBonus);
        constexpr const char* stats[] = {"Strength", "Vitality", "Dexterity", "Intelligence"};
        for (size_t i = 0; i < std::size(stats); ++i)
        {
            const std::string stat = std::string("Stats/") + stats[i];
            bind(stat, _stats[i].Selector);
            bind(stat + "/Value", _stats[i].Value);
            bind(stat + "/Glow", _stats[i].Glow);
        }
        bind("Points/Buttons", _trStatScreen);
        bind("Points/Buttons/ButtonMinus", _btnMinus);
        bind("Points/Buttons/ButtonMinus/Text", _textMinus);
        bind("Points/Buttons/ButtonPlus", _btnPlus);
        bind("Points/Buttons/ButtonPlus/Text", _textPlus);
        bind("Points/ButtonStats", _btnStatScreen);
        constexpr const char* values[] = {"HP",           "SP",          "Attack",       "Defence",       "MagicAttack",
                                          "MagicDefence", "AttackSpeed", "CastingSpeed", "MovementSpeed", "Evasion"};
        for (size_t i = 0; i < std::size(values); ++i)
            bind(std::string("Values/") + values[i] + "/Value", _values[i]);
        bind("Details", _accordion);
        bind("Details/Header", _headerTemplate);
        bind("Details/Content", _contentTemplate);
    }

private:
    struct Stat
    {
        Ref<Toggle> Selector; // chooses the value that the buttons change
        Ref<Label> Value;
        Ref<Platform::Motion> Glow; // plays when the value has risen
        int32_t Base = -1;          // the value without bonuses; -1 = not shown yet
    };
    void BuildDetails();
    void RefreshFace();
    void RefreshStats();
    void RefreshExperience();
    void RefreshValues();
    void SendCommand(const char* command) const; // for the selected value

    int32_t _selectedStat = POINT_HT - POINT_ST; // index in _stats; at first vitality, as in the layout
    double _time = 0;                            // game time of the last refresh
    Ref<CharacterPreview> _preview;
    Ref<Image> _imgFace;
    Ref<Label> _textName, _textLevel, _textGuild, _textAlignmentName, _textAlignment, _textExp, _textMinus, _textPlus,
        _values[10];
    Ref<ProgressBar> _sliderExp;
    Ref<Object> _trGuild, _expBonus, _trStatScreen, _headerTemplate, _contentTemplate;
    Stat _stats[4]; // in the order of their points, from POINT_ST on
    Ref<Button> _btnMinus, _btnPlus, _btnStatScreen;
    Ref<Accordion> _accordion;
};
}
