#include "server/Console.h"
#include "net/packets/GCChat.h"
#include "net/packets/GCQuest.h"
#include "runtime/Clock.h"
#include "runtime/Fields.h"
#include "server/Server.h"
#include "server/TypedPacket.h"
#include "server/world/Fights.h"
#include "server/world/Leveling.h"

namespace DevServer
{
namespace
{
// The arguments of a command, read from the front.
class Rest
{
public:
    explicit Rest(std::string_view text) : _text(text) {}
    std::string Word()
    {
        const std::string word(_text.substr(0, _text.find(' ')));
        if (word.empty()) throw std::runtime_error("Something is missing");
        _text.remove_prefix(std::min(_text.size(), word.size() + 1));
        return word;
    }
    template<class T = uint32_t> T Number()
    {
        const std::string word = Word();
        T number{};
        if (!ReadField(word, number)) throw std::runtime_error(word + " is no such number");
        return number;
    }
    template<class T> T NumberOr(T other) { return _text.empty() ? other : Number<T>(); }
    std::string All() const { return std::string(_text); }

private:
    std::string_view _text;
};

struct ConsoleCommand
{
    std::string_view name, usage;
    void (*act)(GameConnection&, Rest&);
};

// Gives an item with the sockets, and then the bonuses, that `rest` lists.
void GiveSpecial(GameConnection& player, GameItemData item, Rest& rest)
{
    for (uint32_t& socket : item.Sockets)
        socket = rest.NumberOr(0u);
    for (size_t i = 0; i < item.Attr.size() && !rest.All().empty(); ++i)
    {
        const std::string name = rest.Word();
        EnumApplyTypes type;
        if (!ReadEnum("APPLY_" + name, type)) throw std::runtime_error("There is no bonus " + name);
        item.Attr[i] = {uint8_t(type), rest.Number<int16_t>()};
    }
    if (!player.inventory.Give({item})) throw std::runtime_error("There is no room in the bag");
}

void Give(GameConnection& player, Rest& rest)
{
    const auto vnum = rest.Number();
    if (!FindItemKind(vnum)) throw std::runtime_error(fmt::format("There is no item {}", vnum));
    const uint32_t count = rest.NumberOr(1u);
    if (!rest.All().empty())
        return GiveSpecial(player, {.Vnum = vnum, .Count = uint8_t(std::clamp(count, 1u, uint32_t(MaxStack)))}, rest);
    if (!player.inventory.Give(vnum, count)) throw std::runtime_error("There is no room in the bag");
}

void SetPoint(GameConnection& player, Rest& rest)
{
    const std::string name = rest.Word();
    EnumPointTypes type;
    if (!ReadEnum("POINT_" + name, type) || type == POINT_MAX_NUM)
        throw std::runtime_error("There is no point " + name);
    player.SetPoint(type, rest.Number<int32_t>());
}

void SetSkill(GameConnection& player, Rest& rest)
{
    const auto id = rest.Number<uint8_t>();
    if (id >= SKILL_MAX_NUM) throw std::runtime_error("There is no such skill");
    const auto level = rest.Number<uint8_t>();
    player.CurrentCharacter()->skills[id] = {rest.NumberOr(GradeOf(level)), level};
    player.training.SendSkills();
}

void Say(GameConnection& player, Rest& rest, EnumChatType type)
{
    player.Send(PacketGCChat{.Type = type, .Message = rest.All(), .Buffer = {}});
}

void Click(GameConnection& player, Rest& rest)
{
    const auto who = rest.Number();
    const WorldEntity* person = player.GameWorld().FindNpc(who);
    player.npcs.Click({person ? person->Vid() : who});
}

void Ask(GameConnection& player, Rest& rest)
{
    constexpr int32_t Seconds = 30;
    player.Send(PacketGCQuestConfirm{rest.All(), Seconds, player.CurrentCharacter()->info.Id});
}

void SendRecord(GameConnection& player, Rest& rest)
{
    const std::string record = rest.Word();
    const auto bytes = ReadTypedPacket(record, rest.All())->Pack();
    if (bytes.empty()) throw std::runtime_error("It can't be sent, the log tells why");
    player.SendBytes(bytes);
}

void SpawnMonsters(GameConnection& player, Rest& rest)
{
    const auto race = rest.Number();
    Monsters& monsters = player.GameWorld().monsters;
    for (auto count = rest.NumberOr(1u); count; --count)
    {
        WorldEntity* made = monsters.SpawnMonster(player.GameWorld(), race, player.Body().PositionAt(Now()), 6);
        if (!made) throw std::runtime_error("There is no such monster");
        if (made->ai->flags & AIFLAG_AGGRESSIVE)
            monsters.Provoke(*made, player.Body(), Now()); // even if the player walks away
    }
    player.GameWorld().RefreshViews();
}

void WarpTo(GameConnection& player, Rest& rest)
{
    const Atlas& atlas = player.GameWorld().atlas;
    const auto place = atlas.Find(rest.Word());
    if (!place) throw std::runtime_error("There is no such place");
    if (rest.All().empty()) return player.travel.Warp(place->at);
    const auto x = rest.Number<float>(), y = rest.Number<float>();
    player.travel.Warp(atlas.BaseAt(place->at) + glm::vec2(x, y));
}

void Kill(GameConnection& player, Rest& rest)
{
    WorldEntity* victim = player.GameWorld().FindEntity(rest.Number());
    if (!victim) throw std::runtime_error("Nobody is there");
    Fights::Hurt(player.GameWorld(), *victim, Fights::HealthOf(*victim), DAMAGE_NORMAL, &player.Body());
}

// Adds an affect, by number or by name (POISON, GOLD_BONUS). Numbers above 1000 raise a point, as bought items do: 1118
// = more gold drops.
void Bless(GameConnection& player, Rest& rest)
{
    constexpr uint32_t Bought = 1000;
    constexpr int32_t Strength = 50;
    const std::string word = rest.Word();
    EnumAffect type;
    uint32_t number;
    if (ReadEnum("AFFECT_" + word, type) || ReadEnum("NEW_AFFECT_" + word, type))
        number = type;
    else if (!ReadField(word, number))
        throw std::runtime_error("There is no affect " + word);
    StatusEffect effect{.type = number, .value = Strength, .end = Now() + int64_t(rest.Number()) * 1000};
    if (number < AFFECT_NUM) effect.flag = number;
    if (number > Bought && number < Bought + POINT_MAX_NUM)
    {
        effect.type = NEW_AFFECT_MALL;
        effect.point = EnumPointTypes(number - Bought);
    }
    Fights::Begin(player.GameWorld(), player.Body(), effect);
}

void Crowd(GameConnection& player, Rest& rest)
{
    player.GameWorld().monsters.MakeCrowd(player.GameWorld(), player.Body().PositionAt(Now()), rest.Number());
    player.GameWorld().RefreshViews();
}

constexpr ConsoleCommand Commands[] = {
    {"give", "ITEM [COUNT [SOCKET SOCKET SOCKET [BONUS VALUE ...]]], such as 14 1 28430 1 0 STR 12", Give},
    {"take", "ITEM [COUNT]",
     [](GameConnection& player, Rest& rest) {
         const auto item = rest.Number();
         player.inventory.TakeOwned(item, rest.NumberOr(1u));
     }},
    {"point", "NAME VALUE, such as GOLD 1000", SetPoint},
    {"skill", "ID LEVEL [GRADE]", SetSkill},
    {"click", "RACE or VID, as if the player had clicked it", Click},
    {"quest", "INDEX, which begins anew",
     [](GameConnection& player, Rest& rest) { player.quests.Restart(rest.Number<uint16_t>()); }},
    {"script", "TEXT, in a dialog",
     [](GameConnection& player, Rest& rest) { player.dialogs.SendScript(rest.All(), 0, QUEST_SKIN_NORMAL); }},
    {"confirm", "TEXT, a question with 30 seconds", Ask},
    {"mail", "TEXT",
     [](GameConnection& player, Rest& rest) {
         player.mailbox.SendMail({.Title = "From the console", .Message = rest.All()});
     }},
    {"say", "TEXT, a line in the chat", [](GameConnection& player, Rest& rest) { Say(player, rest, CHAT_TYPE_INFO); }},
    {"announce", "TEXT, for everybody and large",
     [](GameConnection& player, Rest& rest) { Say(player, rest, CHAT_TYPE_BIG_NOTICE); }},
    {"notice", "TEXT", [](GameConnection& player, Rest& rest) { Say(player, rest, CHAT_TYPE_NOTICE); }},
    {"whisper", "NAME TEXT, as if NAME had said it",
     [](GameConnection& player, Rest& rest) {
         const auto name = rest.Word();
         player.Send(PacketGCWhisper{WHISPER_TYPE_CHAT, name, 0, rest.All()});
     }},
    {"command", "TEXT, a word to the client such as ShowMeMallPassword",
     [](GameConnection& player, Rest& rest) { player.Command(rest.All()); }},
    {"send", "RECORD FIELD=VALUE ..., any packet: send PacketGCDead VID=7", SendRecord},
    {"spawn", "RACE [COUNT], monsters around the player", SpawnMonsters},
    {"warp", "PLACE [X Y], such as map_b1/square; with X Y elsewhere on its map", WarpTo},
    {"kill", "VID", Kill},
    {"affect", "TYPE SECONDS, such as POISON 10 or 1118 3600", Bless},
    {"crowd", "COUNT, players who fight each other and everything", Crowd},
    {"cut", "ends the line", [](GameConnection& player, Rest&) { player.Cut(); }},
};

std::string Help()
{
    std::string text = "who - players in the game\nas NAME COMMAND - for another one than the last who came\n";
    for (const ConsoleCommand& command : Commands)
        text += fmt::format("{} {}\n", command.name, command.usage);
    return text;
}

std::string ListPlayers(const World& world)
{
    std::string text;
    for (const GameConnection* player : world.players)
        text += fmt::format("{} {}\n", player->CurrentCharacter()->Vid(), player->CurrentCharacter()->info.Name);
    return text;
}
}

std::string RunCommand(Server& server, std::string_view line)
try
{
    const World& world = server.Data;
    GameConnection* player = world.players.empty() ? nullptr : world.players.back();
    Rest rest(line);
    std::string word = rest.Word();
    if (word == "help") return Help();
    if (word == "who") return ListPlayers(world);
    if (word == "as")
    {
        player = world.FindPlayer(rest.Word());
        word = rest.Word();
    }
    const auto command = std::ranges::find(Commands, word, &ConsoleCommand::name);
    if (command == std::end(Commands)) return fmt::format("There is no command {}, see help\n", word);
    if (!player) return "No such player is in the game\n";
    command->act(*player, rest);
    return {};
}
catch (const std::exception& failure)
{
    return std::string(failure.what()) + "\n";
}
}
