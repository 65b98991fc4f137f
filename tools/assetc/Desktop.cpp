#include "IconShapes.h"
#include "Steps.h"
#include "assets/Assets.h"
#include "data/Tables.h"
#include "drawing/PathShape.h"
#include "drawing/PictureFile.h"
#include "locale/Languages.h"
#include "machine/Options.h"
#include "tables/TableFile.h"

using namespace Platform;
using namespace GameMain;

// Writes the files of an installed game for the desktop: the menu entry, data for software centres, icons and the
// manual.
namespace
{
constexpr const char* Id = "org.corvane.corvane";
constexpr const char* ReleaseDate = "2026-12-24"; // of the version in CMakeLists.txt

// Texts of the interface, with the language codes of desktops; English first.
class InterfaceTexts
{
public:
    InterfaceTexts()
    {
        MetaData::RegisterTables();
        for (std::string_view code : LanguageCodes)
        {
            const std::string file =
                Files::Read(fmt::format("{}/{}", Assets::FolderBesideProgram(), MetaData::TextsAddress(code))).value();
            // The first cell of each row is its name, here the key of the text.
            TableFileReader(file).Read("LocaleInterface", std::array{std::string("text")},
                                       [&](std::span<const TableCell> row) {
                                           _texts[std::string(row[0].text)][StandardCode(code)] = row[1].text;
                                       });
        }
    }
    // Returns a text in all languages, a line each. `line` is a format for the language's mark and the text, such as
    // "Comment{}={}\n", `mark` one for the language's code, such as "[{}]". English has no mark.
    std::string InAllLanguages(const std::string& key, const std::string& mark, const std::string& line) const
    {
        const auto& texts = _texts.at(key);
        std::string lines = fmt::format(fmt::runtime(line), "", texts.at("en"));
        for (const auto& [code, text] : texts)
            if (code != "en") lines += fmt::format(fmt::runtime(line), fmt::format(fmt::runtime(mark), code), text);
        return lines;
    }

private:
    // Returns the standard code of a language for which the game has its own.
    static std::string StandardCode(std::string_view code)
    {
        static const std::map<std::string_view, std::string> others{
            {"ae", "ar"}, {"cz", "cs"}, {"dk", "da"}, {"gr", "el"}};
        const auto other = others.find(code);
        return other == others.end() ? std::string(code) : other->second;
    }
    std::map<std::string, std::map<std::string, std::string>> _texts; // by key and language
};

// The entry has the whole path of the program: desktops don't find a new program folder before the next login.
std::string MakeMenuEntry(const InterfaceTexts& texts, const std::string& program)
{
    return "[Desktop Entry]\nType=Application\nName=Corvane\n" +
           texts.InAllLanguages("APP_KIND", "[{}]", "GenericName{}={}\n") +
           texts.InAllLanguages("APP_SUMMARY", "[{}]", "Comment{}={}\n") +
           fmt::format("Exec=\"{1}\" --server "
                       "local\nIcon={0}\nStartupWMClass={0}\nCategories=Game;RolePlaying;\nPrefersNonDefaultGPU=true\n",
                       Id, program);
}

// Returns the AppStream data for software centres.
std::string MakeSoftwareData(const InterfaceTexts& texts)
{
    const std::string mark = " xml:lang=\"{}\"";
    return fmt::format(R"(<?xml version="1.0" encoding="UTF-8"?>
<component type="desktop-application">
<id>{0}</id>
<metadata_license>CC0-1.0</metadata_license>
<project_license>LicenseRef-proprietary</project_license>
<name>Corvane</name>
{1}<description>
{2}{3}</description>
<launchable type="desktop-id">{0}.desktop</launchable>
<provides><binary>corvane</binary></provides>
<developer_name>Corvane</developer_name>
<content_rating type="oars-1.1">
<content_attribute id="violence-fantasy">moderate</content_attribute>
<content_attribute id="social-chat">intense</content_attribute>
</content_rating>
<releases><release version="{4}" date="{5}"/></releases>
</component>
)",
                       Id, texts.InAllLanguages("APP_SUMMARY", mark, "<summary{}>{}</summary>\n"),
                       texts.InAllLanguages("APP_DESCRIPTION", mark, "<p{}>{}</p>\n"),
                       texts.InAllLanguages("APP_DESCRIPTION_LOCAL", mark, "<p{}>{}</p>\n"), CORVANE_VERSION,
                       ReleaseDate);
}

// Makes the manual, with the options from the program's own help: "  --size WxH    of the window". Lines that are
// indented further continue the text of an option.
std::string MakeManual()
{
    std::string options;
    std::istringstream help{std::string(Options::Help)};
    for (std::string line; std::getline(help, line);)
    {
        const size_t indentation = line.find_first_not_of(' ');
        if (indentation == line.npos || indentation == 0) continue;
        std::string text = line.substr(indentation);
        constexpr size_t OptionIndentation = 2;
        if (indentation == OptionIndentation)
        {
            const size_t gap = text.find("  ");
            std::istringstream names(text.substr(2, gap - 2));
            std::string name, value;
            names >> name >> value;
            options += fmt::format(".It Fl \\-{}{}\n", name, value.empty() ? "" : " Ar " + value);
            text = text.substr(text.find_first_not_of(' ', gap));
        }
        options += text + '\n';
    }
    return fmt::format(R"(.Dd {}
.Dt CORVANE 6
.Os
.Sh NAME
.Nm corvane
.Nd online role-playing game
.Sh SYNOPSIS
.Nm
.Op Ar options
.Sh DESCRIPTION
Signs in to a game server and plays on it.
With
.Fl \-server Ar local
the game brings its own.
.Bl -tag -width Ds
{}.El
.Sh FILES
.Bl -tag -width Ds
.It Pa ~/.config/corvane
settings
.It Pa ~/.local/share/corvane
characters of the local server
.It Pa ~/.cache/corvane
what can be fetched again
.It Pa ~/.local/state/corvane
logs
.El
)",
                       ReleaseDate, options);
}

// Draws the program's icon, a brass raven on a night sky, as SVG and as pictures of the usual sizes.
void DrawIcon(const std::string& folder)
{
    const AssetBuild sources("assets", folder); // only finds the file with the raven; nothing is built
    const std::string raven = IconShapes(sources).PathOf("raven");
    constexpr std::string_view Tile =
        "M96 0H416A96 96 0 0 1 512 96V416A96 96 0 0 1 416 512H96A96 96 0 0 1 0 416V96A96 96 0 0 1 96 0Z";
    Files::Write(
        fmt::format("{}/scalable/apps/{}.svg", folder, Id),
        fmt::format(
            R"svg(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 512 512"><defs><linearGradient id="night" x2="0" y2="1"><stop stop-color="#1d2a3f"/>
<stop offset="1" stop-color="#0a1018"/></linearGradient><linearGradient id="brass" x2="0" y2="1"><stop stop-color="#f4dfa9"/><stop offset="1" stop-color="#b98a3c"/>
</linearGradient></defs><path fill="url(#night)" d="{}"/><path fill="url(#brass)" transform="translate(56 56) scale(.78125)" d="{}"/></svg>
)svg",
            Tile, raven));
    for (const int size : {48, 64, 128, 256, 512})
    {
        // The raven has the same margin as by `transform` in the SVG.
        const auto tile = DrawPath(std::string(Tile), {{0, 0}, glm::vec2(IconSquare)}, size, size),
                   bird = DrawPath(raven, {glm::vec2(-72), glm::vec2(584)}, size, size);
        std::vector<Colour> pixels;
        for (size_t i = 0; i < tile->Pixels().size(); ++i)
        {
            const float down = float(i / size_t(size)) / float(size);
            Colour colour = Mix(Mix({0x1d, 0x2a, 0x3f}, {0x0a, 0x10, 0x18}, down),
                                Mix({0xf4, 0xdf, 0xa9}, {0xb9, 0x8a, 0x3c}, down), float(bird->Pixels()[i].a) / 255);
            colour.a = tile->Pixels()[i].a;
            pixels.push_back(colour);
        }
        Files::Write(fmt::format("{0}/{1}x{1}/apps/{2}.png", folder, size, Id),
                     EncodePicture(Texture(size, size, std::move(pixels))));
    }
}
}

int WriteDesktop(std::span<const std::string> arguments)
{
    if (arguments.size() != 2)
    {
        fmt::print(stderr, "assetc desktop FOLDER PROGRAM\n");
        return 2;
    }
    const std::string& share = arguments[0];
    const InterfaceTexts texts;
    Files::Write(fmt::format("{}/applications/{}.desktop", share, Id), MakeMenuEntry(texts, arguments[1]));
    Files::Write(fmt::format("{}/metainfo/{}.metainfo.xml", share, Id), MakeSoftwareData(texts));
    Files::Write(share + "/man/man6/corvane.6", MakeManual());
    DrawIcon(share + "/icons/hicolor");
    return 0;
}
