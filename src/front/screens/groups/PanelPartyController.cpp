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
    // The target's card covers this one.
    TargetEvents::Instance().EventPCTargetBoard.Add(*this, [this](uint32_t, const std::string&) { CloseCard(); });
}

void PanelPartyController::CloseCard()
{
    OnUnSelectMember();
    _panelPartyMemberInfo->Hide();
}

PartyData* PanelPartyController::Find(uint32_t pid) const
{
    const auto found = std::ranges::find_if(_data, [pid](const auto& member) { return uint32_t(member->Id) == pid; });
    return found == _data.end() ? nullptr : found->get();
}

void PanelPartyController::Add(uint32_t pid, const std::string& name)
{
    if (Find(pid)) return;
    const auto& member = _data.emplace_back(std::make_shared<PartyData>());
    member->Id = int32_t(pid);
    member->CharacterName = name;
}

void PanelPartyController::Unlink(uint32_t vid)
{
    for (const auto& member : _data)
    {
        if (vid && member->Vid != vid) continue;
        member->IsLinked = false;
        member->Vid = 0;
    }
}

void PanelPartyController::Remove(uint32_t pid)
{
    if (const PartyData* member = Find(pid); member && member->Selected()) _panelPartyMemberInfo->Hide();
    std::erase_if(_data, [pid](const auto& member) { return uint32_t(member->Id) == pid; });
}

void PanelPartyController::Clear()
{
    _data.clear();
    ReloadData();
}

void PanelPartyController::ReloadData()
{
    if (_data.empty()) _panelPartyMemberInfo->Hide();
    constexpr float BorderWidth = 3;
    Rectangle::Of(*_frame)->SetSize(1, float(NumberOfCells(*_scroller)) * CellHeight + 2 * BorderWidth);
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
// Selects the member like a tap on their character, but without walking there. Does nothing if they aren't nearby.
void TargetMember(uint32_t pid)
{
    GamePlayer& player = GamePlayer::Instance();
    const uint32_t vid = player.PartyMemberPIDToVID(pid).value_or(0);
    const Ref<IGameEntity> character = player.GetMainActor();
    if (!vid || !character || !CharacterManager::Instance().GetEntity(vid)) return;
    player.OnClickActor(*character, vid);
    player.SetTarget(vid, true);
    player.ClearReservedAction();
    if (!player.JoystickDragging) player.Stop(); // a player moved by the joystick keeps running
    TargetEvents::Instance().CloseTargetBoard(); // the member's card is shown instead
}
}

// Selects a member, who also becomes the player's target.
void PanelPartyController::CellViewSelected(const PartyRowCellView& cell)
{
    if (!cell.Data()) return;
    const int32_t selectedIndex = cell.DataIndex; // before the handlers of the next call can refill the cell
    TargetMember(uint32_t(cell.Data()->Id));
    for (size_t i = 0; i < _data.size(); ++i)
        _data[i]->SetSelected(int32_t(i) == selectedIndex);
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
    for (const auto& member : PartyList(_data)) // a copy, in case a handler changes the list
        member->SetSelected(false);
}
}
