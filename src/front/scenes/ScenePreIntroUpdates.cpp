#include "assets/Scenes.h"
#include "log/Crash.h"
#include "machine/Device.h"
#include "machine/Preferences.h"
#include "scenes/ScenePreIntro.h"
#include "text/Format.h"

namespace GameMain
{
namespace
{
constexpr const char* Content = "default"; // label of the content that every player needs

std::string Reasons(const AssetTransfer& transfer)
{
    std::string all;
    for (const AssetFailure& failure : transfer.Failures())
        all += (all.empty() ? "" : ": ") + failure.text;
    return all;
}

// Tells the player what to do: check the disk if saving has failed, else `otherwise`.
std::string AdviceFor(const AssetTransfer& transfer, const char* otherwise)
{
    const auto& failures = transfer.Failures();
    const auto disk = std::ranges::find_if(failures, &AssetFailure::isDisk);
    return disk == failures.end()
               ? otherwise
               : fmt::format("The update can't be saved: {}. Please check your disk and try again.", disk->text);
}

void Report(const char* what, const AssetTransfer& transfer)
{
    Crash::Log(what);
    Crash::Report(std::runtime_error(Reasons(transfer)));
}
}

Routine ScenePreIntro::Watch(AssetUpdates::Transfer transfer, std::string format)
{
    const auto show = [&] { ShowStep(transfer->Percent(), Format(format, transfer->Percent() * 100)); };
    for (; !transfer->Done(); co_await NextFrame{})
        show();
    show();
}

Routine ScenePreIntro::CheckCatalogs()
{
    constexpr const char* NoLine = "Failed to check for updates. Please check your internet connection and try again.";
    _slider->Host()->SetActive(true);
    _textInfo->SetText("Checking for updates...");
    const auto check = AssetUpdates::Check();
    co_await Watch(check, "{0:0} %");
    if (check->Failed())
    {
        Report("Failed to check for catalog updates", *check);
        co_return _dialog->Fail(NoLine);
    }
    if (!check->Names().empty())
    {
        _textInfo->SetText("Updating catalogs...");
        const auto update = AssetUpdates::Update(check->Names());
        co_await Watch(update, "{0:0} %");
        if (update->Failed())
        {
            Report("Failed to update catalogs", *update);
            co_return _dialog->Fail(AdviceFor(*update, NoLine));
        }
    }
    const auto missing = AssetUpdates::DownloadSize(Content);
    co_await Until{[missing] { return missing->Done(); }};
    if (missing->Size() > 0) co_return AskForDownload(missing->Size());
    _slider->Host()->SetActive(false);
    _textPercent->SetText("");
    _textInfo->SetText("Checking completed.");
    co_await Seconds{0.5f};
    Restart(_iEnumerator, *this, LoadMain());
}

void ScenePreIntro::AskForDownload(uint64_t size)
{
    std::string question = "Additional patches are being downloaded. Do you want to continue?<br>";
    if (Preferences::Get("FirstRun", 0) == 0)
        question = fmt::format(
            "Additional patches are being downloaded.<br><b>Download size: {}</b><br>Do you want to continue?<br>",
            FormatSize(int64_t(size)));
    const auto download = [this] {
        _dialog->Hide();
        Restart(_iEnumerator, *this, DownloadPatches());
    };
    _dialog->Show(question, download, &Device::Quit);
}

Routine ScenePreIntro::DownloadPatches()
{
    _textInfo->SetText("Downloading updates...");
    const auto download = AssetUpdates::Download(Content);
    co_await Watch(download, "{0:F2} %");
    if (!download->Failed())
        co_return void(Scenes::Reload()); // starts again with the logo, and finds nothing left to download
    std::string error = GetDownloadError(*download);
    if (error.empty())
    {
        Report("DownloadPatches failed", *download);
        error =
            AdviceFor(*download, "Failed to download updates. Please check your internet connection and try again.");
    }
    _dialog->Fail(error);
}

std::string ScenePreIntro::GetDownloadError(const AssetTransfer& transfer)
{
    const auto& failures = transfer.Failures();
    const auto remote = std::ranges::find_if(failures, &AssetFailure::isRemote);
    if (remote == failures.end())
    {
        if (transfer.Failed()) Crash::Log(Reasons(transfer));
        return {};
    }
    Crash::Report(std::runtime_error(remote->text));
    return remote->text;
}

std::string ScenePreIntro::FormatSize(int64_t bytes)
{
    constexpr const char* Units[] = {"Bytes", "KB", "MB", "GB", "TB", "PB"};
    double value = double(bytes);
    size_t unit = 0;
    for (; value > 512 && unit + 1 < std::size(Units); ++unit)
        value /= 1024; // "0.6 KB" instead of "600.0 Bytes"
    return Format("{0:N1} {1}", value, Units[unit]);
}
}
