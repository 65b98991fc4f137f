#include "screens/groups/PartyRows.h"
#include "core/TextureManager.h"
#include "model/GameChat.h"
#include "model/GamePlayer.h"
#include "model/events/ChatWindowEvents.h"
#include "ui/Clicks.h"
#include "ui/EventSystem.h"

namespace GameMain
{
const std::string& PartyRolePicture(int32_t role)
{
    const auto picture = [](const char* name) { return fmt::format("ui/PanelParty/party_state_{}_01.png", name); };
    static const std::string Pictures[] = {picture("normal"),    picture("leader"),  picture("attacker"),
                                           picture("tanker"),    picture("buffer"),  picture("skill_master"),
                                           picture("berserker"), picture("defender")}; // by EnumPartyRole
    return Pictures[role >= 0 && size_t(role) < std::size(Pictures) ? size_t(role) : 0];
}

void PartyRowCellView::Created()
{
    SetClickActions(*_button, *this, {[this] { OnSelected(); }});
}

void PartyRowCellView::OnSelected()
{
    if (SelectedHandler) SelectedHandler(*this);
}

void PartyRowCellView::SetData(int32_t dataIndex, std::shared_ptr<PartyData> data)
{
    if (_data) _data->SelectedChanged.Remove(*this);
    _container->SetActive(data != nullptr);
    DataIndex = dataIndex;
    _data = std::move(data);
    if (!_data) return;
    if (std::exchange(_lastId, _data->Id) != _data->Id)
        EventSystem::Current()->CancelPress(*Host()); // the finger has pressed another member
    _data->SelectedChanged.Add(*this, [this](bool selected) { ShowSelected(selected); });
    _memberName->SetText(GameChat::RemoveRichText(_data->CharacterName));
    Refresh();
}

void PartyRowCellView::Refresh()
{
    if (!_data) return;
    ShowMember();
    ShowSelected(_data->Selected()); // also updates the card of a selected member
}

void PartyRowCellView::ShowMember()
{
    const PartyMemberInfo* member = GamePlayer::Instance().GetPartyMember(uint32_t(_data->Id));
    const EnumPartyRole role = member ? member->State : PARTY_ROLE_NORMAL;
    _imageState->SetPicture(TextureManager::Instance().GetOrCreateSprite(PartyRolePicture(role)));
    _role->Alpha = _data->IsLinked ? 1 : 0.5f;
    _health->SetActive(_data->IsLinked);
    if (!_data->IsLinked)
    {
        for (const Ref<Object>& affect : _imageAffects)
            affect->SetActive(false);
        return;
    }
    if (!member) return;
    _imageHp->Set(float(member->HPPercentage) / 100);
    for (size_t i = 0; i < std::size(_imageAffects); ++i)
        _imageAffects[i]->SetActive(i < member->Affects.size() && member->Affects[i] > 0);
}

void PartyRowCellView::ShowSelected(bool selected)
{
    _button->Style = selected ? "member.chosen" : "member";
    if (selected) ChatWindowEvents::Instance().OnPartySelectMember(uint32_t(_data->Id)); // opens the member's card
}

void PartyCellView::MovedToCache()
{
    for (const Ref<PartyRowCellView>& member : _members)
        member->SetData(-1, nullptr);
}

void PartyCellView::SetData(const PartyList& data, int32_t start,
                            const std::function<void(PartyRowCellView&)>& onSelected)
{
    for (int32_t i = 0; i < int32_t(std::size(_members)); ++i)
    {
        const auto index = size_t(start + i);
        _members[i]->SelectedHandler = onSelected;
        _members[i]->SetData(start + i, index < data.size() ? data[index] : nullptr);
    }
}
}
