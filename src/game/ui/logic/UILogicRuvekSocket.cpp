#include "ui/logic/UILogicRuvekSocket.h"

namespace GameMain
{
void UILogicRuvekSocket::SetSocketType(EnumRuvekSocketType type)
{
    if (type != RUVEK_SOCKET_TYPE_SILVER && type != RUVEK_SOCKET_TYPE_GOLD) throw std::out_of_range("type");
    _socket->State = type == RUVEK_SOCKET_TYPE_GOLD ? "gold" : "silver";
}

void UILogicRuvekSocket::SetLine(UILogicText& line, std::string_view text, glm::vec4 colour)
{
    const bool isEmpty = text.find_first_not_of(" \t\r\n") == std::string_view::npos;
    line.Host()->SetActive(!isEmpty);
    if (!isEmpty) line.SetText(text, colour);
}

void UILogicRuvekSocket::HideAll()
{
    for (const auto& line : {_affect1, _affect2, _affect3, _leftTime})
        line->Host()->SetActive(false);
}
}
