#include "model/GameGuild.h"
#include "core/GuildLevels.h"
#include "core/TextExtensions.h"
#include "model/GameMessenger.h"
#include "model/GamePlayer.h"
#include "world/MapManager.h"

namespace GameMain
{
void GameGuild::Clear()
{
    _guildInfo = {};
    _guildGradeData.clear();
    _guildMemberData.clear();
    _guildBoardCommentData.clear();
    _guildNames.clear();
    _enemyGuildIds.clear();
    _landList.clear();
    _myLandList.clear();
}

void GameGuild::Leave()
{
    const auto members = std::move(_guildMemberData);
    auto names = std::move(_guildNames); // Clear() would delete them
    auto lands = std::move(_landList);
    Clear();
    _guildNames = std::move(names);
    _landList = std::move(lands);
    for (const GuildMemberData& member : members)
        GameMessenger::Instance().RemoveGuildMember(member.Name);
}

void GameGuild::SetGuildExp(uint8_t level, uint32_t experience)
{
    _guildInfo.Level = level;
    _guildInfo.Exp = experience;
}

uint32_t GameGuild::GetLastExp(uint32_t level) { return GuildExperience(level); }

uint32_t GameGuild::GetGuildNextExperience() const
{
    return GetGuildLevel() < GUILD_MAX_LEVEL ? GetLastExp(GetGuildLevel()) - GetGuildCurrentExperience() : 0;
}

uint32_t GameGuild::GetGuildAverageLevel() const
{
    uint32_t sum = 0;
    for (const GuildMemberData& member : _guildMemberData)
        sum += member.Level;
    return _guildMemberData.empty() ? 0 : sum / uint32_t(_guildMemberData.size());
}

void GameGuild::RegisterMember(GuildMemberData member)
{
    std::erase_if(_guildMemberData, [&](const GuildMemberData& known) { return known.PlayerId == member.PlayerId; });
    _guildMemberData.push_back(std::move(member));
}

void GameGuild::RemoveMember(uint32_t playerId)
{
    const GuildMemberData* member = GetMemberData(playerId);
    if (!member) return;
    const std::string name = member->Name;
    _guildMemberData.erase(_guildMemberData.begin() + (member - _guildMemberData.data()));
    GameMessenger::Instance().RemoveGuildMember(name);
}

void GameGuild::ChangeGuildMemberGrade(uint32_t playerId, uint8_t grade)
{
    if (auto* member = FindBy(_guildMemberData, playerId, &GuildMemberData::PlayerId)) member->Grade = grade;
}

void GameGuild::ChangeGuildMemberGeneralFlag(uint32_t playerId, uint8_t flag)
{
    if (auto* member = FindBy(_guildMemberData, playerId, &GuildMemberData::PlayerId)) member->GeneralFlag = flag;
}

bool GameGuild::IsMainPlayer(uint32_t playerId) const
{
    const GuildMemberData* member = GetMemberData(playerId);
    return member && member->Name == GamePlayer::Instance().GetName();
}

std::string GameGuild::GetGuildMasterName() const
{
    const GuildMemberData* master = GetMemberData(_guildInfo.MasterPID);
    return master ? master->Name : "";
}

bool GameGuild::IsMasterOnOwnLand() const
{
    const GamePlayer& player = GamePlayer::Instance();
    return GetGuildId() && player.GetInGuildAreaId() == GetGuildId() && player.GetName() == GetGuildMasterName();
}

void GameGuild::SetGradeName(uint8_t grade, const std::string& name)
{
    if (auto* data = FindIn(_guildGradeData, grade)) data->Name = name;
}

void GameGuild::SetGradeAuthority(uint8_t grade, uint8_t authority)
{
    if (auto* data = FindIn(_guildGradeData, grade)) data->AuthorityFlag = authority;
}

bool GameGuild::MainPlayerHasAuthority(EnumGuildAuth permissions) const
{
    const GuildMemberData* player = GetMemberDataByName(GamePlayer::Instance().GetName());
    const GuildGradeData* grade = player ? GetGradeData(player->Grade) : nullptr;
    return grade && (grade->AuthorityFlag & permissions) == permissions;
}

void GameGuild::RegisterComment(GuildBoardCommentData comment)
{
    if (!IsBlank(comment.Comment)) _guildBoardCommentData.push_back(std::move(comment));
}

void GameGuild::StartGuildWar(uint32_t guildId)
{
    if (std::ranges::find(_enemyGuildIds, guildId) == _enemyGuildIds.end()) _enemyGuildIds.push_back(guildId);
}

uint32_t GameGuild::GetGVGKey(uint32_t srcGuildId, uint32_t dstGuildId)
{
    return std::max(srcGuildId, dstGuildId) + std::min(srcGuildId, dstGuildId) * 1000;
}

const GuildLand* GameGuild::GetGuildArea(int32_t x, int32_t y) const
{
    const int64_t landX = -int64_t(x); // the scene's x runs against that of the lands
    const int64_t landY = y;
    const auto contains = [=](const GuildLand& land) {
        const bool isInsideX = landX >= land.X && landX <= int64_t(land.X) + land.Width;
        const bool isInsideY = landY >= land.Y && landY <= int64_t(land.Y) + land.Height;
        return isInsideX && isInsideY;
    };
    const auto found = std::ranges::find_if(_landList, contains);
    return found == _landList.end() ? nullptr : &*found;
}

uint32_t GameGuild::GetGuildAreaId(int32_t x, int32_t y) const
{
    static constexpr std::string_view MapsWithLands[]{"map_a1",
                                                      "map_b1",
                                                      "map_c1",
                                                      "map_guild_01",
                                                      "map_guild_02",
                                                      "map_guild_03",
                                                      "ruvek2_map_a1",
                                                      "ruvek2_map_b1",
                                                      "ruvek2_map_c1",
                                                      "ruvek2_map_guild_01",
                                                      "ruvek2_map_guild_02",
                                                      "ruvek2_map_guild_03"};
    if (std::ranges::find(MapsWithLands, MapManager::Instance().GetMapName()) == std::end(MapsWithLands))
        return UINT32_MAX;
    const GuildLand* land = GetGuildArea(x, y);
    return land ? land->GuildId : UINT32_MAX;
}
}
