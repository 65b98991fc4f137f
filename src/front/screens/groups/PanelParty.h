#pragma once
#include "assets/Template.h"
#include "core/Enumerations.h"
#include "screens/groups/PanelPartyMemberInfo.h"
#include "screens/groups/PartyRows.h"
#include "ui/Canvas.h"

namespace GameMain
{
// Who is in the party, two to a row.
class PanelPartyController final : public Component, public ScrollerDelegate
{
public:
    static constexpr int32_t NumberOfCellsPerRow = 2;
    static constexpr float CellHeight = 48;

    void Add(uint32_t pid, const std::string& name);
    PartyData* Find(uint32_t pid) const; // null for nobody
    void Unlink(uint32_t vid);           // 0: all
    void Remove(uint32_t pid);
    void Clear();
    size_t Count() const { return _data.size(); }
    float Height() const { return Rectangle::Of(*_frame)->Size().y; }
    bool IsCardOpen() const { return _panelPartyMemberInfo->Host()->Active(); }
    void ReloadData();
    void RefreshMember(uint32_t pid);
    void CloseCard();

    int NumberOfCells(Scroller&) override { return (int(_data.size()) + NumberOfCellsPerRow - 1) / NumberOfCellsPerRow; }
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

    PartyList _data; // as they were added
    Ref<Object> _frame;
    Ref<Scroller> _scroller;
    Ref<PartyCellView> _cellViewPrefab;
    Ref<PanelPartyMemberInfo> _panelPartyMemberInfo;
};

// The party at the left edge, and what is settled for all: who gets which share, and the end.
class PanelParty final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/PanelParty/PanelParty";

    std::function<bool()> IsFoeShown; // his health stands in the middle of the upper edge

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
    void ListenToWidgets();
    void ListenToParty();
    void OnPartyParameter(EnumPartyExpDistributionType type);
    void OnPartyAddMember(uint32_t pid, const std::string& name);
    void OnPartyLinkMember(uint32_t pid, uint32_t vid);
    void OnPartyRemoveMember(uint32_t pid);
    void OnPartyUpdateMemberInfo(uint32_t pid);
    void ExitParty();
    void ShowDistribution(bool isShown);
    void ShowAsLeader(bool isLeader);

    Ref<PanelPartyController> _controller;
    Ref<Canvas> _canvas;
    Ref<Rectangle> _cards;
    Ref<Toggle> _toggleHide, _toggleSetting, _toggleDistributionLevel, _toggleDistributionParity;
    Ref<Object> _trPartySetting, _trDistribution;
    Ref<Button> _buttonDistributionClose, _buttonSettingDistribution, _buttonSettingDisband, _buttonSettingExit, _buttonSettingHeal;
};
}
