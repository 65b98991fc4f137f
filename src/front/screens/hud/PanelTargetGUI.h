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
// Shows the player's target: for an enemy a panel at the top with its health, for another player's character a card
// with the possible actions. Only one of the two is visible.
class PanelTargetGUI final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PanelTargetGUI";

    uint32_t GetVID() const { return _vid; } // 0 = none
    bool IsShowingEnemy() const { return _top->ActiveInTree(); }
    float GetBottom() const; // units from the upper edge of the screen to what may stand below the panel or card
    void Hide();
    void ResetGui();

    // ---- an enemy (PanelTargetEnemy.cpp)
    void SetEnemyVID(uint32_t vid);
    void SetHP(uint8_t percent);
    void ShowTarget();
    static const char* GetRankName(MetaData::EnumMobRank rank); // text key; empty for an unknown rank

    // ---- another player
    bool CanOpenCard(uint32_t vid) const; // false if it is open, the character has none, or is too far away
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
        bind("Top/Signs/Kinds/Kind", _templateTrait);
        bind("Top/Signs/Description", _description);
        bind("Top/Signs/Description/Text", _textDescription);
        bind("Top/Close", _buttonClose);
        bind("Centre", _centre);
        bind("Centre/Info", _info);
        bind("Centre/Info/Head/Face/Picture", _face);
        bind("Centre/Info/Head/Name", _textInfoName);
        bind("Centre/Info/Head/Level", _textInfoLevel);
        bind("Centre/Info/Head/Open", _buttonInfo);
        bind("Centre/Info/Head/Open/Up", _arrowOpen);
        bind("Centre/Info/Head/Open/Down", _arrowClosed);
        bind("Centre/Info/Head/Close", _buttonInfoClose);
        bind("Centre/Info/Actions", _actionList);
    }

private:
    struct MonsterTrait;
    void SetTargetVID(uint32_t vid);
    void ShowLevel();
    void SetTargetName(const std::string& name);
    void ShowTraits(const MetaData::MobData* monster);
    void ShowDescription(const char* key);
    void ShowOwnMenu();
    void RefreshButton();
    void ShowButtons(TargetButtons possible);
    void IgnoreTapsOnNewButtons(TargetButtons listed) const;
    void OpenActions(bool isOpen);
    void ClearTarget();

    uint32_t _vid = 0;
    std::string _name;
    bool _isShowButton = false;     // the card offers actions on another player's character
    bool _hasPartyChanged = false;  // since the buttons were refreshed
    TargetButtons _possibleButtons; // actions that are possible now
    TargetButtons _listedButtons;   // buttons in the list; an open list also keeps those that have become impossible
    Sequence _seq;                  // animation of the health bar

    Ref<Object> _top, _centre, _ranks, _hpBar, _templateTrait, _info, _arrowOpen, _arrowClosed, _actionList;
    Rows _traitIcons;
    Ref<Label> _textName, _textLevel, _textPercent, _textDescription, _textInfoName, _textInfoLevel;
    Ref<ProgressBar> _hp;
    Ref<MessageBubble> _description;
    Ref<Image> _face;
    Ref<Button> _buttonClose, _buttonInfo, _buttonInfoClose;
};

// An empty window for the window manager of ui/logic. No layout uses it yet.
class UITargetBoard final : public UILogicWindow
{
public:
    EnumUIType UIType() const override { return EnumUIType::Empty; }
};
}
