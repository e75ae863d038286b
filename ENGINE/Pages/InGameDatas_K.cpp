/*
 * Builds a page's items from a stored text and lets other code change and format them by name.
 * Parse hands each ITEM block to ReadItem, which finds every word in the Keywords table and lets
 * that row's function fill the item. Later calls look an item up by name, and changes of flags or
 * scale refresh the page. Values aren't pushed in: FormatItem asks the data source each time.
 */
#include "Pages/InGameDatas_K.h"

#include "Agents/Agent_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Resources/Txt_K.h"

#include <algorithm>

namespace {

struct AlignRow {
    const char*  Word;
    PageItemFlag Flag;
};
constexpr AlignRow Alignments[] = {
    { "LEFT", PageItemFlag::Left }, { "RIGHT", PageItemFlag::Right },   { "HCENTER", PageItemFlag::HCenter },
    { "TOP", PageItemFlag::Top },   { "BOTTOM", PageItemFlag::Bottom }, { "VCENTER", PageItemFlag::VCenter },
};

// Flags add up and are not replaced: LEFT (0x4) followed by RIGHT (0x8) in a second ALIGN gives
// 0xC, which is HCENTER. An unknown word changes nothing.
void ReadAlignment(PageReader& reader, InGameDataItem& item)
{
    std::string word;
    reader.ReadWord(word);
    for (const AlignRow& row : Alignments)
        if (word == row.Word)
            item.Flags.Set(row.Flag);
}

void ReadFont(PageReader& reader, InGameDataItem& item)
{
    const std::string name  = reader.ReadName();
    const int         index = gData.SystemDatas->GetFontIndex(K_NameCrc(name));
    if (index < 0)
        Console_K::PrintError("Making font %s", name.c_str());
    // A missing font is marked with NoFont, because 0 is a valid index.
    item.Font = index < 0 ? InGameDataItem::NoFont : index;
}

// Read must take exactly the arguments of its keyword; whatever it leaves would be read as the
// next keyword. Lambdas without captures fit the plain function pointer.
struct KeywordRow {
    const char* Word;
    void (*Read)(PageReader&, InGameDataItem&);
};
constexpr KeywordRow Keywords[] = {
    { "NAME", [](PageReader& r, InGameDataItem& item) { item.Text            = r.ReadText(); } },
    { "PARAM", [](PageReader& r, InGameDataItem& item) { item.ParameterCount= r.ReadNameIds(item.ParameterNames, item.Text); } },
    { "KEYWORD", [](PageReader& r, InGameDataItem& item) { item.Name= r.ReadNameId(); } },
    { "ALIGN", &ReadAlignment },
    { "HIDE",
      [](PageReader& r, InGameDataItem& item) {
          // A false value leaves the flag as it is and doesn't clear an earlier HIDE.
          if (r.ReadTruth())
              item.Flags.Set(PageItemFlag::Hidden);
      } },
    { "GREY",
      [](PageReader& r, InGameDataItem& item) {
          if (r.ReadTruth())
              item.Flags.Set(PageItemFlag::Greyed);
      } },
    { "ICON", [](PageReader& r, InGameDataItem& item) { item.Icon= gData.SystemDatas->FindMaterial(r.ReadNameId()); } },
    { "START_COLOR", [](PageReader& r, InGameDataItem& item) { item.StartColor= r.ReadColor(); } },
    { "END_COLOR", [](PageReader& r, InGameDataItem& item) { item.EndColor= r.ReadColor(); } },
    { "FONT", &ReadFont },
    { "CENTER",
      [](PageReader& r, InGameDataItem& item) {
          // The low eight bits remain, so 300 becomes 44 and -1 becomes 255.
          item.CentreX          = r.ReadInt() & 0xFF;
          item.CentreY          = r.ReadInt() & 0xFF;
          item.Flags.Set(PageItemFlag::ExplicitCentre);
      } },
    { "SCALE", [](PageReader& r, InGameDataItem& item) { item.Scale= r.ReadNumber(); } },
};

// Starts from the defaults, so a block names just what differs. Without a block the default item
// comes back, and Parse still adds it.
InGameDataItem ReadItem(PageReader& reader)
{
    InGameDataItem item;
    if (!reader.EnterBlock())
        return item;
    for (std::string word; reader.ReadBlockWord(word);)
        for (const KeywordRow& row : Keywords)
            if (word == row.Word) {
                row.Read(reader, item);
                break;
            }
    return item;
}

}  // namespace

InGameDatas_K::~InGameDatas_K()
{
    if (gData.MainRdr)
        DeactivateDraw();
}

bool InGameDatas_K::Parse(std::string_view path)
{
    // The cast gives null for a resource of another type as well as for a missing one.
    auto* const text = dynamic_cast<Txt_K*>(gData.ClassMgr->GetResourceHandle(path).GetObject());
    if (!text)
        return false;
    PageReader reader(text->Text);
    // Items are appended, so parsing a second text keeps those of the first.
    for (std::string word; reader.ReadWord(word);)
        if (word == "ITEM")
            Items.Add(ReadItem(reader));
    SetViewport(ScreenLayer);
    return true;
}

void InGameDatas_K::SetViewport(int index)
{
    // The page must leave its old viewport before the index changes, as the index tells where it
    // is shown.
    if (IsActive())
        RemoveFromViewport();
    ViewportIndex = index;
    if (IsActive())
        AddToViewport();
    Refresh();
}

// ---- Items -------------------------------------------------------------------------------------------

int InGameDatas_K::FindItem(Name_K name) const
{
    // With equal names the first item wins; items without a KEYWORD share the default name.
    const auto found = std::find_if(Items.begin(), Items.end(), [name](const InGameDataItem& item) { return item.Name == name; });
    return found != Items.end() ? static_cast<int>(found - Items.begin()) : -1;
}

// The pointer is for use at once: adding items may move the array.
InGameDataItem* InGameDatas_K::Find(Name_K name)
{
    const int index = FindItem(name);
    return index < 0 ? nullptr : &Items[index];
}

std::string InGameDatas_K::FormatItem(int index)
{
    if (index < 0 || index >= Items.GetCount())
        return {};
    InGameDataItem& item = Items[index];
    // When the source is gone or isn't an agent, the values last fetched are shown, at first
    // zeros.
    if (const auto* source = dynamic_cast<const Agent_K*>(DataSource.GetObject()))
        for (int i = 0; i < item.ParameterCount; ++i)
            item.ParameterValues[i] = source->GetDataValue(item.Name, item.ParameterNames[i]);
    // ParameterCount must not exceed MaxParameters, or the span would reach past the array.
    return K_FormatValues(item.Text, std::span(item.ParameterValues).first(item.ParameterCount));
}

void InGameDatas_K::SetItemFlags(Name_K name, FlagSet<PageItemFlag> flags)
{
    if (InGameDataItem* item = Find(name)) {
        item->Flags.Set(flags);
        Refresh();
    }
}

void InGameDatas_K::ClearItemFlags(Name_K name, FlagSet<PageItemFlag> flags)
{
    if (InGameDataItem* item = Find(name)) {
        item->Flags.Clear(flags);
        Refresh();
    }
}

void InGameDatas_K::SetItemScale(Name_K name, float scale)
{
    if (InGameDataItem* item = Find(name)) {
        item->Scale = scale;
        Refresh();
    }
}

void InGameDatas_K::SetItemStartColor(Name_K name, const Vec3f& rgb)
{
    // Unlike flags and scale, colours are changed without a refresh.
    if (InGameDataItem* item = Find(name))
        item->StartColor = rgb;
}

void InGameDatas_K::SetItemEndColor(Name_K name, const Vec3f& rgb)
{
    if (InGameDataItem* item = Find(name))
        item->EndColor = rgb;
}

std::array<int, 2> InGameDatas_K::GetItemPair(Name_K name) const
{
    const int index = FindItem(name);
    // An unknown name gives two zeros, the same as an item whose pair was not set.
    return index < 0 ? std::array<int, 2>{} : Items[index].OwnerPair;
}
