#include "server/world/World.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "text/Crypto.h"

namespace DevServer
{
void World::Step(Milliseconds now)
{
    if (players.empty()) return;
    shopSupply.Step(*this, now);
    std::erase_if(ground, [=](const auto& entry) { return now >= entry.second.vanishesAt; });
    monsters.Step(*this, now);
    for (GameConnection* player : players)
        player->Update(now);
    wars.Step(*this, now);
    duels.EndExpired(*this, now);
    for (auto& [vid, item] : ground)
        if (item.ownerVid && now >= item.ownedUntil)
        {
            item.ownerVid = 0;
            item.owner.clear();
            ++item.revision;
        }
    RefreshViews();
}

// ---- accounts and characters

Account* World::FindAccount(std::string_view name)
{
    Account* account = FindBy(accounts, name, &Account::name);
    return account && !account->isClosed ? account : nullptr;
}

bool World::IsNameFree(std::string_view characterName) const
{
    for (const Account& account : accounts)
        for (const Character& character : account.characters)
            if (character.info.Id && character.info.Name == characterName) return false;
    return !FindBy(companions, characterName, &Companion::Name);
}

void World::PutAtStart(SimplePlayerInformation& character, EnumEmpire empire) const
{
    const glm::ivec2 start = atlas.StartPositionOf(empire);
    character.X = start.x;
    character.Y = start.y;
}

uint32_t World::NewId()
{
    do
        ++_lastId;
    while (FindBy(companions, _lastId, &Companion::Id));
    return _lastId;
}

void World::ReserveId(uint32_t id)
{
    constexpr uint32_t Max = 290'000; // with higher ones, characters would get the VIDs of offline shops
    if (id > Max) throw std::runtime_error(fmt::format("{} is no ID", id));
    _lastId = std::max(_lastId, id);
}

void World::RemoveDeletedCharacter(uint32_t pid)
{
    parties.Remove(*this, pid);
    if (Guild* guild = pid ? guilds.Of(pid) : nullptr) guilds.RemoveMember(*this, *guild, pid); // 0: empty slot
    const auto shop = offlineShops.find(pid);
    if (shop == offlineShops.end()) return;
    shop->second.Items.clear();
    RefreshOfflineShop(pid); // closes it for players who look at it
    offlineShops.erase(shop);
    RefreshViews();
}

std::string World::SignLink(uint32_t pid, std::string_view time) const
{
    return Hex(Sha256(BytesOf(fmt::format("{} {} {}", Hex(_linkKey), pid, time))));
}

const Mail& Account::AddMail(Mail mail)
{
    constexpr uint32_t Week = 7 * 24 * 3600; // seconds
    mail.MailId = uint16_t(mails.empty() ? 1 : std::ranges::max(mails, {}, &Mail::MailId).MailId + 1);
    mail.SentTime = uint32_t(Clock::UnixSeconds());
    mail.ExpirtTime = mail.SentTime + Week;
    return mails.emplace_back(std::move(mail));
}

bool Account::RemoveExpiredMails()
{
    return std::erase_if(mails, [](const Mail& mail) { return mail.ExpirtTime <= Clock::UnixSeconds(); });
}

// ---- players and companions in the game

std::vector<OnlineCharacter> World::OnlineCharacters() const
{
    std::vector<OnlineCharacter> online;
    for (GameConnection* player : players)
        online.push_back(player->AsOnlineCharacter());
    for (const Companion& companion : companions)
        online.push_back({.pid = companion.Id,
                          .vid = companion.Id,
                          .name = companion.Name,
                          .level = companion.Level,
                          .race = uint8_t(companion.Job)});
    return online;
}

template<class T> static OnlineCharacter FindOnline(const World& world, T OnlineCharacter::* member, const auto& value)
{
    for (const OnlineCharacter& character : world.OnlineCharacters())
        if (character.*member == value) return character;
    return {};
}
OnlineCharacter World::FindByPid(uint32_t pid) const { return FindOnline(*this, &OnlineCharacter::pid, pid); }
OnlineCharacter World::FindByVid(uint32_t vid) const { return FindOnline(*this, &OnlineCharacter::vid, vid); }
OnlineCharacter World::FindByName(std::string_view name) const
{
    return FindOnline(*this, &OnlineCharacter::name, name);
}

void World::SendVisibleState(uint32_t pid)
{
    WorldEntity* body = FindEntity(FindByPid(pid).vid);
    if (!body) return;
    const Guild* guild = guilds.Of(pid);
    PacketGCCharacterUpdate& state = body->visibleState;
    const uint8_t partyFlag = parties.Of(pid) ? ADD_CHARACTER_STATE_PARTY : 0;
    state.StateFlag = uint8_t((state.StateFlag & ~ADD_CHARACTER_STATE_PARTY) | partyFlag);
    state.GuildId = guild ? guild->Info.GuildID : 0;
    if (Character* character = body->player ? body->player->CurrentCharacter() : nullptr)
    {
        if (!guild && character->pkMode == PK_MODE_GUILD) character->pkMode = PK_MODE_PEACE; // it needs a guild
        state.PkMode = character->pkMode;
    }
    SendToViewers(*body, state);
}

void World::SendTargetHealth(const WorldEntity& entity) const
{
    for (GameConnection* player : players)
        player->combat.SendHealth(entity);
}

void World::RefreshOfflineShop(uint32_t owner)
{
    for (GameConnection* player : players)
        player->offlineShops.Refresh(offlineShops[owner]);
}
}
