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
// The picture of a blessing or a curse, with its description.
class UIAffectElement final : public Component
{
public:
    void Set(EnumAffect affect, std::string description, int32_t duration); // in seconds; 0: no known end
    bool SetPicture(const std::string& path);                               // false: the picture doesn't exist
    void Mark(bool isBad);
    void UpdateDescription();
    const std::string& Description() const { return _description; }
    const std::string& TimeLeft() const { return _timeLeft; }

    void Widgets(auto&& bind)
    {
        bind(".", _ground);
        bind("Picture", _image);
        bind("Bad", _badSign);
    }

private:
    void UpdateAutoPotionDescription();

    EnumAffect _affect{};
    std::string _description, _timeLeft;
    double _timeEnd = 0; // game time
    Ref<Panel> _ground;
    Ref<Image> _image;
    Ref<Object> _badSign;
};

// The player's blessings and curses, and the state of the horse. A press shows them as a list with descriptions.
class UIAffectShower final : public UpdateableBehaviour
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/UIAffectShower";
    static constexpr int32_t INFINITE_AFFECT_DURATION = 536870911; // seconds; longer ones have no end

    void SetAffect(EnumAffect affect); // a flag of the player's character
    void ResetAffect(EnumAffect affect) { RemoveAffect(affect); }
    // Ignored if one of the same kind is shown.
    void AddAffect(EnumAffect affect, EnumPointTypes pointType, int32_t value, int32_t duration);
    void RemoveAffect(EnumAffect affect);
    void ClearAffects(); // all but the horse
    void ClearFlags();   // only flags of the character: other affects outlast death and a change of armour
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
    struct Shown
    {
        Ref<UIAffectElement> icon;
        Ref<Object> row;
    };
    bool CanShow(EnumAffect affect) const;
    Ref<UIAffectElement> MakeIcon();
    void Make(const AffectRow& row, const std::string& description, int32_t duration);
    static void ShowTexts(const Shown& shown);
    void OnServerCommand(const std::string& line);
    void SetHorse(uint8_t level, uint8_t health, uint8_t battery);
    void Arrange();

    std::map<EnumAffect, Shown> _affects;
    Ref<UIAffectElement> _horse, _template;
    Ref<Object> _icons, _more, _list, _templateRow;
    Ref<Label> _textMore;
    Ref<Platform::Button> _buttonOwnState, _buttonIcons, _buttonClose;
    double _updateTime = 0;
};
}
