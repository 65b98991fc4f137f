#include "server/Console.h"
#include "net/packets/GCChat.h"
#include "net/packets/GCQuest.h"
#include "runtime/Clock.h"
#include "runtime/Fields.h"
#include "server/PacketFromText.h"
#include "server/Server.h"
#include "server/world/Fights.h"
#include "server/world/Leveling.h"
#include "server/world/StatusEffects.h"

namespace DevServer
{
namespace
{
// The arguments of a command, read from the front. A missing or unsuitable one throws an error for the user.
class Arguments
{
public:
    explicit Arguments(std::string_view text) : _text(text) {}
    std::string TakeWord()
    {
        const std::string word(_text.substr(0, _text.find(' ')));
        if (word.empty()) throw std::runtime_error("Something is missing");
        _text.remove_prefix(std::min(_text.size(), word.size() + 1));
        return word;
    }
    template<class T = uint32_t> T TakeNumber()
    {
        const std::string word = TakeWord();
        T number{};
        if (!ReadField(word, number)) throw std::runtime_error(word + " is no such number");
        return number;
    }
    template<class T> T TakeNumberOr(T missing) { return _text.empty() ? missing : TakeNumber<T>(); }
    bool IsEmpty() const { return _text.empty(); }
    std::string Remaining() const { return std::string(_text); }

private:
    std::string_view _text;
};

struct ConsoleCommand
{
    std::string_view name, usage;
    void (*run)(GameConnection&, Arguments&);
};

// Gives an item with the sockets, and then the bonuses, that `arguments` lists. A socket is the item ID of its stone,
// or an EnumRuvekSocketType: 1 = an empty silver one.
void GiveSpecial(GameConnection& player, GameItemData item, Arguments& arguments)
{
    for (uint32_t& socket : item.Sockets)
        socket = arguments.TakeNumberOr(0u);
    for (size_t i = 0; i < item.Attr.size() && !arguments.IsEmpty(); ++i)
    {
        const std::string name = arguments.TakeWord();
        EnumApplyTypes type;
        if (!ReadEnum("APPLY_" + name, type)) throw std::runtime_error("There is no bonus " + name);
        item.Attr[i] = {uint8_t(type), arguments.TakeNumber<int16_t>()};
    }
    if (!player.inventory.Put({item})) throw std::runtime_error("There is no room in the bag");
}

void Give(GameConnection& player, Arguments& arguments)
{
    const auto vnum = arguments.TakeNumber();
    if (!FindItemKind(vnum)) throw std::runtime_error(fmt::format("There is no item {}", vnum));
    const uint32_t count = arguments.TakeNumberOr(1u);
    if (!arguments.IsEmpty())
        return GiveSpecial(player, {.Vnum = vnum, .Count = uint8_t(std::clamp(count, 1u, uint32_t(MaxStack)))},
                           arguments);
    if (!player.inventory.Put(vnum, count)) throw std::runtime_error("There is no room in the bag");
}

void SetPoint(GameConnection& player, Arguments& arguments)
{
    const std::string name = arguments.TakeWord();
    EnumPointTypes type;
    if (!ReadEnum("POINT_" + name, type) || type == POINT_MAX_NUM)
        throw std::runtime_error("There is no point " + name);
    player.SetPoint(type, arguments.TakeNumber<int32_t>());
}

void SetSkill(GameConnection& player, Arguments& arguments)
{
    const auto id = arguments.TakeNumber<uint8_t>();
    if (id >= SKILL_MAX_NUM) throw std::runtime_error("There is no such skill");
    const auto level = arguments.TakeNumber<uint8_t>();
    player.CurrentCharacter()->skills[id] = {arguments.TakeNumberOr(SkillGradeOf(level)), level};
    player.training.SendSkills();
}

void Say(GameConnection& player, Arguments& arguments, EnumChatType type)
{
    player.Send(PacketGCChat{.Type = type, .Message = arguments.Remaining(), .Buffer = {}});
}

void Click(GameConnection& player, Arguments& arguments)
{
    const uint32_t raceOrVid = arguments.TakeNumber();
    const WorldEntity* npc = player.GameWorld().FindNpc(raceOrVid);
    player.npcs.Click({npc ? npc->Vid() : raceOrVid});
}

void AskToConfirm(GameConnection& player, Arguments& arguments)
{
    constexpr int32_t Seconds = 30;
    player.Send(PacketGCQuestConfirm{arguments.Remaining(), Seconds, player.CurrentCharacter()->info.Id});
}

void SendRecord(GameConnection& player, Arguments& arguments)
{
    const std::string record = arguments.TakeWord();
    const auto bytes = ReadPacket(record, arguments.Remaining())->Pack();
    if (bytes.empty()) throw std::runtime_error("It can't be sent, the log tells why");
    player.SendBytes(bytes);
}

void SpawnMonsters(GameConnection& player, Arguments& arguments)
{
    constexpr float Range = 6; // units around the player
    const auto race = arguments.TakeNumber();
    Monsters& monsters = player.GameWorld().monsters;
    for (auto count = arguments.TakeNumberOr(1u); count; --count)
    {
        WorldEntity* monster = monsters.SpawnMonster(player.GameWorld(), race, player.Body().PositionAt(Now()), Range);
        if (!monster) throw std::runtime_error("There is no such monster");
        if (monster->ai->flags & AIFLAG_AGGRESSIVE)
            monsters.Provoke(*monster, player.Body(), Now()); // even if the player walks away
    }
    player.GameWorld().RefreshViews();
}

void WarpTo(GameConnection& player, Arguments& arguments)
{
    const Atlas& atlas = player.GameWorld().atlas;
    const auto place = atlas.Find(arguments.TakeWord());
    if (!place) throw std::runtime_error("There is no such place");
    if (arguments.IsEmpty()) return player.travel.Warp(place->position);
    const auto x = arguments.TakeNumber<float>(), y = arguments.TakeNumber<float>();
    player.travel.Warp(atlas.MapOriginAt(place->position) + glm::vec2(x, y));
}

void Kill(GameConnection& player, Arguments& arguments)
{
    WorldEntity* victim = player.GameWorld().FindEntity(arguments.TakeNumber());
    if (!victim) throw std::runtime_error("Nobody is there");
    Fights::ApplyDamage(player.GameWorld(), *victim, Fights::HealthOf(*victim), DAMAGE_NORMAL, &player.Body());
}

// Adds an affect, by number or by name (POISON, GOLD_BONUS). Numbers above 1000 raise a point, as bought items do: 1084
// often doubles the gold that enemies drop, while 1118 only shows the client's icon for more gold.
void AddAffect(GameConnection& player, Arguments& arguments)
{
    constexpr uint32_t FirstPoint = 1000; // the number of POINT_NONE
    constexpr int32_t Value = 50;         // added to a point, or the damage per second
    constexpr uint32_t Harmful[] = {AFFECT_POISON, AFFECT_FIRE, AFFECT_BLEEDING};
    const std::string word = arguments.TakeWord();
    EnumAffect type;
    uint32_t number;
    if (ReadEnum("AFFECT_" + word, type) || ReadEnum("NEW_AFFECT_" + word, type))
        number = type;
    else if (!ReadField(word, number))
        throw std::runtime_error("There is no affect " + word);
    StatusEffect effect{.type = number, .value = Value, .end = Now() + int64_t(arguments.TakeNumber()) * 1000};
    if (number < AFFECT_NUM) effect.flag = number;
    if (std::ranges::count(Harmful, number)) effect.nextDamage = Now() + 1000;
    if (number > FirstPoint && number < FirstPoint + POINT_MAX_NUM)
    {
        effect.type = NEW_AFFECT_MALL;
        effect.point = EnumPointTypes(number - FirstPoint);
    }
    StatusEffects::Add(player.GameWorld(), player.Body(), effect);
}

void SpawnCrowd(GameConnection& player, Arguments& arguments)
{
    player.GameWorld().monsters.SpawnCrowd(player.GameWorld(), player.Body().PositionAt(Now()), arguments.TakeNumber());
    player.GameWorld().RefreshViews();
}

constexpr ConsoleCommand Commands[] = {
    {"give", "ITEM [COUNT [SOCKET SOCKET SOCKET [BONUS VALUE ...]]], such as 14 1 28430 1 0 STR 12", Give},
    {"take", "ITEM [COUNT]",
     [](GameConnection& player, Arguments& arguments) {
         const auto item = arguments.TakeNumber();
         player.inventory.Take(item, arguments.TakeNumberOr(1u));
     }},
    {"point", "NAME VALUE, such as GOLD 1000", SetPoint},
    {"skill", "ID LEVEL [GRADE]", SetSkill},
    {"click", "RACE or VID, as if the player had clicked it", Click},
    {"quest", "INDEX, which begins anew",
     [](GameConnection& player, Arguments& arguments) { player.quests.Restart(arguments.TakeNumber<uint16_t>()); }},
    {"script", "TEXT, in a dialog",
     [](GameConnection& player, Arguments& arguments) {
         player.dialogs.SendScript(arguments.Remaining(), 0, QUEST_SKIN_NORMAL);
     }},
    {"confirm", "TEXT, a question with 30 seconds", AskToConfirm},
    {"mail", "TEXT",
     [](GameConnection& player, Arguments& arguments) {
         player.mailbox.SendMail({.Title = "From the console", .Message = arguments.Remaining()});
     }},
    {"say", "TEXT, a line in the chat",
     [](GameConnection& player, Arguments& arguments) { Say(player, arguments, CHAT_TYPE_INFO); }},
    {"announce", "TEXT, for everybody and large",
     [](GameConnection& player, Arguments& arguments) {
         player.GameWorld().SendToAll(
             PacketGCChat{.Type = CHAT_TYPE_BIG_NOTICE, .Message = arguments.Remaining(), .Buffer = {}});
     }},
    {"notice", "TEXT", [](GameConnection& player, Arguments& arguments) { Say(player, arguments, CHAT_TYPE_NOTICE); }},
    {"whisper", "NAME TEXT, as if NAME had said it",
     [](GameConnection& player, Arguments& arguments) {
         const auto name = arguments.TakeWord();
         player.Send(PacketGCWhisper{WHISPER_TYPE_CHAT, name, 0, arguments.Remaining()});
     }},
    {"command", "TEXT, a command to the client such as ShowMeMallPassword",
     [](GameConnection& player, Arguments& arguments) { player.SendCommand(arguments.Remaining()); }},
    {"send", "RECORD FIELD=VALUE ..., any packet: send PacketGCDead VID=7", SendRecord},
    {"spawn", "RACE [COUNT], monsters around the player", SpawnMonsters},
    {"warp", "PLACE [X Y], such as map_b1/square; with X Y elsewhere on its map", WarpTo},
    {"kill", "VID", Kill},
    {"affect", "TYPE SECONDS, such as POISON 10 or 1118 3600", AddAffect},
    {"crowd", "COUNT, players who fight each other", SpawnCrowd},
    {"cut", "disconnects the player", [](GameConnection& player, Arguments&) { player.Disconnect(); }},
};

std::string Help()
{
    std::string text =
        "who - players in the game\nas NAME COMMAND - runs the command for this player instead of the latest one\n";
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
    const World& world = server.GameWorld;
    GameConnection* player = world.players.empty() ? nullptr : world.players.back();
    Arguments arguments(line);
    std::string word = arguments.TakeWord();
    if (word == "help") return Help();
    if (word == "who") return ListPlayers(world);
    if (word == "as")
    {
        player = world.FindByName(arguments.TakeWord()).player;
        word = arguments.TakeWord();
    }
    const auto command = std::ranges::find(Commands, word, &ConsoleCommand::name);
    if (command == std::end(Commands)) return fmt::format("There is no command {}, see help\n", word);
    if (!player) return "No such player is in the game\n";
    command->run(*player, arguments);
    return {};
}
catch (const std::exception& failure)
{
    return std::string(failure.what()) + "\n";
}
}
