#include "entities/CharacterManager.h"
#include "model/GamePlayer.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/TargetEvents.h"
#include "runtime/Instantiate.h"
#include "screens/groups/PanelParty.h"

namespace GameMain
{
void PanelPartyController::Created()
{
    _cellViewPrefab->Host()->SetActive(false);
    _scroller->SetDelegate(*this);
    _panelPartyMemberInfo->Hide();
    ChatWindowEvents& events = ChatWindowEvents::Instance();
    events.EventPartySelectMember.Add(*this, [this](uint32_t pid) { OnSelectMember(pid); });
    events.EventPartyUnSelectMember.Add(*this, [this] { OnUnSelectMember(); });
    // The target's card takes this place.
    TargetEvents::Instance().EventPCTargetBoard.Add(*this, [this](uint32_t, const std::string&) { CloseCard(); });
}

void PanelPartyController::CloseCard()
{
    OnUnSelectMember();
    _panelPartyMemberInfo->Hide();
}

PartyData* PanelPartyController::Find(uint32_t pid) const
{
    const auto found = std::ranges::find_if(_data, [pid](const auto& one) { return uint32_t(one->Id) == pid; });
    return found == _data.end() ? nullptr : found->get();
}

void PanelPartyController::Add(uint32_t pid, const std::string& name)
{
    if (Find(pid)) return;
    const auto& made = _data.emplace_back(std::make_shared<PartyData>());
    made->Id = int32_t(pid);
    made->CharacterName = name;
}

void PanelPartyController::Unlink(uint32_t vid)
{
    for (const auto& one : _data)
        if (!vid || one->Vid == vid)
        {
            one->IsLinked = false;
            one->Vid = 0;
        }
}

void PanelPartyController::Remove(uint32_t pid)
{
    if (const PartyData* gone = Find(pid); gone && gone->Selected()) _panelPartyMemberInfo->Hide();
    std::erase_if(_data, [pid](const auto& one) { return uint32_t(one->Id) == pid; });
}

void PanelPartyController::Clear()
{
    _data.clear();
    ReloadData();
}

void PanelPartyController::ReloadData()
{
    if (_data.empty()) _panelPartyMemberInfo->Hide();
    constexpr float Edge = 3;
    Rectangle::Of(*_frame)->SetSize(1, float(NumberOfCells(*_scroller)) * CellHeight + 2 * Edge);
    _scroller->Reload();
}

void PanelPartyController::RefreshMember(uint32_t pid)
{
    _scroller->ForEachCell([pid](ScrollerCell& cell) {
        for (const Ref<PartyRowCellView>& member : static_cast<PartyCellView&>(cell).Members())
            if (member->Data() && uint32_t(member->Data()->Id) == pid) member->Refresh();
    });
}

Ref<ScrollerCell> PanelPartyController::CellView(Scroller& scroller, int index)
{
    const Ref<ScrollerCell> cell = scroller.TakeCell(_cellViewPrefab->Host());
    const int32_t start = index * NumberOfCellsPerRow;
    cell->Host()->Name = fmt::format("Cell {} to {}", start, start + NumberOfCellsPerRow - 1);
    static_cast<PartyCellView&>(*cell).SetData(_data, start,
                                               [this](const PartyRowCellView& member) { CellViewSelected(member); });
    return cell;
}

namespace
{
void Target(uint32_t pid)
{
    GamePlayer& player = GamePlayer::Instance();
    const uint32_t vid = player.PartyMemberPIDToVID(pid).value_or(0);
    const Ref<IGameEntity> hero = player.GetMainActor();
    if (!vid || !hero || !CharacterManager::Instance().GetEntity(vid)) return;
    player.OnClickActor(*hero, vid);
    player.SetTarget(vid, true);
    player.ClearReservedAction();
    if (!player.JoystickDragging) player.Stop(); // a player moved by the joystick keeps running
    TargetEvents::Instance().CloseTargetBoard(); // the member's card takes its place
}
}

// Selects a member, who also becomes the player's target.
void PanelPartyController::CellViewSelected(const PartyRowCellView& cell)
{
    if (!cell.Data()) return;
    const int32_t chosen = cell.DataIndex;
    Target(uint32_t(cell.Data()->Id));
    for (size_t i = 0; i < _data.size(); ++i)
        _data[i]->SetSelected(int32_t(i) == chosen);
}

void PanelPartyController::OnSelectMember(uint32_t pid)
{
    if (GamePlayer::Instance().GetPartyMember(pid))
        _panelPartyMemberInfo->ShowMember(pid);
    else
        _panelPartyMemberInfo->Hide();
}

void PanelPartyController::OnUnSelectMember()
{
    for (const auto& one : PartyList(_data))
        one->SetSelected(false);
}
}
