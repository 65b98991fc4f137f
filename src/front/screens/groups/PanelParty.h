#pragma once
#include "assets/Template.h"
#include "core/Enumerations.h"
#include "screens/groups/PanelPartyMemberInfo.h"
#include "screens/groups/PartyRows.h"
#include "ui/Canvas.h"

namespace GameMain
{
// The list of party members, two to a row.
class PanelPartyController final : public Component, public ScrollerDelegate
{
public:
    static constexpr int32_t NumberOfCellsPerRow = 2;
    static constexpr float CellHeight = 48;

    void Add(uint32_t pid, const std::string& name);
    PartyData* Find(uint32_t pid) const; // null if the party has no such member
    void Unlink(uint32_t vid);           // 0 = all members
    void Remove(uint32_t pid);
    void Clear();
    size_t Count() const { return _data.size(); }
    float Height() const { return Rectangle::Of(*_frame)->Size().y; }
    // The card shows the selected member.
    bool IsCardOpen() const { return _panelPartyMemberInfo->Host()->Active(); }
    void ReloadData();                // after changes of the list
    void RefreshMember(uint32_t pid); // after changes of a member
    void CloseCard();

    int NumberOfCells(Scroller&) override
    {
        return (int(_data.size()) + NumberOfCellsPerRow - 1) / NumberOfCellsPerRow;
    }
    float CellSize(Scroller&, int) override { return CellHeight; }
    Ref<ScrollerCell> CellView(Scroller& scroller, int index) override;
    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Canvas/Members", _frame);
        bind("Canvas/Members/List", _scroller);
        bind("Canvas/Members/List/Cell", _cellViewPrefab);
        bind("Cards/Place/Card", _panelPartyMemberInfo);
    }

private:
    void CellViewSelected(const PartyRowCellView& cell);
    void OnSelectMember(uint32_t pid);
    void OnUnSelectMember();

    PartyList _data;    // in the order of joining
    Ref<Object> _frame; // around the list
    Ref<Scroller> _scroller;
    Ref<PartyCellView> _cellViewPrefab;
    Ref<PanelPartyMemberInfo> _panelPartyMemberInfo;
};

// The party's panel at the left edge, with its settings: the sharing of experience, and the ways to leave or end the
// party.
class PanelParty final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/PanelParty/PanelParty";

    std::function<bool()> IsEnemyShown; // whether an enemy's health is shown at the top centre

    float Bottom() const; // units from the upper edge to where its list ends; 0 without a party
    void Created() override;
    void LateUpdate(float) override;
    void Widgets(auto&& bind)
    {
        bind(".", _controller);
        bind("Canvas", _canvas);
        bind("Buttons/ToggleHide", _toggleHide);
        bind("Buttons/ToggleSetting", _toggleSetting);
        bind("Cards", _cards);
        bind("Cards/Setting", _trPartySetting);
        bind("Cards/Setting/Distribution", _trDistribution);
        bind("Cards/Setting/Distribution/Choice/Level", _toggleDistributionLevel);
        bind("Cards/Setting/Distribution/Choice/Parity", _toggleDistributionParity);
        bind("Cards/Setting/Distribution/Choice/ButtonClose", _buttonDistributionClose);
        bind("Cards/Setting/ButtonDistribution", _buttonSettingDistribution);
        bind("Cards/Setting/ButtonDisband", _buttonSettingDisband);
        bind("Cards/Setting/ButtonExit", _buttonSettingExit);
        bind("Cards/Setting/ButtonHeal", _buttonSettingHeal);
    }

private:
    void RegisterWidgetHandlers();
    void RegisterPartyHandlers();
    void OnPartyParameter(EnumPartyExpDistributionType type);
    void OnPartyAddMember(uint32_t pid, const std::string& name);
    void OnPartyLinkMember(uint32_t pid, uint32_t vid);
    void OnPartyRemoveMember(uint32_t pid);
    void OnPartyUpdateMemberInfo(uint32_t pid);
    void ExitParty();
    void ShowDistribution(bool isShown); // the choice how experience is shared
    float FindCardsTop() const;
    void ShowLeaderSettings(bool isLeader);

    Ref<PanelPartyController> _controller;
    Ref<Canvas> _canvas;
    Ref<Rectangle> _cards;   // contains the settings and the selected member's card
    Ref<Toggle> _toggleHide; // on = the list is shown
    Ref<Toggle> _toggleSetting, _toggleDistributionLevel, _toggleDistributionParity;
    Ref<Object> _trPartySetting, _trDistribution;
    Ref<Button> _buttonDistributionClose, _buttonSettingDistribution, _buttonSettingDisband, _buttonSettingExit,
        _buttonSettingHeal;
};
}
