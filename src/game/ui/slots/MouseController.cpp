#include "ui/slots/MouseController.h"
#include "core/TextureManager.h"
#include "drawing/Surface.h"
#include "entities/Emotion.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "model/ItemManager.h"
#include "ui/Canvas.h"
#include "ui/Input.h"
#include "ui/logic/WindowManager.h"

namespace GameMain
{
namespace
{
const MetaData::ItemData* GetItemOrSubstitute(uint32_t item)
{
    constexpr uint32_t Substitute = 60001; // gold coins
    const MetaData::ItemData* row = ItemManager::Get(item);
    return row ? row : ItemManager::Get(Substitute);
}

Asset<Picture> LoadPicture(const std::string& address) // null for an empty address
{
    return address.empty() ? Asset<Picture>() : TextureManager::Instance().GetOrCreateSprite(address);
}

Ref<Image> AddPicture(const Ref<Object>& parent, const char* name, const char* rectangle)
{
    const Ref<Object> object = Object::Create(name, parent);
    Rectangle::GetOrAdd(*object).Read(rectangle);
    const Ref<Image> image = object->Add<Image>();
    image->PointerTarget = false;
    image->KeepAspect = true;
    return image;
}
}

void MouseController::Created()
{
    SingletonBehaviour::Created();
    const bool isFirst = Singleton<MouseController>::Instantiated() && &Instance() == this;
    if (isFirst) MouseControllerX(); // creates the pictures
}

void MouseController::MouseControllerX()
{
    Surface::FocusChanged().Add(*this, [this](bool isFocused) {
        if (!isFocused) DetachObject(); // so that the release drops nothing
    });
    _cursorArea = Object::Create("CursorArea", Host());
    const Ref<Canvas> canvas = _cursorArea->Add<Canvas>();
    canvas->OverrideOrder = true;
    canvas->SortingOrder = 32767; // above everything
    _imageAttach = AddPicture(_cursorArea, "AttachedItem", "64x64");
    _transformAttach = _imageAttach->GetRectangle();
    _imageAttach->SetAlpha(0.85f); // nearly opaque, because the finger hides a part of it

    const Ref<Object> count = Object::Create("Count", _imageAttach->Host());
    Rectangle::GetOrAdd(*count).Read("bottom right 5 3 60x20");
    const Ref<Label> label = count->Add<Label>();
    label->SetStyle("count");
    label->SetTextPosition(TextPosition::Right);
    _itemCount = count->Add<UILogicText>();

    _imageCursor = AddPicture(_cursorArea, "Cursor", "top left 0 0 64x64");
    _transformCursor = _imageCursor->GetRectangle();
    _imageCursor->Host()->SetActive(false);
    _imageAttach->Host()->SetActive(false);
}

void MouseController::AttachObject(EnumSlotType type, int32_t slotNumber, int32_t itemIndex, int32_t count)
{
    _attachedCount = count;
    _attachedType = type;
    _attachedSlotNumber = slotNumber;
    _attachedItemIndex = itemIndex;
    _isAttached = true;
    _itemCount->SetText(count > 0 ? fmt::to_string(count) : "");

    uint8_t height = 1;
    _attachedIcon = FindIcon(height);
    if (!_attachedIcon) return DetachObject();
    RefreshImage();
    SetSize(height, /*width=*/1);
    _transformAttach->Host()->SetActive(true);
    LateUpdate(0); // moves the picture to the finger
}

// Returns the picture of the attached object, and sets its height in cells.
Asset<Picture> MouseController::FindIcon(uint8_t& height) const
{
    const auto ofItem = [&](uint32_t item) {
        const MetaData::ItemData* row = GetItemOrSubstitute(item);
        if (!row) return Asset<Picture>();
        height = std::max<uint8_t>(row->Size, 1);
        return LoadPicture(row->GetItemIcon());
    };
    const auto ofSkill = [&](int32_t skill, uint32_t slot) {
        return LoadPicture(GameSkill::GetSkillIcon(skill, GamePlayer::Instance().GetSkillGrade(slot)));
    };
    switch (_attachedType)
    {
    case SLOT_TYPE_INVENTORY:
    case SLOT_TYPE_SHOP:
    case SLOT_TYPE_SAFEBOX:
    case SLOT_TYPE_PRIVATE_SHOP:
    case SLOT_TYPE_MALL:
    case SLOT_TYPE_DRAGON_SOUL_INVENTORY: return ofItem(uint32_t(_attachedItemIndex));
    case SLOT_TYPE_SKILL: return ofSkill(_attachedItemIndex, uint32_t(_attachedSlotNumber));
    case SLOT_TYPE_QUICK_SLOT:
    {
        const GamePlayer& player = GamePlayer::Instance();
        const QuickSlot content = player.GetGlobalQuickSlotData(_attachedSlotNumber);
        switch (content.Type)
        {
        case SLOT_TYPE_SKILL: return ofSkill(player.GetSkillIndex(content.Position), content.Position);
        case SLOT_TYPE_EMOTION: return LoadPicture(Emotion::GetIcon(EnumEmotion(content.Position)));
        case SLOT_TYPE_INVENTORY: return ofItem(player.GetItemIndex(int32_t(content.Position)));
        default: return {};
        }
    }
    default: return {}; // others can't be dragged: emotions only from a quick slot
    }
}

void MouseController::DetachObject()
{
    _attachedIcon = {};
    _isAttached = false;
    _finger = AnyFinger;
    _attachedSlotNumber = 0;
    _attachedItemIndex = 0;
    _attachedType = SLOT_TYPE_NONE;
    if (WindowManager::Instantiated()) WindowManager::Instance().SetAttachingFlag(false);
    if (_transformAttach) _transformAttach->Host()->SetActive(false);
}

void MouseController::SetSize(uint8_t height, uint8_t width)
{
    _height = height;
    _width = width;
    _transformAttach->SetSize(glm::vec2(width, height) * float(SIZE));
}

void MouseController::RunCallback(EnumMouseCallback kind)
{
    const auto found = _callbacks.find(kind);
    if (found != _callbacks.end() && found->second)
        found->second();
    else
        DetachObject();
}

void MouseController::HoldWith(int finger)
{
    _finger = finger;
    LateUpdate(0); // moves the picture to the finger
}

glm::vec2 MouseController::GetFingerPosition() const
{
    const Touch* touch = Input::Find(_finger);
    return touch ? touch->current : Input::PointerPosition();
}

void MouseController::LateUpdate(float)
{
    if (!_isAttached) return;
    const Touch* touch = Input::Find(_finger);
    if (_finger != AnyFinger && (!touch || touch->ended))
        return DetachObject(); // released, and no receiver has taken it
    if (Input::TouchCount()) _transformAttach->SetWorldPosition(GetFingerPosition());
}

void MouseController::SetCursor(EnumCursorType kind)
{
    const auto found = _cursors.find(kind);
    if (found == _cursors.end()) return;
    _imageCursor->SetPicture(found->second.GetTexture());
    _cursorType = kind;
}

void MouseController::InitializeCursors()
{
    using enum EnumCursorType;
    // TARGET and MAGIC share the pictures of ATTACK and CHAIR.
    constexpr std::pair<EnumCursorType, const char*> pictures[] = {
        {NORMAL, "cursor"},      {ATTACK, "cursor_attack"}, {TARGET, "cursor_attack"},
        {TALK, "cursor_talk"},   {CANT_GO, "cursor_no"},    {PICK, "cursor_pick"},
        {DOOR, "cursor_door"},   {CHAIR, "cursor_chair"},   {MAGIC, "cursor_chair"},
        {BUY, "cursor_buy"},     {SELL, "cursor_sell"},     {CAMERA_ROTATE, "cursor_camera_rotate"},
        {HSIZE, "cursor_hsize"}, {VSIZE, "cursor_vsize"},   {HVSIZE, "cursor_hvsize"}};
    for (const auto& [kind, picture] : pictures)
    {
        const glm::vec2 hotSpot(kind >= HSIZE ? -16 : 0); // the centre of cursors that resize a window
        AddCursor(kind, {._texture = LoadPicture(fmt::format("ui/cursor/{}.png", picture)), ._position = hotSpot});
    }
}
}
