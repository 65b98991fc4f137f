#pragma once
#include "net/packets/CGPlay.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCCommunity.h"
#include "scenes/MainWindows.h"
#include "screens/Screens.h"
#include "screens/groups/GuildWarBoards.h"
#include "screens/groups/PanelParty.h"
#include "screens/groups/PopupGuild.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "server/connections/GameConnection.h"

namespace GameMain::Testing
{
// Base of the party and guild tests: the windows of Arven, who plays on the server.
struct GroupTest : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterGroupScreens();
        player.ClearSkillData(true); // as the main scene does
        windows = MainWindows::OpenOnly(canvas, {&AddGroupWindows});
        party = windows->Get<PanelParty>().Host();
        Frames(2, 0.01);
    }
    // From now on, the server only records requests for TakeRequests(), and doesn't reply to them.
    void RecordRequests()
    {
        Record<PacketCGPartySetState, PacketCGPartyParameter, PacketCGPartyRemove, PacketCGGuild, PacketCGChat>();
    }
    PopupGuild& OpenGuildWindow()
    {
        windows->OpenPopup(EnumMainMenu::Guild, EnumSubMenu::Guild);
        EXPECT_TRUE(FramesUntil([&] { return bool(canvas->FindInChildren<PopupGuild>()); }));
        Frames(2, 0.01);
        return *canvas->FindInChildren<PopupGuild>();
    }
    using ItemScreenTest::Press;
    using ItemScreenTest::Text;
    static void Press(const Ref<Object>& parent, std::string_view path) { parent->Find(path)->Get<Button>()->Click(); }
    static std::string Text(const Ref<Object>& parent, std::string_view path)
    {
        return parent->Find(path)->Get<Label>()->Text();
    }
    static Ref<Toggle> ToggleAt(const Ref<Object>& parent, std::string_view path)
    {
        return parent->Find(path)->Get<Toggle>();
    }
    static void Click(const Ref<Toggle>& toggle) { toggle->PointerClick({}); }

    Ref<MainWindows> windows;
    Ref<Object> party; // the party's panel

private:
    // "role 7 4 false;" is a PID, its role, and whether it gets or loses the role.
    std::string Describe(const IncomingPacket& request) const override
    {
        if (request.OpCode == PacketCGPartySetState::Header)
        {
            const auto& role = request.As<PacketCGPartySetState>();
            return fmt::format("role {} {} {};", role._pid, int32_t(role._state), role._flag);
        }
        if (request.OpCode == PacketCGPartyParameter::Header)
            return fmt::format("share {};", int32_t(request.As<PacketCGPartyParameter>()._type));
        if (request.OpCode == PacketCGPartyRemove::Header)
            return fmt::format("remove {};", request.As<PacketCGPartyRemove>()._pid);
        if (request.OpCode != PacketCGGuild::Header) return ItemScreenTest::Describe(request);
        const auto& guild = request.As<PacketCGGuild>();
        switch (guild._subheader)
        {
        case GUILD_SUBHEADER_CG_CHANGE_GRADE_NAME: return fmt::format("grade {} is {};", guild._grade, guild._comment);
        case GUILD_SUBHEADER_CG_CHANGE_GRADE_AUTHORITY:
            return fmt::format("grade {} may {};", guild._grade, guild._flags);
        case GUILD_SUBHEADER_CG_CHANGE_MEMBER_GRADE: return fmt::format("{} gets {};", guild._id, guild._grade);
        case GUILD_SUBHEADER_CG_POST_COMMENT: return guild._comment + ";";
        case GUILD_SUBHEADER_CG_OFFER: return fmt::format("offers {};", guild._id);
        default: return "";
        }
    }
};
}
