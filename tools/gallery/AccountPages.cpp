#include "Pages.h"
#include "assets/Template.h"
#include "model/GameData.h"
#include "scenes/CharacterInfoUI.h"
#include "scenes/CharacterStage.h"
#include "scenes/ServerSelectPanel.h"
#include "web/Http.h"

using namespace GameMain;

namespace
{
struct SilentWeb final : HttpCarrier // the samples stay as they are
{
    void Carry(HttpCall, std::shared_ptr<HttpRequest>) override {}
};

void OpenServers(Ref<Object> page, std::vector<std::shared_ptr<GameServerGroup>> groups)
{
    OpenGameData();
    BuildLoginBackdrop(page);
    static std::optional<GameData> data;
    GameData::Create(data.emplace());
    static SilentWeb web;
    Http::Use(web);
    std::vector<std::shared_ptr<GameRegion>> regions;
    for (const char* name : {"Westmark", "Southern Isles", "High Steppe"}) regions.push_back(std::make_shared<GameRegion>(int(regions.size()) + 1, name));
    regions.front()->ServerGroups = std::move(groups);
    OpenScreen<ServerSelectPanel>(page)->Open(regions);
}
}

void BuildServers(Ref<Object> page)
{
    const auto group = std::make_shared<GameServerGroup>();
    for (const char* name : {"Ravenmoor", "Amberfall", "Old Harbour", "Thornwatch", "Greyfen", "Silverbrook", "Emberhollow", "Frostgate"})
    {
        GameServer& server = *group->Servers.emplace_back(std::make_shared<GameServer>());
        server.Id = int(group->Servers.size());
        server.Name = name;
        server.IsNew = server.Id == 2;
    }
    auto& channels = group->Servers.front()->Channels;
    for (const char* status : {"FULL", "BUSY", "EMPTY", "EMPTY", "OFFLINE"})
    {
        GameServerChannel& channel = *channels.emplace_back(std::make_shared<GameServerChannel>());
        channel.Name = std::to_string(channels.size());
        channel.Status = status;
        channel.IsPremium = channels.size() == 4;
    }
    OpenServers(page, {group});
}

void BuildServersPreparing(Ref<Object> page) { OpenServers(page, {}); }

void BuildCharacters(Ref<Object> page)
{
    OpenGameData();
    const Ref<Object> screen = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Intro/CharacterSelect.xml"), page);
    screen->SetActive(true);
    struct
    {
        EnumRace race;
        const char *face, *name, *guild;
        uint32_t level, minutes;
    } const characters[] = {{MAIN_RACE_WARRIOR_M, "warrior_m", "Ilveth", "Lanternguard", 62, 20540},
                            {MAIN_RACE_SHAMAN_W, "shaman_w", "Maroun", "Lanternguard", 41, 7331},
                            {MAIN_RACE_ASSASSIN_W, "assassin_w", "Quickthorn", "", 37, 3904},
                            {MAIN_RACE_SURA_M, "sura_m", "Odrin", "", 12, 588},
                            {MAIN_RACE_WOLFMAN_M, "wolfman_m", "Brannoc", "", 3, 41}};
    const auto choose = [screen](size_t chosen) {
        for (size_t slot = 0; slot < CharacterStage::Places; ++slot) screen->Find("Slots")->Child(slot)->Get<CharacterInfoUI>()->SetSelected(slot == chosen);
        screen->Get<CharacterStage>()->Choose(chosen);
    };
    screen->Get<CharacterStage>()->Tapped.Add(*screen, choose);
    for (size_t slot = 0; slot < std::size(characters); ++slot)
    {
        const auto& one = characters[slot];
        const Ref<CharacterInfoUI> info = screen->Find("Slots")->Child(slot)->Get<CharacterInfoUI>();
        info->SetName(one.name);
        info->SetGuildName(one.guild);
        info->SetLevel(one.level);
        info->SetPlayedTime(one.minutes);
        info->SetImage(Assets::LoadNow<Picture>(fmt::format("ui/Common/Character/Face/{}.tga", one.face)));
        info->OnClick([choose, slot] { choose(slot); });
        screen->Get<CharacterStage>()->Show(slot, {.Race = one.race, .Armor = 2});
    }
    choose(0);
}
