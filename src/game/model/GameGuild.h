#pragma once
#include "core/Singleton.h"
#include "net/packets/GCGuild.h"
#include "runtime/Find.h"
#include <map>

namespace GameMain
{
// A rank within the guild, here called grade.
struct GuildGradeData
{
    std::string Name;
    uint8_t AuthorityFlag = 0; // permissions: a combination of EnumGuildAuth
    bool operator==(const GuildGradeData&) const = default;
};

struct GuildMemberData
{
    uint32_t PlayerId = 0;
    std::string Name;
    uint8_t Grade = 0; // key of GetGradeData()
    uint8_t Job = 0, Level = 0;
    uint8_t GeneralFlag = 0;                  // 1 = general, a mark that the master gives
    uint32_t Offer = 0;                       // experience donated to the guild
    uint32_t Key() const { return PlayerId; } // for lists
    bool operator==(const GuildMemberData&) const = default;
};

struct GuildBoardCommentData
{
    uint32_t Index = 0; // in the received list
    uint32_t CommentId = 0;
    std::string Name, Comment;
    uint32_t Key() const { return CommentId; } // for lists
};

// The player's guild, its wars, and the names and lands of all guilds. The object is never destroyed; Clear() empties
// it when the player leaves the game.
class GameGuild : public Singleton<GameGuild>
{
public:
    static constexpr uint32_t GUILD_MAX_LEVEL = 20;

    void Clear(); // keeps the skills: the server sends them with each guild that the player belongs to
    void Leave(); // forgets the player's guild; keeps names and lands of all guilds

    // ---- the player's guild
    void SetGuildInfo(PacketGCGuildSubInfo info) { _guildInfo = std::move(info); }
    void SetGuildExp(uint8_t level, uint32_t experience);
    void SetGuildMoney(uint32_t money) { _guildInfo.Gold = money; }
    void SetGuildSkill(const GuildSubSkillInfo& skill) { _guildSkillData = skill; }
    uint32_t GetGuildId() const { return _guildInfo.GuildID; } // 0 = none
    const std::string& GetGuildName() const { return _guildInfo.Name; }
    uint32_t GetGuildLevel() const { return _guildInfo.Level; }
    // 0 on the highest level.
    uint32_t GetGuildCurrentExperience() const { return GetGuildLevel() < GUILD_MAX_LEVEL ? _guildInfo.Exp : 0; }
    uint32_t GetGuildNextExperience() const;    // experience missing for the next level
    static uint32_t GetLastExp(uint32_t level); // total experience that ends this level
    uint32_t GetGuildCurrentMemberCount() const { return _guildInfo.MemberCount; }
    uint32_t GetGuildMaxMemberCount() const { return _guildInfo.MaxMemberCount; }
    uint32_t GetGuildAverageLevel() const;
    uint32_t GetGuildMoney() const { return _guildInfo.Gold; }
    bool HasGuildLand() const { return _guildInfo.HasLand; }
    const std::optional<GuildSubSkillInfo>& GetGuildSkill() const { return _guildSkillData; }

    // ---- its members
    void RegisterMember(GuildMemberData member); // adds it at the end; removes an entry with the same ID
    void RemoveMember(uint32_t playerId);        // also from the messenger
    void ClearMember() { _guildMemberData.clear(); }
    void ChangeGuildMemberGrade(uint32_t playerId, uint8_t grade);
    void ChangeGuildMemberGeneralFlag(uint32_t playerId, uint8_t flag);
    const std::vector<GuildMemberData>& GetGuildMemberData() const { return _guildMemberData; }
    const GuildMemberData* GetMemberData(uint32_t playerId) const
    {
        return FindBy(_guildMemberData, playerId, &GuildMemberData::PlayerId);
    }
    const GuildMemberData* GetMemberDataByName(std::string_view name) const
    {
        return FindBy(_guildMemberData, name, &GuildMemberData::Name);
    }
    bool IsMemberByName(std::string_view name) const { return GetMemberDataByName(name); }
    bool IsMainPlayer(uint32_t playerId) const; // the local player
    std::string GetGuildMasterName() const;     // empty while unknown
    bool IsMasterOnOwnLand() const;             // the player is the guild's master and stands on its land
    std::string GetGuildLeaderName() const { return GetGuildMasterName(); }

    // ---- member grades and their permissions
    void SetGradeData(uint8_t grade, GuildGradeData data) { _guildGradeData[grade] = std::move(data); }
    void SetGradeName(uint8_t grade, const std::string& name);
    void SetGradeAuthority(uint8_t grade, uint8_t authority);
    const std::map<uint8_t, GuildGradeData>& GetGradeData() const { return _guildGradeData; }
    const GuildGradeData* GetGradeData(uint8_t grade) const { return FindIn(_guildGradeData, grade); }
    bool IsGradeData(uint8_t grade) const { return GetGradeData(grade); }
    std::string GetGradeName(uint8_t grade) const { return IsGradeData(grade) ? GetGradeData(grade)->Name : ""; }
    bool MainPlayerHasAuthority(EnumGuildAuth permissions) const; // all of them

    // ---- the board
    void ClearComments() { _guildBoardCommentData.clear(); }
    void RegisterComment(GuildBoardCommentData comment); // ignores an empty comment
    const std::vector<GuildBoardCommentData>& GetComments() const { return _guildBoardCommentData; }

    // ---- all guilds
    void RegisterGuildName(uint32_t guildId, const std::string& name) { _guildNames[guildId] = name; }
    // Null while unknown.
    const std::string* GetGuildName(uint32_t guildId) const { return FindIn(_guildNames, guildId); }
    std::string GetEnemyGuildName(uint32_t guildId) const
    {
        return GetGuildName(guildId) ? *GetGuildName(guildId) : "";
    }
    // Wars of the player's guild against another one.
    void StartGuildWar(uint32_t guildId);
    void EndGuildWar(uint32_t guildId) { std::erase(_enemyGuildIds, guildId); }
    const std::vector<uint32_t>& GetEnemyGuildIds() const { return _enemyGuildIds; }
    // ID of a war, in any order of the guilds. Unique only for guild IDs below 1000.
    static uint32_t GetGVGKey(uint32_t srcGuildId, uint32_t dstGuildId);

    // ---- guild lands, each owned by one guild. Positions are a character's scene coordinates, truncated.
    void ClearLandList() { _landList.clear(); }
    void ClearMyLandList() { _myLandList.clear(); }
    void AddLand(const GuildLand& land) { _landList.push_back(land); }
    void AddMyLand(const GuildLand& land) { _myLandList.push_back(land); }
    const std::vector<GuildLand>& GetLands() const { return _landList; }
    const std::vector<GuildLand>& GetMyLands() const { return _myLandList; }
    const GuildLand* GetGuildArea(int32_t x, int32_t y) const; // null outside; doesn't check the map
    // Guild ID of the owner; 0xFFFFFFFF outside and on maps without guild lands.
    uint32_t GetGuildAreaId(int32_t x, int32_t y) const;

private:
    PacketGCGuildSubInfo _guildInfo;
    std::map<uint8_t, GuildGradeData> _guildGradeData;
    std::vector<GuildMemberData> _guildMemberData;
    std::vector<GuildBoardCommentData> _guildBoardCommentData;
    std::optional<GuildSubSkillInfo> _guildSkillData;
    std::map<uint32_t, std::string> _guildNames;
    std::vector<uint32_t> _enemyGuildIds;
    std::vector<GuildLand> _landList, _myLandList;
};
}
