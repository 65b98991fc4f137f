#pragma once
#include "net/packets/CGPlay.h"
#include "server/Visitor.h"
#include "server/World.h"

namespace DevServer
{
// A player on the game server: login, choice of a character, then the world. Answers to one kind of requests stand together
// in a file of their own, GameVisitor<Kind>.cpp.
class GameVisitor final : public Visitor
{
public:
    GameVisitor(std::shared_ptr<TcpSocket> socket, World& world, uint16_t port) : Visitor("Game server", std::move(socket)), _world(world), _port(port) {}
    ~GameVisitor() override { std::erase(_world.players, this); }
    void Welcome() override;
    Account* WhoseAccount() const { return _account; } // none before the login
    Character* Playing() const { return _character; }  // none before one is chosen

    // ---- points and skills (GameVisitorPlayer.cpp)
    int32_t Point(EnumPointTypes type) const { return _character->points[size_t(type)]; }
    void SetPoint(EnumPointTypes type, int32_t value);
    void Heal(int32_t hp, int32_t sp);
    bool Pay(int64_t gold);  // false: there isn't as much
    bool Earn(int64_t gold); // false: nobody can hold as much

    // ---- items (GameVisitorItems.cpp)
    ItemBox* BoxOf(EnumWindow window); // none for windows that hold nothing
    GameItemData* ItemAt(ItemPos pos);
    bool Give(uint32_t vnum, uint32_t count = 1); // false: there is no room for all, or no such item
    bool Give(GameItemData item);
    GameItemData Take(ItemPos pos, uint8_t count = 0); // so many of a stack, 0 = all
    void Put(ItemPos pos, const GameItemData& item);
    bool MoveItem(ItemPos from, ItemPos to, uint8_t count);

    void Inform(std::string text); // a line in the chat, such as a refusal

private:
    void Login(const PacketCGLogin2& request);

    // ---- characters (GameVisitorCharacters.cpp)
    void OpenCharacters(); // once the player is known
    void ChooseEmpire(const PacketCGEmpire& request);
    void Create(const PacketCGPlayerCreate& request);
    void Delete(const PacketCGDestroyCharacter& request);
    void Select(const PacketCGPlayerSelect& request);
    void EnterGame(const PacketCGEnterGame& request);
    SimplePlayerInformation Listed(const Character& character) const;

    void SendPlayer(); // all about it, before its world loads
    void SendSkills();

    void OpenItems();
    void Move(const PacketCGItemMove& request);
    void Use(const PacketCGItemUse& request);
    void UseOnItem(const PacketCGItemUseToItem& request);
    void Drop(const PacketCGItemDrop& request);
    void PickUp(const PacketCGItemPickUp& request);
    void TellItem(ItemPos pos, bool isNew = false);
    void ChangeBonuses(uint32_t vnum, int32_t factor);
    bool Wear(ItemPos pos);
    bool TakeOff(ItemPos pos);
    bool Consume(const ItemData& kind); // false: it has no use

    void AddQuickSlot(const PacketCGQuickSlotAdd& request);
    void DeleteQuickSlot(const PacketCGQuickSlotDel& request);
    void SwapQuickSlots(const PacketCGQuickSlotSwap& request);

    void Talk(const PacketCGChat& line);

    World& _world;
    const uint16_t _port;
    Account* _account = nullptr;
    Character* _character = nullptr;
};

void World::TellAll(const auto& record) const
{
    for (GameVisitor* player : players) player->Send(record);
}
}
