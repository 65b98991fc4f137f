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

void DescribePacket(const ChannelEvent& event, PacketLine& line)
{
    line.isSent = event.type == ChannelEventType::SendMessage;
    line.header = event.packet[0];
    line.size = event.packet.size();
    line.title = line.isSent ? EnumName(Opcode::Request(line.header)) : EnumName(Opcode::Response(line.header));
    const auto& map = PacketHeaderMap::All();
    const auto packet = (line.isSent ? map.ParseRequest(event.packet) : map.ParseResponse(event.packet)).packet;
    line.fields = packet ? packet->Print() : "{}";
}

PacketLine MakeLine(const ChannelEvent& event)
{
    PacketLine line{.connection = event.channel, .time = Clock::RealTime(), .isEncrypted = event.isEncrypted};
    switch (event.type)
    {
    case ChannelEventType::BeginConnectServer: line.title = "Connecting"; break;
    case ChannelEventType::ConnectServerSuccess: line.title = "Connected"; break;
    case ChannelEventType::ConnectServerFail:
        line.title = "No connection";
        line.isFailure = true;
        break;
    case ChannelEventType::DisconnectServer:
        line.title = "Closed";
        line.fields = event.failure;
        line.isFailure = !event.failure.empty();
        break;
    default: DescribePacket(event, line);
    }
    return line;
}

// Formats the fields {A: 1, B: {C: 2}} as rich text with a line for each; inner fields are indented.
std::string FormatFields(std::string_view printed)
{
    constexpr size_t Indent = 4;
    std::string lines, word; // word: the name or value that is being read
    size_t depth = 0;
    bool isQuoted = false;
    const auto endWord = [&] { lines += Escape(std::exchange(word, {})); };
    const auto newLine = [&] {
        endWord();
        if (!lines.empty()) lines += "\n";
        lines.append(Indent * (depth - 1), ' ');
    };
    for (size_t i = 0; i < printed.size(); ++i)
    {
        const char c = printed[i], before = i ? printed[i - 1] : 0;
        if (c == '"' && before != '\\') isQuoted = !isQuoted;
        if (isQuoted)
            word += c;
        else if (printed.substr(i).starts_with("[{") || (c == ']' && before == '}'))
            continue; // omits the brackets of a list of records
        else if (c == ' ' && before == '}')
            lines += "\n"; // an empty line between two records
        else if (c == '{')
        {
            ++depth;
            newLine();
        }
        else if (c == '}')
        {
            endWord();
            --depth;
        }
        else if (c == ',')
        {
            newLine();
            ++i; // the blank after the comma
        }
        else if (c == ':')
            lines += fmt::format("<color=grey>{}</color>", std::exchange(word, {}));
        else
            word += c;
    }
    return lines;
}
}

struct LineIcon
{
    const char *picture, *tint;
};
static LineIcon IconOf(const PacketLine& line)
{
    if (line.isFailure) return {"icons/excl.png", "bad"};
    if (line.isSent) return {"icons/up.png", "sapphire"};
    return {"icons/down.png", "emerald"};
}

void PacketRow::SetData(const PacketLine& line)
{
    const auto& row = Host();
    LabelAt(row, "Time")->SetText(fmt::format("{:.3f}", line.time));
    LabelAt(row, "Connection")->SetText(line.connection);
    LabelAt(row, "Title")->SetText(line.title);
    LabelAt(row, "Title")->SetColour(Theme::Colour(line.isFailure ? "bad" : "bone"));

    const auto fields = LabelAt(row, "Fields");
    constexpr float CharacterWidth = 9;
    const size_t maxLength = size_t(fields->Area().Size().x / CharacterWidth);
    const std::string text = line.IsPacket() ? line.fields.substr(1, line.fields.size() - 2) : line.fields; // no braces
    fields->SetText(Length(text) > maxLength ? Substring(text, 0, maxLength - 1) + "…" : text);

    const Ref<Object> direction = row->Find("Way");
    direction->SetActive(line.IsPacket() || line.isFailure);
    const auto [picture, tint] = IconOf(line);
    direction->Get<Icon>()->SetPicture(Assets::LoadNow<Picture>(picture));
    direction->Get<Icon>()->Tint = tint;

    const bool isShortRow = !row->Find("Header");
    if (isShortRow) return;
    LabelAt(row, "Header")->SetText(line.IsPacket() ? fmt::to_string(line.header) : "");
    LabelAt(row, "Size")->SetText(line.IsPacket() ? fmt::to_string(line.size) : "");
    row->Find("Cipher")->SetActive(line.IsPacket() && line.isEncrypted);
}

void PacketList::Created()
{
    _start = Clock::RealTime();
    SetDataSource(std::make_shared<ObservableList<PacketLine>>());
    ItemSelected.Add(*this, [this](int) { ShowDetails(); });
    ChannelEvent::Raised().Add(*this, [list = Ref(*this)](const ChannelEvent& event) { // on any thread
        MainQueue::Post([list, line = MakeLine(event)]() mutable {
            if (list) list->Add(std::move(line));
        });
    });
}

// Adds a packet, and scrolls to it unless the user has scrolled back.
void PacketList::Add(PacketLine line)
{
    line.time -= _start;
    const bool isAtEnd = Rows().Position() + Rows().ViewportSize() >= Rows().ContentSize() - 1;
    if (DataSource()->Count() >= MaxCount)
    {
        const int selected = SelectedIndex();
        DataSource()->RemoveAt(0);
        ShowSelected(selected - 1);
    }
    DataSource()->Add(std::move(line));
    if (isAtEnd) ScrollTo(int(DataSource()->Count()) - 1);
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

void PacketList::ShowDetails()
{
    const PacketLine* line = SelectedItem();
    if (!line || !_details) return;
    LabelAt(_details, "Title")->SetText(line->title);
    if (!line->IsPacket())
    {
        LabelAt(_details, "About")->SetText(line->connection + " connection");
        LabelAt(_details, "Fields/Content")->SetText(Escape(line->fields));
        return;
    }
    LabelAt(_details, "About")
        ->SetText(fmt::format("{} the {} server, {} bytes{}", line->isSent ? "To" : "From",
                              line->connection == "Login" ? "account" : "game", line->size,
                              line->isEncrypted ? ", enciphered" : ""));
    LabelAt(_details, "Fields/Content")->SetText(FormatFields(line->fields));
}

void RegisterPacketList()
{
    RegisterComponent<PacketList>("PacketList");
    RegisterComponent<PacketRow>("PacketRow");
}
