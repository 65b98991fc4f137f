#pragma once
#include "core/BattleStatus.h"
#include "core/CommandWords.h"
#include "data/SkillData.h"
#include "net/packets/CGOfflineShop.h"
#include "net/packets/CGPlay.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCChat.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Task.h"
#include "server/CardGame.h"
#include "server/ClientConnection.h"
#include "server/ServerTexts.h"
#include "server/World.h"

namespace DevServer
{
using VuriZaz::CommandWords;
uint32_t NumberIn(const CommandWords& words, size_t place); // 0 for none

// A player's connection to the game server: login, choice of a character, then the world. Each kind of request is
// answered in a file of its own, GameConnection<Kind>.cpp.
class GameConnection final : public ClientConnection
{
public:
    GameConnection(std::shared_ptr<TcpSocket> socket, World& world, uint16_t port)
        : ClientConnection("Game server", std::move(socket), false), _world(world), _port(port)
    {
    }
    ~GameConnection() override;
    void Welcome() override;
    void Live(Moment now);                            // ten times a second
    Character* Playing() const { return _character; } // null before a character is chosen
    uint32_t Id() const { return _character->info.Id; }
    const std::string& Name() const { return _character->info.Name; }
    SimplePlayerInformation OwnInfo() const; // with the position that the body stands at or walks to
    Person Me()
    {
        return {Id(), _character->Vid(), Name(), _character->info.Level, uint8_t(_character->info.Job), this};
    }

    World& GameWorld() { return _world; }

    // ---- what the player sees (GameConnectionSight.cpp)
    bool IsLeaving() const { return _isLeaving; } // true while the player changes to another map
    WorldEntity& Body() { return *_body; }        // only while the player is in the game
    void LookAround(const std::vector<VisibleEntity>& visible, Moment now); // sorted by VID
    bool Sees(const WorldEntity& entity) const;
    void ShowLooks(); // updates the appearance from the worn items, and tells everybody
    bool Holds(EnumItemType tool);
    bool Hides(const ItemData& costume); // whether the costume fits the weapon that is worn

    // ---- fights, death and travel (GameConnectionFight.cpp, GameConnectionTravel.cpp)
    void Revive(bool isInTown);
    void Reappear();                 // announces the player anew, also to the own client
    BattleStatusSnapshot Fighting(); // as the character window shows it
    bool IsNew() const { return Point(POINT_LEVEL) == 1 && !Point(POINT_EXP); }
    void TellHealth(const WorldEntity& entity); // if the entity is the player's target
    void EarnExperience(const WorldEntity& from);
    bool IsLucky(EnumPointTypes chance) const;
    const ItemData* Weapon();                             // null = none
    bool IsChoosingPath() const { return _choosesSince; } // monsters don't attack meanwhile
    void Warp(glm::vec2 place);                           // to any map
    bool HasBite() const { return _fishBites && _hasBitten; }

    // ---- points and skills (GameConnectionPlayer.cpp)
    int32_t Point(EnumPointTypes type) const { return _character->points[size_t(type)]; }
    void SetPoint(EnumPointTypes type, int32_t value);
    void SendSkills();
    void UpdateDefence(); // recalculates the defence
    void Heal(int32_t hp, int32_t sp);
    bool Pay(int64_t gold);  // false if there isn't enough
    bool Earn(int64_t gold); // false if the sum would be too large

    // ---- items (GameConnectionItems.cpp, GameConnectionItemsUpgrade.cpp)
    ItemContainer* ContainerOf(EnumWindow window); // null for windows without items, and for closed storages
    GameItemData* ItemAt(ItemPos pos);
    void Receive(const std::vector<GameItemData>& items, int64_t gold = 0); // items without room are laid on the ground
    bool Give(const std::vector<GameItemData>& items); // false if there isn't room for all; then nothing is given
    bool Give(uint32_t vnum, uint32_t count = 1) { return FindItemKind(vnum) && Give(MakeItems(vnum, count)); }
    GameItemData Take(ItemPos pos, uint8_t count = 0);     // count 0 = the whole stack
    GameItemData GiveAway(ItemPos pos, uint8_t count = 0); // for good: quick slots change to the next similar item
    void Put(ItemPos pos, const GameItemData& item);
    void MoveItem(ItemPos from, ItemPos to, uint8_t count);
    bool ChangePlaces(ItemPos one, ItemPos other); // both in the same window
    void MoveShortcuts(ItemPos from, ItemPos to, bool areExchanged = false);
    void ForgetShortcuts(int32_t cell);
    void ReachForNext(ItemPos used, const ItemData& kind);
    void FillShortcuts(int32_t cell, const ItemData& kind);

    uint32_t CountOwned(uint32_t vnum);              // including worn items
    void TakeFromBag(uint32_t vnum, uint32_t count); // takes worn items last
    void PassTime(uint32_t seconds);                 // counts the time of play, ages the worn items and drops old mails

    // ---- chat (GameConnectionChat.cpp)
    // Shows a line in the chat, such as a refusal. `key` is that of a quest text, which the client translates and fills
    // with `arguments`.
    void Inform(std::string_view key, std::initializer_list<std::string> arguments = {});
    void Command(std::string text); // sends a command to the client
    static constexpr const char *NoRoom = "SAY_NO_ROOM", *DoesntFit = "SAY_DOESNT_FIT";

    // ---- the party (Parties.cpp)
    void LookAtParty(); // tells the client what has changed
    void ApplyPartyBonuses(const std::array<int16_t, 7>& gains);
    std::array<int32_t, POINT_MAX_NUM> OwnPoints() const; // without temporary effects, upgrades and the party's bonuses
    int32_t PartyExperience() const { return _gains[World::PartyExperience]; } // percent in addition

    // ---- quests and conversations (GameConnectionQuests.cpp)
    void OpenDialog(const std::vector<DialogPage>& pages, uint32_t speaker, const Quest* quest = nullptr,
                    size_t first = 0);
    void SendScript(std::string script, uint32_t speaker, EnumQuestSkin skin);
    void RestartQuest(uint16_t index);
    void Achieve(QuestObjective feat) { _character->objectives.insert(feat); }

    // ---- trade, mails and lands (GameConnectionTrade.cpp, GameConnectionOfflineShops.cpp, GameConnectionBooks.cpp,
    // GameConnectionBuildings.cpp)
    void Click(const PacketCGOnClick& request);  // on an NPC or a gate
    void RefreshStand(const OfflineShop& stand); // if the player has its window open
    void SendMail(Mail mail);
    void TellLands(); // sends the guild lands of the map

private:
    // ---- login (GameConnection.cpp)
    void Login(const PacketCGLogin2& request);
    Task<> AskForPlace(PacketCGLogin2 request);
    void LeaveWorld();

    // ---- invitations (GameConnectionParty.cpp)
    uint32_t TakeInvitation(Invitation to, uint32_t who); // returns the PID of the player who has asked, 0 = nobody
    void Decline(uint32_t pid, std::string_view how); // tells the player who has asked, if necessary at the next login

    // What players can refuse in general. The bits are those of the client.
    enum class Refusal { Exchange = 1, Party = 2, Guild = 4, Whisper = 8, Friendship = 16, PartyRequest = 32 };
    static bool Refuses(const Person& person, Refusal what)
    {
        return person.player && person.player->_character->refuses & int32_t(what);
    }

    // ---- characters (GameConnectionCharacters.cpp)
    void OpenCharacters(); // after the login
    void ChooseEmpire(const PacketCGEmpire& request);
    void Create(const PacketCGPlayerCreate& request);
    void Delete(const PacketCGDestroyCharacter& request);
    void Select(const PacketCGPlayerSelect& request);
    void EnterGame(const PacketCGEnterGame& request);
    SimplePlayerInformation Listed(const Character& character) const;

    // ---- points and skills (GameConnectionPlayer.cpp, Growth.cpp)
    void BeginPlaying(); // gives a new character its points, items and quick slots
    void SendPlayer();   // sends the whole character, before the client loads the map
    void ChangeStat(std::string_view name, int32_t change);
    void RaiseSkill(uint32_t id);
    void JoinSkillGroup(uint8_t group);
    uint32_t SkillOfBook();
    bool Read(uint32_t skill); // false if the player can't learn it
    bool Forget(uint32_t skill);
    void UpdateItemBonuses(); // recalculates the bonuses of worn items and of collections

    // ---- fights (GameConnectionFight.cpp)
    void OpenFight();
    void Push(const PacketCGSyncPosition& request);
    bool HasBow();
    bool UseArrow(); // false if there is none
    void Strike(uint32_t skill, uint32_t vid);
    void Shoot(uint32_t skill);
    void Learn(int32_t experience);
    void RaiseLevel(int32_t level);
    void OfferPath(); // lets the player choose a skill path, unless there is one
    void RemindOfPath(Moment now);

    // ---- skills and potions (GameConnectionSkills.cpp)
    struct Potion // a temporary bonus
    {
        EnumPointTypes point;
        int32_t value, seconds;
    };
    static std::optional<Potion> PotionIn(const GameItemData& item); // none if the item gives no such bonus
    void UseSkill(const PacketCGUseSkill& request);
    float PowerOf(uint32_t skill) const;
    int32_t GainFrom(uint32_t skill) const; // in percent, for passive skills
    void CallHorse();
    bool PayFor(const GameMain::MetaData::SkillData& kind, float power); // false if the player can't pay
    void SendWisp(Moment now);
    void Drink(ItemPos pos, const Potion& potion);
    void Rest(Moment now);

    // ---- travel, duels and mines (GameConnectionTravel.cpp)
    void TouchGates(Moment now, float arm = 0); // arm: reach towards a gate that the player has clicked, in units
    void TurnFromGate();
    void Ride(bool isRiding);
    void SetPkMode(uint32_t mode);
    void Duel(uint32_t vid);
    void Dig(const WorldEntity& vein);
    void EndDigging(Moment now);
    bool Finds(const DropItem& item, uint32_t skill); // the skill raises the chance

    // ---- items (GameConnectionItems.cpp, GameConnectionItemsUpgrade.cpp)
    void OpenItems();
    void Move(const PacketCGItemMove& request);
    void Use(const PacketCGItemUse& request);
    void UseOnItem(const PacketCGItemUseToItem& request);
    void Drop(const PacketCGItemDrop& request);
    void LayDown(const GameItemData& dropped);
    void PickUp(const PacketCGItemPickUp& request);
    bool MayTake(const GroundItem& lying);
    void TellItem(ItemPos pos, bool isNew = false);
    static EnumWindow BagFor(uint32_t vnum);
    using Bags = std::map<EnumWindow, ItemContainer>;
    Bags OwnBags() { return {{INVENTORY, _character->items}, {DRAGON_SOUL_INVENTORY, _character->dragonSouls}}; }
    static bool HasRoom(Bags bags, const std::vector<GameItemData>& items);
    bool Stow(const GameItemData& item); // without a message; false if there is no room
    void ChangeBonuses(uint32_t vnum, int32_t factor);
    void AddBonus(uint8_t kind, int32_t value);
    bool Wear(ItemPos pos, int32_t wanted = -1); // wanted: which of the two cells for special items; -1 = a free one
    bool TakeOff(ItemPos pos);
    bool Consume(const ItemData& kind); // false if it has no use
    void
    UpdateItemUpgrades(); // recalculates the upgrades of worn items, which count only while the player is in the world
    void TellUpgrade(ItemPos pos);
    void Unlock(ItemPos key, ItemPos box);
    bool GiveContents(const ItemData& box); // false if they are unknown or don't fit into the bag

    void AddQuickSlot(const PacketCGQuickSlotAdd& request);
    void DeleteQuickSlot(const PacketCGQuickSlotDel& request);
    void SwapQuickSlots(const PacketCGQuickSlotSwap& request);

    // ---- chat (GameConnectionChat.cpp)
    void Talk(const PacketCGChat& line);
    void Whisper(const PacketCGWhisper& request);
    void Obey(const std::string& text); // "/" commands
    PacketGCChat Line(EnumChatType type, std::string text) const;
    void SendMallLink();
    void TellSwitches(); // sends the player's game settings

    // ---- shops and storage (GameConnectionTrade.cpp)
    void OpenTrade();
    void Serve(const Npc& npc, uint32_t vid); // opens its shop or dialog, or runs its command
    void OpenShop(const Npc& npc, uint32_t vid, size_t firstTab = 0);
    static uint32_t PriceOf(const GameShopItemData& item);
    void Trade(const PacketCGShop& request);
    EnumPacketShopSubHeader Buy(size_t place);
    void Sell(uint16_t cell, uint8_t count);
    void OpenStorage(EnumWindow window, std::string_view password);
    void CheckIn(ItemPos from, uint16_t cell);

    // ---- quests and conversations (GameConnectionQuests.cpp)
    void OpenQuests();
    bool IsTalking() const;
    bool IsUnderWay(const Quest& quest) const;
    bool SpeakOfQuest(const Npc& npc, uint32_t vid);
    void TakeQuest(uint16_t index);
    void BeginQuest(const Quest& quest);
    void EndQuest(const Quest& quest);
    void ShowPage(size_t number);
    void AnswerDialog(uint8_t answer);
    std::vector<QuestRewardItem> OffersNow(const DialogPage& page) const;
    void ChooseReward(size_t number); // counted from 1; 0 = none

    // ---- quest progress, and the way to the next goal (GameConnectionWays.cpp)
    struct Goal
    {
        Atlas::Place place;
        bool isHunt = false;      // the arrows end inside the field, not at its centre
        bool isToEnemies = false; // also set for a gate on the way to them
        bool isGate = false;      // the arrows lead into the gate
    };
    void BeginLine(); // begins the main quests at the player's level
    void CountKill(uint32_t race);
    uint32_t KillsLeft(const Quest& quest, const Kills& wanted) const;
    uint32_t CountMissing(const Quest& quest);
    bool IsTooHard(const Quest& quest) const; // the player needs a higher level first
    std::string HintOf(const Quest& quest);
    const Quest* LeadingQuest() const;
    std::optional<Goal> GoalOf(const Quest& quest);
    std::optional<Goal> SourceOf(uint32_t vnum);
    std::optional<Goal> FieldOf(uint32_t race) const;
    std::optional<Goal> HuntFor(uint32_t race) const; // where auto-hunt goes
    void HuntAlone(bool isOn);
    void TellByHand(const Quest& quest);
    std::optional<Goal> NearestBank() const; // to fish from
    static constexpr float PerGate = 2000;   // walking distance that counts as much as a gate, in units
    // `cost` gets a spawn; a result below 0 excludes it.
    std::optional<Goal> NearestField(auto cost, float perGate = PerGate) const;
    std::optional<Goal> OwnField() const; // a field for the player's level
    std::optional<Goal> FindNpc(auto test) const;
    // By land: the number of gates on the way, and the first of them.
    std::map<std::string, std::pair<uint32_t, const World::Passage*>> Reachable() const;
    void LeadOn(Moment now);
    void ShowWay(const std::optional<Goal>& goal);

    // ---- what the player sees (GameConnectionSight.cpp)
    void EnterWorld(); // places the body and announces everybody around
    void TellPeople();
    void Announce(const VisibleEntity& entity, Moment now);
    void TakeAway(uint32_t vid, bool isItem, bool isShop);
    void ShowEquipment(uint32_t vid);

    // ---- walking, fishing and the pet (GameConnectionWorld.cpp)
    void OpenWorld();
    glm::vec2 PlaceOf(const PacketCGMove& request, Moment now);
    std::optional<glm::vec2> PlaceBeforeRival(const PacketCGMove& request, Moment now) const;
    void Go(const PacketCGMove& request);
    void Fish(const PacketCGFishing& request);
    void EndFishing(EnumFishingSubheader how);
    void WaitForFish(Moment now);
    void CallPet(ItemPos egg); // or sends it back
    void SendPetAway();
    void ShowPet(uint32_t egg);
    void RestorePet(); // shows the pet that comes along from another map
    void LeadPet(Moment now);

    // ---- crafting by NPCs (GameConnectionCube.cpp)
    void AskWhatIsWanted(const Npc& npc, uint32_t vid);
    bool AnswerWhatIsWanted(uint8_t answer); // false if there was no question
    void OpenCube(const Npc& npc);
    void AnswerCube(const CommandWords& words);
    void TellRecipes(const CommandWords& words);
    int32_t CountLaid(uint32_t vnum);
    const Recipe* FittingRecipe(); // null if none fits the items on the grid
    bool Make(const Recipe& recipe);
    void TakeLaid(uint32_t vnum, uint32_t count);

    // ---- items with a special use (GameConnectionSpecials.cpp, GameConnectionUses.cpp)
    bool GoBack(ItemPos scroll);
    void GoHome();
    bool CutStone();
    void WearMask(uint32_t race);
    void LightFire();
    bool IsByFire() const;
    void DrawLot();
    bool UseSpecial(ItemPos pos); // false if it has no special use
    void PutOnHook(ItemPos bait);
    bool FeedPet(ItemPos food); // false if no pet is out
    bool FindStar(ItemPos pos);
    bool ProvokeAll();
    void MoveBonuses(ItemPos from, ItemPos to); // from one costume to another

    // ---- the card game (GameConnectionCards.cpp)
    void PlayCards(const CommandWords& words);
    void ClearCards(Moment now);
    void EndCards();

    // ---- refining (GameConnectionRefine.cpp)
    void OfferRefine(ItemPos target, ItemPos scroll);
    void Refine(const PacketCGRefineItem& request);

    // ---- friends and the party (GameConnectionParty.cpp)
    void OpenParty();
    void InviteToParty(const PacketCGPartyInvite& request);
    void AnswerParty(const PacketCGPartyInviteAnswer& request);
    bool MayAddToParty(const Person& guest); // if not, the player is told why
    void AddToParty(const Person& guest);
    void SetPartyRole(const PacketCGPartySetState& request);
    void AskForParty(uint32_t vid);
    void SendFriends();
    void TellFriends(EnumPacketMessengerSubHeader what);
    void ChangeFriends(const PacketCGMessenger& request);
    void BeFriends(const std::string& name);
    void AnswerFriend(const CommandWords& words);

    // ---- the guild (GameConnectionGuild.cpp)
    void OpenGuild();
    void SendGuild();
    bool MayInGuild(Guild& guild, uint8_t authority); // the master may do everything
    void AskGuild(const PacketCGGuild& request);
    void InviteToGuild(Guild& guild, uint32_t vid);
    void AnswerGuild(const PacketCGGuild& request);
    void OfferToGuild(Guild& guild, uint32_t experience);
    void AskForGuildName(); // if the player can pay for a guild
    void FoundGuild(const PacketCGGuildAnswerMake& request);
    bool SettleGuild(const Guild& guild);
    void TalkToScribe();
    void ChangeGuild(const CommandWords& words); // leaves, hands over or ends it
    void HandOverGuild(Guild& guild, const std::string& name);
    void DeclareWar(const CommandWords& words);
    void RefuseWar(const CommandWords& words);

    // ---- guild lands (GameConnectionBuildings.cpp)
    void ChangeBuildings(const CommandWords& words); // "build c 14043 1200 3000 0 0 90", "build d VID"
    void Build(const CommandWords& words);
    bool IsBuiltUp(glm::vec2 place) const; // by another house
    void ClearGround(glm::vec2 place, float room, EnumActorType who);
    void TearDown(uint32_t vid);
    bool OwnsLandAt(glm::vec2 place);

    // ---- exchange (GameConnectionExchange.cpp)
    void Exchange(const PacketCGExchange& request);
    void TellExchange(PacketGCExchange told); // both sides
    void StartExchange(uint32_t vid);
    bool IsBusy() const;                            // with an exchange, a shop or a storage
    void ChangeOffer(const PacketGCExchange& told); // both sides have to accept again
    void OfferItem(ItemPos pos, uint8_t place);
    void AcceptExchange();
    std::vector<GameItemData> OfferedItems() const;
    // Returns a line for both players; empty = possible.
    std::string WhyNotExchange(const std::vector<GameItemData>& coming, uint32_t gold);
    void PayOffer();
    void WatchExchange();
    void EndExchange(const char* why = nullptr); // `why` is told to the partner, with this player's name
    void Present(const PacketCGGiveItem& request);

    // ---- mails and collections (GameConnectionBooks.cpp)
    void OpenBooks();
    void AnswerMail(const CommandWords& words);
    void HandIn(const PacketCGCollectionAdd& request);
    void Complete(PacketCollectionItem& progress);

    // ---- offline shops (GameConnectionOfflineShops.cpp)
    void OpenOfflineShops();
    void ShowShop(const OfflineShop& shop);
    void AskOfflineShops(const PacketCGNewOfflineshop& request);
    void ShowOwnShop(EnumOfflineShopSubHeader how);
    void ShowEarnings();
    void ChangeOwnShop();
    void CloseStand(); // the client has closed one of its windows
    void FillOwnShop(const OfflineshopShopInfo& info, const std::vector<OfflineshopShopItemInfo>& items);
    void KeepShop(const PacketCGMyShop& request);
    bool OfferInOwnShop(ItemPos pos, OfflineshopPriceInfo price);
    void BuyOffline(const PacketCGNewOfflineshop& request);
    void SearchShops(const OfflineshopFilterInfo& filter);

    // ---- state, and the functions that use its types
    World& _world;
    const uint16_t _port;
    Account* _account = nullptr;
    Character* _character = nullptr;

    WorldEntity* _body = nullptr;
    struct Known // something that the client has been told about
    {
        uint32_t vid, appearance;
        bool isItem, isShop;
    };
    std::vector<Known> _known; // by VID

    struct Seat // a member of the party, as the client knows them
    {
        uint32_t vid = 0; // 0 = not linked
        EnumPartyRole role = PARTY_ROLE_NORMAL;
        uint8_t health = 0;
        std::array<int16_t, 7> gains{};
        bool operator==(const Seat&) const = default;
    };
    void TellSeat(uint32_t pid, const std::string& name, uint32_t vid, const Seat* old, const Seat& now);
    std::map<uint32_t, Seat> _seats; // by PID
    std::array<int32_t, POINT_MAX_NUM> _upgrades{};
    std::array<int16_t, 7> _gains{}; // from the party; included in the points
    EnumPartyExpDistributionType _partyMode = PARTY_EXP_DISTRIBUTION_NON_PARITY;

    bool _isLeaving = false; // the client will open a new connection
    Moment _rest = 0, _digsUntil = 0, _choosesSince = 0, _wisp = 0;
    uint32_t _beaten = 101; // the race killed last, which a new mask shows; stray dogs at first
    uint32_t _digsFrom = 0; // the race of the vein
    glm::vec2 _digsAt{0};
    uint32_t _target = 0;
    std::vector<uint32_t> _flyTargets; // VIDs
    size_t _shots = 0;
    std::map<std::pair<uint32_t, bool>, Moment> _struck; // time of the last hit, by VID and whether a skill was used
    struct Cast
    {
        Moment used = 0, free = 0;                        // when it was used, and when it may be again
        std::map<std::string_view, int32_t> effects = {}; // of each hit
        size_t most = 0;                                  // number of victims; 0 = unlimited
        std::set<uint32_t> met = {};                      // VIDs of the victims; the target counts from the beginning
    };
    void StrikeWith(const Cast& cast, WorldEntity& victim);
    Cast* FindCast(uint32_t skill, Moment now); // null if it isn't active
    std::map<uint32_t, Cast> _casts;            // by skill

    uint32_t _loginKey = 0, _played = 0; // _played: seconds since the last full minute

    const Npc* _shop = nullptr; // the open one
    size_t _firstTab = 0;       // the first tab that the window shows
    struct                      // the offline shop that the player looks at
    {
        uint32_t owner = 0, windows = 0;
    } _stand;
    uint32_t _pet = 0;     // VID; 0 = none
    Moment _fishBites = 0; // when a fish bites; 0 = the player isn't fishing
    bool _hasBitten = false, _isBaited = false;
    struct
    {
        ItemPos target, scroll;
    } _refining;
    Moment _looksForWay = 0;   // when the way to the goal is looked up next
    uint16_t _leading = 0;     // the quest that was taken last
    uint32_t _toldByHand = 0;  // the race that auto-hunt leaves to the player, once the player has been told
    bool _huntsAlone = false;  // auto-hunt is on
    std::optional<Goal> _goal; // as the client knows it
    bool _isOnWay = false;     // arrows on the ground lead there
    std::map<uint16_t, std::pair<std::string, uint32_t>> _told; // the counters that the client shows, by quest
    struct // the crafting NPC, and the bag cells that lie on its grid
    {
        const Npc* npc = nullptr;
        std::map<uint32_t, int32_t> cells = {};
    } _cube;
    struct
    {
        const Npc* npc = nullptr;
        uint32_t vid = 0;
    } _asking; // the NPC that has asked what the player wants
    bool _isSafeboxOpen = false, _isMallOpen = false;
    struct // the open one
    {
        const std::vector<DialogPage>* pages = nullptr;
        const Quest* quest = nullptr;
        uint32_t speaker = 0;
        size_t page = 0;
    } _dialog;
    Moment _pathDue = 0; // when the choice of a path became due: it opens at the player's next step, or after a while
    std::string _typed;
    struct Offers
    {
        GameConnection* partner; // null for a companion
        std::string name;
        struct Item
        {
            ItemPos pos;
            GameItemData shown;
        };
        std::map<uint8_t, Item> items = {}; // by their places in the window
        uint32_t gold = 0;
        bool isAccepted = false;
        GameItemData gift = {}; // of a companion
    };
    std::optional<Offers> _exchange;
    std::optional<CardGame> _cards;
    Moment _cardsFullSince = 0;              // when the field was filled; 0 = it isn't full
    std::vector<CommandWords> _cardsWaiting; // what the player asked for while a full field was shown
};

void World::SendToViewers(const WorldEntity& seen, const auto& record, const GameConnection* but) const
{
    for (GameConnection* player : players)
        if (player != but && player->Sees(seen)) player->Send(record);
}

void World::SendToAll(const auto& record) const
{
    for (GameConnection* player : players)
        player->Send(record);
}
}
