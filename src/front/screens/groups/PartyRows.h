#pragma once
#include "core/Delegate.h"
#include "ui/Button.h"
#include "ui/Group.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/ProgressBar.h"
#include "ui/Scroller.h"

namespace GameMain
{
// A party member in the list.
struct PartyData
{
    int32_t Id = 0;   // PID
    uint32_t Vid = 0; // 0 while not linked
    std::string CharacterName;
    bool IsLinked = false; // the member is present and has a VID
    Delegate<bool> SelectedChanged;

    bool Selected() const { return _selected; }
    void SetSelected(bool selected)
    {
        if (std::exchange(_selected, selected) != selected) SelectedChanged(selected);
    }

private:
    bool _selected = false;
};
using PartyList = std::vector<std::shared_ptr<PartyData>>;

// The cell of a member in a row.
class PartyRowCellView final : public Component
{
public:
    std::function<void(PartyRowCellView&)> SelectedHandler; // the cell was pressed
    int32_t DataIndex = -1;                                 // -1 = unused

    void SetData(int32_t dataIndex, std::shared_ptr<PartyData> data); // null: an empty cell
    void Refresh();                                                   // role, health and bonuses
    void OnSelected();
    const PartyData* Data() const { return _data.get(); }

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Container", _container);
        bind("Container/Button", _button);
        bind("Container/Button/Role", _role);
        bind("Container/Button/Role/ImageState", _imageState);
        bind("Container/Button/Texts/MemberName", _memberName);
        bind("Container/Button/Texts/Health", _health);
        bind("Container/Button/Texts/Health/Bar/ImageHp", _imageHp);
        static constexpr const char* paths[] = {
            "Container/Button/Texts/Affects/ImageAffect0", "Container/Button/Texts/Affects/ImageAffect1",
            "Container/Button/Texts/Affects/ImageAffect2", "Container/Button/Texts/Affects/ImageAffect3",
            "Container/Button/Texts/Affects/ImageAffect4", "Container/Button/Texts/Affects/ImageAffect5",
            "Container/Button/Texts/Affects/ImageAffect6", "Container/Button/Texts/Affects/ImageAffect7",
            "Container/Button/Texts/Affects/ImageAffect8"};
        for (size_t i = 0; i < std::size(paths); ++i)
            bind(paths[i], _imageAffects[i]);
    }

private:
    void ShowMember();
    void ShowSelected(bool selected);

    std::shared_ptr<PartyData> _data;
    int32_t _lastId = 0; // of the member that the cell has shown last; stays while the cell is empty
    Ref<Object> _container, _health, _imageAffects[9]; // members have seven bonuses: the last two are never shown
    Ref<Button> _button;
    Ref<Group> _role;
    Ref<Image> _imageState;
    Ref<Label> _memberName;
    Ref<ProgressBar> _imageHp;
};

// Two members side by side.
class PartyCellView final : public ScrollerCell
{
public:
    void SetData(const PartyList& data, int32_t start, const std::function<void(PartyRowCellView&)>& onSelected);
    void MovedToCache() override;
    const Ref<PartyRowCellView> (&Members() const)[2] { return _members; }
    void Widgets(auto&& bind)
    {
        bind("Member0", _members[0]);
        bind("Member1", _members[1]);
    }

private:
    Ref<PartyRowCellView> _members[2];
};

const std::string& PartyRolePicture(int32_t role); // its address; unknown roles get that of the normal one
}
