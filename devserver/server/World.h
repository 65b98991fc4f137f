#pragma once
#include "net/packets/GCLogin.h"
#include "text/Json.h"
#include <map>

// A server for one machine, to play and test against: everything lives in memory and on the main thread.
namespace DevServer
{
using namespace VuriZaz;

struct Character
{
    SimplePlayerInformation info; // no id: the slot is empty
};

struct Account
{
    std::string name, password;
    EnumEmpire empire = EMPIRE_NONE;
    std::array<Character, 5> characters;
};

class World
{
public:
    static World Load(const std::string& path); // a file like world.json; throws with what is wrong
    static World Read(std::string_view json);

    Account* FindAccount(std::string_view name); // none when unknown
    bool NameIsFree(std::string_view characterName) const;
    uint32_t NewId() { return ++_lastId; }

    // Who has logged in at the account server enters the game servers with this key.
    uint32_t GrantKey(const Account& account, const std::array<uint32_t, 4>& securityKey);
    Account* Redeem(const std::string& name, uint32_t loginKey, const std::array<uint32_t, 4>& securityKey); // none: refused

    std::string deleteCode;
    int32_t startX = 0, startY = 0; // of new characters
    std::vector<Account> accounts;
    Json web;             // see WebServices.h
    uint16_t webPort = 0; // where they are

private:
    struct Grant
    {
        std::string name;
        std::array<uint32_t, 4> securityKey;
    };
    std::map<uint32_t, Grant> _grants;
    uint32_t _lastId = 0;
};
}
