#pragma once
#include "core/Enumerations.h"
#include "ui/Button.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Toggle.h"

namespace GameMain
{
// The card of a member with their bonuses. The leader can also choose the member's role, or exclude the member.
class PanelPartyMemberInfo final : public Component
{
public:
    void ShowMember(uint32_t pid); // hides the card if the party has no such member
    void Hide() { Host()->SetActive(false); }

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Header/Name", _name);
        bind("Header/Role", _role);
        bind("Header/ButtonClose", _buttonClose);
        bind("Affects", _affectList);
        static constexpr const char* affects[] = {"Affects/Affect0", "Affects/Affect1", "Affects/Affect2",
                                                  "Affects/Affect3", "Affects/Affect4", "Affects/Affect5",
                                                  "Affects/Affect6"};
        for (size_t i = 0; i < std::size(affects); ++i)
            bind(affects[i], _affects[i]);
        bind("Roles/Choice", _roleList);
        static constexpr const char* roles[] = {"Roles/Choice/State0", "Roles/Choice/State1", "Roles/Choice/State2",
                                                "Roles/Choice/State3", "Roles/Choice/State4", "Roles/Choice/State5",
                                                "Roles/Choice/State6", "Roles/Choice/State7"};
        for (size_t i = 0; i < std::size(roles); ++i)
            bind(roles[i], _states[i]);
        bind("Roles/StateKick", _stateKick);
    }

private:
    void Refresh(uint32_t pid);
    void ShowAffects(std::span<const int16_t> affects);
    void ShowRoles(EnumPartyRole currentRole, bool canChange);
    void SetRole(EnumPartyRole role, bool isOn); // requests the change from the server
    static int32_t LeadershipLevel();            // as the server counts for roles: 20 levels for each grade

    uint32_t _pid = 0;
    EnumPartyRole _state = PARTY_ROLE_NORMAL; // the role requested last, or the server's
    std::string _affectKeys[7];               // keys of texts with a placeholder, taken from the layout
    Ref<Label> _name;
    Ref<Image> _role;
    Ref<Button> _buttonClose;
    Ref<Object> _affectList, _affects[7], _roleList;
    Ref<Toggle> _states[PARTY_ROLE_MAX_NUM]; // by role
    Ref<Toggle> _stateKick;                  // excludes the member
};
}
