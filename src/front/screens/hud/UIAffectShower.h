#pragma once
#include "core/UpdateManager.h"
#include "screens/hud/AffectTable.h"
#include "ui/Button.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Panel.h"
#include <map>

namespace GameMain
{
// The icon of an affect (a buff or debuff), with the text that the list shows for it.
class UIAffectElement final : public Component
{
public:
    void Set(EnumAffect affect, std::string description, int32_t duration); // in seconds; 0 = no known end
    bool SetPicture(const std::string& path);                               // returns false if the asset doesn't exist
    void SetBad(bool isBad);                                                // marks a debuff
    void UpdateDescription();
    const std::string& Description() const { return _description; }
    const std::string& TimeLeft() const { return _timeLeft; } // empty without a known end

    void Widgets(auto&& bind)
    {
        bind(".", _frame);
        bind("Picture", _image);
        bind("Bad", _badMark);
    }

private:
    void UpdateAutoPotionDescription();

    EnumAffect _affect{};
    std::string _description, _timeLeft;
    double _timeEnd = 0; // by Clock::UnscaledTime(), which goes on while the game sleeps; 0 = no known end
    Ref<Panel> _frame;
    Ref<Image> _image;
    Ref<Object> _badMark;
};

// Icons for the affects of the player's character and the state of the horse. A press opens a list with descriptions.
//
// The server reports affects in two ways. Simple ones are flags of the character without value or end: SetAffect().
// From NEW_AFFECT_EXP_BONUS on, they have a value and a duration: AddAffect().
class UIAffectShower final : public UpdateableBehaviour
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/UIAffectShower";
    static constexpr int32_t INFINITE_AFFECT_DURATION = 536870911; // seconds; longer ones have no end

    void SetAffect(EnumAffect affect);
    void ResetAffect(EnumAffect affect) { RemoveAffect(affect); }
    // Does nothing if an affect with the same key is shown.
    void AddAffect(EnumAffect affect, EnumPointTypes pointType, int32_t value, int32_t duration);
    void RemoveAffect(EnumAffect key);
    void ClearAffects(); // all but the horse
    void ClearFlags();   // only the flags: other affects outlast death and a change of armour
    static EnumAffect KeyOf(EnumAffect affect, int32_t pointType)
    {
        return affect == NEW_AFFECT_MALL ? EnumAffect(MALL_DESC_IDX_START + pointType) : affect;
    }
    void ShowList(bool isShown);

    void Created() override;
    void OnUpdate(float) override;
    void Widgets(auto&& bind)
    {
        bind("Icons", _icons);
        bind("Icons", _buttonIcons);
        bind("Icons/Element", _template);
        bind("Icons/More", _more);
        bind("Icons/More/Count", _textMore);
        bind("OwnState", _buttonOwnState);
        bind("List", _list);
        bind("List", _buttonClose);
        bind("List/Scroll/Content/Row", _templateRow);
    }

private:
    struct ShownAffect
    {
        Ref<UIAffectElement> icon;
        Ref<Object> listRow;
    };
    bool CanShow(EnumAffect key) const;
    Ref<UIAffectElement> CreateIcon();
    void Show(const AffectRow& affect, const std::string& description, int32_t duration);
    static void UpdateListRow(const ShownAffect& shown);
    void OnServerCommand(const std::string& line);
    void SetHorse(uint8_t level, uint8_t health, uint8_t battery); // battery: the horse's strength
    void HideHorse();
    void LimitIcons();

    std::map<EnumAffect, ShownAffect> _affects; // by KeyOf()
    Ref<UIAffectElement> _horse, _template;
    Ref<Object> _icons, _more, _list, _templateRow;
    Ref<Label> _textMore;
    Ref<Platform::Button> _buttonOwnState, _buttonIcons, _buttonClose;
    double _updateTime = 0; // game time of the last update of the list
};
}
