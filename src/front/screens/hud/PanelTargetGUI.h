#pragma once
#include "data/MobTables.h"
#include "screens/hud/MessageBubble.h"
#include "screens/hud/TargetButtons.h"
#include "ui/Button.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/LiveView.h"
#include "ui/ProgressBar.h"
#include "ui/Tween.h"
#include "ui/logic/UILogic.h"

namespace GameMain
{
// The player's target: the health of an enemy, or the card of another player with all possible actions.
class PanelTargetGUI final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PanelTargetGUI";

    uint32_t GetVID() const { return _vid; } // 0: none
    bool IsShowingEnemy() const { return _top->ActiveInTree(); }
    float GetBottom() const; // units from the upper edge to the free room below the panel
    void Hide();
    void ResetGui();

    // ---- an enemy (PanelTargetEnemy.cpp)
    void SetEnemyVID(uint32_t vid);
    void SetHP(uint8_t percent);
    void ShowTarget();
    static const char* GetRankName(MetaData::EnumMobRank rank); // text key; empty for an unknown rank

    // ---- another player
    void Show(uint32_t vid, const std::string& name);
    void Refresh();
    void RefreshByVID(uint32_t vid);
    void RefreshByName(const std::string& name);

    void Created() override;
    void Deactivated() override { ResetGui(); }
    void LateUpdate(float) override;
    void Widgets(auto&& bind)
    {
        bind("Top", _top);
        bind("Top/Head/Ranks", _ranks);
        bind("Top/Head/Name", _textName);
        bind("Top/Head/Level", _textLevel);
        bind("Top/Hp", _hpBar);
        bind("Top/Hp/Bar", _hp);
        bind("Top/Hp/Bar/Percent", _textPercent);
        bind("Top/Signs/Kinds", _kinds);
        bind("Top/Signs/Kinds/Kind", _templateKind);
        bind("Top/Signs/Description", _description);
        bind("Top/Signs/Description/Text", _textDescription);
        bind("Top/Close", _buttonClose);
        bind("Centre", _centre);
        bind("Centre/Info", _info);
        bind("Centre/Info/Head/Face/Picture", _face);
        bind("Centre/Info/Head/Name", _textInfoName);
        bind("Centre/Info/Head/Level", _textInfoLevel);
        bind("Centre/Info/Head/Open", _buttonInfo);
        bind("Centre/Info/Head/Open/Up", _signOpen);
        bind("Centre/Info/Head/Open/Down", _signClosed);
        bind("Centre/Info/Head/Close", _buttonInfoClose);
        bind("Centre/Info/Actions", _actionList);
    }

private:
    struct RaceKind;
    void SetTargetVID(uint32_t vid);
    void ShowLevel();
    void SetTargetName(const std::string& name);
    void ShowKinds(const MetaData::MobData* row);
    void ShowDescription(const char* key);
    void ShowOwnMenu();
    void RefreshButton();
    void ShowButtons(TargetButtons buttons);
    void OpenActions(bool isOpen);
    void ClearTarget();

    uint32_t _vid = 0;
    std::string _name;
    bool _isShowButton = false, _isPartyNew = false;
    TargetButtons _buttons, _listedButtons; // possible actions, and those in the list
    Sequence _seq;                          // animation of the health

    Ref<Object> _top, _centre, _ranks, _hpBar, _kinds, _templateKind, _info, _signOpen, _signClosed, _actionList;
    Rows _shownKinds;
    Ref<Label> _textName, _textLevel, _textPercent, _textDescription, _textInfoName, _textInfoLevel;
    Ref<ProgressBar> _hp;
    Ref<MessageBubble> _description;
    Ref<Image> _face;
    Ref<Button> _buttonClose, _buttonInfo, _buttonInfoClose;
};

// A board for the window system. It shows nothing itself.
class UITargetBoard final : public UILogicWindow
{
public:
    EnumUIType UIType() const override { return EnumUIType::Empty; }
};
}
