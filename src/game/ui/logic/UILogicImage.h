// For the boards of the playing view and for mouse control; the game's own slots are in ui/slots: see "Which
// implementation to use" in docs/architecture.md.
#pragma once
#include "core/TextureManager.h"
#include "ui/Image.h"
#include "ui/logic/UILogic.h"

namespace GameMain
{
// A picture of a logic window.
class UILogicImage final : public UILogicElement
{
public:
    const Asset<Picture>& Image() const { return _image->Picture(); }
    void SetImage(Asset<Picture> picture) { _image->SetPicture(std::move(picture)); }
    void SetImage(const Platform::Image& other) { SetImage(other.Picture()); }
    // Clears the picture if the file is missing.
    void SetImage(const std::string& path) { SetImage(TextureManager::Instance().GetOrCreateSprite(path)); }
    void SetColor(Colour colour) { _image->SetColour(colour); }
    void SetActive(bool flag) { Host()->SetActive(flag); }
    // Sets only the height.
    void SetSize(int32_t /*x*/, int32_t y) { GetRectTransform().SetSize(/*axis=*/1, float(y)); }

    void Widgets(auto&& bind) { bind(".", _image); }

private:
    Ref<Platform::Image> _image;
};
using UILogicRawImage = UILogicImage; // textures are pictures, too
}
