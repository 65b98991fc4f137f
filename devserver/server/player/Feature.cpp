#include "server/player/Feature.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
uint32_t NumberAt(const CommandWords& words, size_t index)
{
    uint32_t number = 0;
    return words.Read(index, number) ? number : 0;
}

Feature::Feature(GameConnection& player)
    : _player(player), _world(player._world), _account(player._account), _character(player._character),
      _body(player._body), _client(player)
{
}

void Feature::SetPoint(EnumPointTypes type, int32_t value) { _player.SetPoint(type, value); }

void Feature::Inform(std::string_view key, std::initializer_list<std::string> arguments)
{
    _player.Inform(key, arguments);
}

void Feature::SendCommand(std::string text) { _player.SendCommand(std::move(text)); }

void Feature::OnCommand(std::string_view name, std::function<void(const CommandWords&)> handler)
{
    _player.chat.Register(name, std::move(handler));
}
}
