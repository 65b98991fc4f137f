#include "PacketList.h"
#include "assets/Assets.h"
#include "net/ChannelEvent.h"
#include "net/PacketHeaderMap.h"
#include "runtime/Clock.h"
#include "runtime/Instantiate.h"
#include "runtime/MainQueue.h"
#include "text/Encoding.h"
#include "text/TextLayout.h"
#include "ui/Image.h"
#include "ui/Label.h"

using namespace Platform;
using namespace VuriZaz;

namespace
{
Ref<Label> LabelAt(const Ref<Object>& parent, std::string_view path) { return parent->Find(path)->Get<Label>(); }

void ReadPacket(const ChannelEvent& event, SeenPacket& seen)
{
    seen.sent = event.type == ChannelEventType::SendMessage;
    seen.header = event.packet[0];
    seen.size = event.packet.size();
    seen.title = seen.sent ? EnumName(Opcode::Request(seen.header)) : EnumName(Opcode::Response(seen.header));
    const auto& map = PacketHeaderMap::All();
    const auto packet = (seen.sent ? map.ParseRequest(event.packet) : map.ParseResponse(event.packet)).packet;
    seen.fields = packet ? packet->Print() : "{}";
}

SeenPacket Read(const ChannelEvent& event)
{
    SeenPacket seen{.connection = event.channel, .time = Clock::RealTime(), .enciphered = event.isEncrypted};
    switch (event.type)
    {
    case ChannelEventType::BeginConnectServer: seen.title = "Connecting"; break;
    case ChannelEventType::ConnectServerSuccess: seen.title = "Connected"; break;
    case ChannelEventType::ConnectServerFail:
        seen.title = "No connection";
        seen.failed = true;
        break;
    case ChannelEventType::DisconnectServer:
        seen.title = "Closed";
        seen.fields = event.failure;
        seen.failed = !event.failure.empty();
        break;
    default: ReadPacket(event, seen);
    }
    return seen;
}

// Formats {A: 1, B: {C: 2}} as rich text with a line for each field; inner fields are indented.
std::string Lines(std::string_view printed)
{
    std::string lines, word;
    size_t depth = 0;
    bool quoted = false;
    const auto end = [&] { lines += Escape(std::exchange(word, {})); };
    const auto newLine = [&] {
        end();
        if (!lines.empty()) lines += "\n";
        lines.append(4 * (depth - 1), ' ');
    };
    for (size_t i = 0; i < printed.size(); ++i)
    {
        const char c = printed[i], before = i ? printed[i - 1] : 0;
        if (c == '"' && before != '\\') quoted = !quoted;
        if (quoted)
            word += c;
        else if (printed.substr(i).starts_with("[{") || (c == ']' && before == '}'))
            continue; // records in a list stand by themselves
        else if (c == ' ' && before == '}')
            lines += "\n";
        else if (c == '{')
        {
            ++depth;
            newLine();
        }
        else if (c == '}')
        {
            end();
            --depth;
        }
        else if (c == ',')
        {
            newLine();
            ++i;
        }
        else if (c == ':')
            lines += fmt::format("<color=grey>{}</color>", std::exchange(word, {}));
        else
            word += c;
    }
    return lines;
}
}

void PacketRow::SetData(const SeenPacket& packet)
{
    const auto& row = Host();
    const bool isPacket = packet.header >= 0;
    LabelAt(row, "Time")->SetText(fmt::format("{:.3f}", packet.time));
    LabelAt(row, "Connection")->SetText(packet.connection);
    LabelAt(row, "Title")->SetText(packet.title);
    LabelAt(row, "Title")->SetColour(Theme::Colour(packet.failed ? "bad" : "bone"));
    const auto fields = LabelAt(row, "Fields");
    const size_t room = size_t(fields->Area().Size().x / 9); // characters
    // Without its braces.
    const std::string text = isPacket ? packet.fields.substr(1, packet.fields.size() - 2) : packet.fields;
    fields->SetText(Length(text) > room ? Substring(text, 0, room - 1) + "…" : text);
    row->Find("Way")->SetActive(isPacket || packet.failed);
    const auto way = row->Find("Way")->Get<Icon>();
    way->SetPicture(Assets::LoadNow<Picture>(packet.failed ? "icons/excl.png"
                                             : packet.sent ? "icons/up.png"
                                                           : "icons/down.png"));
    way->Tint = packet.failed ? "bad" : packet.sent ? "sapphire" : "emerald";
    if (!row->Find("Header")) return; // short rows end here
    LabelAt(row, "Header")->SetText(isPacket ? fmt::to_string(packet.header) : "");
    LabelAt(row, "Size")->SetText(isPacket ? fmt::to_string(packet.size) : "");
    row->Find("Cipher")->SetActive(isPacket && packet.enciphered);
}

void PacketList::Created()
{
    _start = Clock::RealTime();
    SetDataSource(std::make_shared<ObservableList<SeenPacket>>());
    ItemSelected.Add(*this, [this](int) { ShowChosen(); });
    ChannelEvent::Raised().Add(*this, [list = Ref(*this)](const ChannelEvent& event) {
        MainQueue::Post([list, seen = Read(event)]() mutable {
            if (list) list->Add(std::move(seen));
        });
    });
}

// Adds a packet, and scrolls to it unless the user has scrolled back.
void PacketList::Add(SeenPacket packet)
{
    packet.time -= _start;
    const bool atEnd = Rows().Position() + Rows().ViewportSize() >= Rows().ContentSize() - 1;
    if (DataSource()->Count() >= Longest)
    {
        const int chosen = SelectedIndex();
        DataSource()->RemoveAt(0);
        ShowSelected(chosen - 1);
    }
    DataSource()->Add(std::move(packet));
    if (atEnd) ScrollTo(int(DataSource()->Count()) - 1);
}

void PacketList::SelectLast(std::string_view title)
{
    for (int i = Count(); i-- > 0;)
        if ((*DataSource())[size_t(i)].title == title)
        {
            Select(i);
            return ScrollTo(std::max(0, i - 3)); // with the packets before it
        }
}

void PacketList::ShowChosen()
{
    const SeenPacket* packet = SelectedItem();
    if (!packet || !_chosen) return;
    const bool isPacket = packet->header >= 0;
    LabelAt(_chosen, "Title")->SetText(packet->title);
    LabelAt(_chosen, "About")
        ->SetText(!isPacket ? packet->connection + " connection"
                            : fmt::format("{} the {} server, {} bytes{}", packet->sent ? "To" : "From",
                                          packet->connection == "Login" ? "account" : "game", packet->size,
                                          packet->enciphered ? ", enciphered" : ""));
    LabelAt(_chosen, "Fields/Content")->SetText(isPacket ? Lines(packet->fields) : Escape(packet->fields));
}

void RegisterPacketList()
{
    RegisterComponent<PacketList>("PacketList");
    RegisterComponent<PacketRow>("PacketRow");
}
