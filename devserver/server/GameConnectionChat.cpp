#include "data/SkillData.h"
#include "net/packets/GCChat.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Clock.h"
#include "runtime/Fields.h"
#include "server/GameConnection.h"

// Chat, whispers, and the commands that arrive as chat lines.
namespace DevServer
{
namespace
{
constexpr std::string_view Emotions[] = {
    "dance1",     "dance2",         "dance3",  "dance4", "dance5",     "dance6", "clap", "cheer1",  "cheer2", "joy",
    "dig_motion", "congratulation", "forgive", "angry",  "attractive", "sad",    "shy",  "cheerup", "banter"};

constexpr std::string_view PairEmotions[] = {"kiss", "french_kiss", "slap"}; // followed by the partner's name

bool Has(std::span<const std::string_view> words, std::string_view word)
{
    return std::ranges::find(words, word) != words.end();
}
}

uint32_t NumberIn(const CommandWords& words, size_t place)
{
    uint32_t number = 0;
    return words.Read(place, number) ? number : 0;
}

PacketGCChat GameConnection::Line(EnumChatType type, std::string text) const
{
    const bool isNear = type == CHAT_TYPE_TALKING; // all other lines may come from players out of sight
    return {
        type, isNear ? _character->Vid() : 0, _account->empire, _character->info.Job, _world.NewId(), std::move(text),
        {}};
}
void GameConnection::Inform(std::string_view key, std::initializer_list<std::string> arguments)
{
    Send(PacketGCChat{.Type = CHAT_TYPE_INFO, .Message = Token(key, arguments), .Buffer = {}});
}
void GameConnection::Command(std::string text)
{
    const bool asksForPassword = text == "ShowMeSafeboxPassword" || text == "ShowMeMallPassword";
    Send(PacketGCChat{.Type = CHAT_TYPE_COMMAND, .Message = std::move(text), .Buffer = {}});
    if (asksForPassword)
        Inform("SAY_STORAGE_PASSWORD", {_account->storagePassword}); // the password is shown nowhere else
}

void GameConnection::Talk(const PacketCGChat& line)
{
    // Only the server sends the others.
    constexpr EnumChatType Spoken[] = {CHAT_TYPE_TALKING, CHAT_TYPE_PARTY, CHAT_TYPE_GUILD, CHAT_TYPE_SHOUT};
    if (line.Message.starts_with('/')) return Obey(line.Message.substr(1));
    if (!std::ranges::count(Spoken, line.Type)) return;
    const PacketGCChat told = Line(line.Type, Name() + " : " + line.Message);
    const Party* party = _world.PartyOf(Id());
    const Guild* guild = _world.GuildOf(Id());
    for (GameConnection* player : _world.players)
        if ((line.Type != CHAT_TYPE_TALKING || player->Sees(*_body)) &&
            (line.Type != CHAT_TYPE_PARTY || (party && party->members.contains(player->Id()))) &&
            (line.Type != CHAT_TYPE_GUILD || (guild && _world.GuildOf(player->Id()) == guild)))
            player->Send(told);
}

void GameConnection::Whisper(const PacketCGWhisper& request)
{
    static constexpr std::string_view Answers[] = {
        "I am on my way.", "Not now. The wolves are closer to me than you are.",
        "Take the long way round, then. The deserters hold the bridge, and their captain has company. I bring the "
        "potions, you bring the big shield."};
    const Person listener = _world.Find(&Person::name, request._name);
    if (!listener.pid) return Send(PacketGCWhisper{WHISPER_TYPE_NOT_EXIST, request._name});
    if (Refuses(listener, Refusal::Whisper)) return Send(PacketGCWhisper{WHISPER_TYPE_TARGET_BLOCKED, listener.name});
    if (listener.player)
        return listener.player->Send(
            PacketGCWhisper{WHISPER_TYPE_CHAT, _character->info.Name, _world.NewId(), request._message});
    // Companions answer by themselves.
    const std::string_view answer = Answers[request._message.size() % std::size(Answers)];
    Send(PacketGCWhisper{WHISPER_TYPE_CHAT, listener.name, _world.NewId(), std::string(answer)});
}

void GameConnection::Obey(const std::string& text)
{
    using Answer = void (*)(GameConnection&, const CommandWords&);
    static const std::map<std::string_view, Answer> answers{
        {"in_game_mall", [](GameConnection& player, const CommandWords&) { player.SendMallLink(); }},
        {"click_mall", [](GameConnection& player, const CommandWords&) { player.Command("ShowMeMallPassword"); }},
        {"safebox_password",
         [](GameConnection& player, const CommandWords& words) { player.OpenStorage(SAFEBOX, words.Last()); }},
        {"mall_password",
         [](GameConnection& player, const CommandWords& words) { player.OpenStorage(MALL, words.Last()); }},
        {"safebox_close",
         [](GameConnection& player, const CommandWords&) {
             player._isSafeboxOpen = false;
             player.Command("CloseSafebox");
         }},
        {"mall_close",
         [](GameConnection& player, const CommandWords&) {
             player._isMallOpen = false;
             player.Command("CloseMall");
         }},
        {"stat", [](GameConnection& player, const CommandWords& words) { player.ChangeStat(words.Last(), 1); }},
        {"stat-", [](GameConnection& player, const CommandWords& words) { player.ChangeStat(words.Last(), -1); }},
        {"cards", [](GameConnection& player, const CommandWords& words) { player.PlayCards(words); }},
        {"cube", [](GameConnection& player, const CommandWords& words) { player.AnswerCube(words); }},
        {"skillup", [](GameConnection& player, const CommandWords& words) { player.RaiseSkill(NumberIn(words, 1)); }},
        {"messenger_auth", [](GameConnection& player, const CommandWords& words) { player.AnswerFriend(words); }},
        {"system_mails", [](GameConnection& player, const CommandWords& words) { player.AnswerMail(words); }},
        {"view_equip",
         [](GameConnection& player, const CommandWords& words) { player.ShowEquipment(NumberIn(words, 1)); }},
        {"war", [](GameConnection& player, const CommandWords& words) { player.DeclareWar(words); }},
        {"guild", [](GameConnection& player, const CommandWords& words) { player.ChangeGuild(words); }},
        {"party_request",
         [](GameConnection& player, const CommandWords& words) { player.AskForParty(NumberIn(words, 1)); }},
        {"build", [](GameConnection& player, const CommandWords& words) { player.ChangeBuildings(words); }},
        {"nowar", [](GameConnection& player, const CommandWords& words) { player.RefuseWar(words); }},
        {"closeofflineshop", [](GameConnection& player, const CommandWords&) { player.CloseStand(); }},
        {"showofflineshop",
         [](GameConnection& player, const CommandWords&) { player.ShowOwnShop(SUBHEADER_GC_SHOP_OPEN_OWNER); }},
        {"autoplay_on", [](GameConnection& player, const CommandWords&) { player.HuntAlone(true); }},
        {"autoplay_off", [](GameConnection& player, const CommandWords&) { player.HuntAlone(false); }},
        {"restart_here", [](GameConnection& player, const CommandWords&) { player.Revive(false); }},
        {"restart_town", [](GameConnection& player, const CommandWords&) { player.Revive(true); }},
        {"ride", [](GameConnection& player, const CommandWords&) { player.Ride(false); }},
        {"user_horse_ride", [](GameConnection& player, const CommandWords&) { player.Ride(true); }},
        {"dismount", [](GameConnection& player, const CommandWords&) { player.Ride(false); }},
        {"setblockmode",
         [](GameConnection& player, const CommandWords& words) {
             player._character->refuses = int32_t(NumberIn(words, 1));
             player.TellSwitches();
         }},
        {"enable_tutorial",
         [](GameConnection& player, const CommandWords& words) {
             player._character->wantsHints = NumberIn(words, 1);
             player.TellSwitches();
         }},
        {"emotion_allow",
         [](GameConnection& player, const CommandWords& words) {
             if (const Person other = player._world.Find(&Person::vid, NumberIn(words, 1)); other.pid)
                 player.Inform("SAY_EMOTIONS", {other.name});
         }},
        {"pvp", [](GameConnection& player, const CommandWords& words) { player.Duel(NumberIn(words, 1)); }},
        {"PKMode", [](GameConnection& player, const CommandWords& words) { player.SetPkMode(NumberIn(words, 1)); }},
        {"observer_exit", [](GameConnection& player, const CommandWords&) { player.Command("ObserverMode 0"); }},
        {"logout", [](GameConnection& player, const CommandWords&) { player.Cut(); }},
    };
    const CommandWords words(text);
    const std::string& word = words[0];
    if (const auto answer = answers.find(word); answer != answers.end())
        answer->second(*this, words);
    else if (Has(Emotions, word) || Has(PairEmotions, word))
    {
        EndFishing(FISHING_SUBHEADER_GC_STOP);
        for (GameConnection* player : _world.players)
        {
            if (!player->Sees(*_body)) continue;
            player->Command(fmt::format("{} {} {}", word, _character->Vid(),
                                        words.Count() > 1 ? _world.Find(&Person::name, words[1]).vid : 0));
        }
    }
    else
        Inform("SAY_UNKNOWN_COMMAND", {"/" + word});
}

void GameConnection::TellSwitches()
{
    Command(fmt::format("setblockmode {}", _character->refuses));
    Command(fmt::format("enable_tutorial {:d}", _character->wantsHints));
}

// Sends the link to the mall, which identifies the player to the web services.
void GameConnection::SendMallLink()
{
    const std::string time = std::to_string(Clock::UnixSeconds());
    Command(fmt::format("mall http://127.0.0.1:{}/pages/Mall?pid={}&c=en&sid=1&e={}&sas={}&r={}", _world.webPort, Id(),
                        time, _world.SignLink(Id(), time), _character->info.Job));
}
}
