#include "app/ReferralQrCode.h"
#include "drawing/QrPicture.h"
#include "machine/Preferences.h"
#include "text/Crypto.h"
#include "text/Encoding.h"
#include "ui/Image.h"
#include "webapi/WebSettings.h"

namespace GameMain
{
std::string ReferralQrCode::Link(std::string_view site, std::string_view username)
{
    if (IsBlank(username)) return std::string(site);
    return fmt::format("{}/?re={}", site, Upper(Hex(BytesOf(username)))); // "re" is the parameter for referrals
}

void ReferralQrCode::GenerateQR()
{
    constexpr float PixelsPerUnit = 100;
    const std::string& site = API::WebSettings::Current().WebSite;
    const auto code =
        site.empty() ? nullptr : QrPicture(Link(site, Preferences::Get("LastLoginUsername", "")), Dark, Light);
    Picture picture = Picture::Whole(code);
    picture.pixelsPerUnit = PixelsPerUnit;
    const Ref<Image> image = Host()->Get<Image>();
    image->SetPicture(code ? Asset<Picture>::Make(std::move(picture)) : nullptr);
    image->SetEnabled(code != nullptr);
}
}
