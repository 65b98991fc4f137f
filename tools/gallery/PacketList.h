#pragma once
#include "ui/ListView.h"

// One line of the list: a packet, or what has happened to a connection.
struct SeenPacket
{
    std::string connection; // "Login", "Game"
    double time = 0;        // seconds since the list is there
    std::string title{};    // the name of the header, or what has happened
    std::string fields{};   // secrets as stars; or why the connection has ended
    int header = -1;        // -1: no packet
    size_t size = 0;        // bytes
    bool sent = false, enciphered = false, failed = false;

    bool operator==(const SeenPacket&) const = default;
};

class PacketRow final : public Platform::ListRow<SeenPacket>
{
public:
    void SetData(const SeenPacket& packet) override;
};

// All that this program's connections to servers send and receive, the last at the end. Its place is gallery/packets.xml, which
// any page may use: what is chosen there is told field by field beside the list.
class PacketList final : public Platform::ListView<SeenPacket>
{
public:
    static constexpr size_t Longest = 1000; // older ones go

    void Created() override;
    void SelectLast(std::string_view title);
    static void Fields(auto& self, auto&& field)
    {
        ListViewBase::Fields(self, field);
        field("Chosen", self._chosen);
    }

private:
    void Add(SeenPacket packet);
    void ShowChosen();

    Platform::Ref<Platform::Object> _chosen; // where it is told
    double _start = 0;
};

void RegisterPacketList();
