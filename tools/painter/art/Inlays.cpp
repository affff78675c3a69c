/*
 * Replaces references in SVG drawings with pictures painted from models. Fill walks once through
 * the text, turns each reference into a local id and collects a commission for each new one;
 * sheets are composed during the walk, the rest is painted together after it. The pictures end up
 * as image elements in one defs block, so a reference that occurs several times is painted and
 * embedded once.
 */
#include "tools/painter/art/Inlays.h"

#include <map>

#include "library/foundation/text/Base64Util.h"
#include "library/foundation/values/Error.h"
#include "tools/painter/art/Icons.h"
#include "tools/painter/art/PeopleArt.h"

namespace painter {

namespace {

// This also matches the end of xlink:href, and it is found in any element.
constexpr std::string_view Attribute = "href=\"";

// Crops to what is seen; an empty painting becomes one pixel, so that the image still has a size.
// The box keeps its offset, from which Element places the picture relative to the model's origin.
Artwork Tight(const Cutout& cutout) {
    const Box seen = cutout.Seen();
    return {{Image::Of(cutout.Within(seen.IsEmpty() ? Box{0, 0, 1, 1} : seen))}};
}

// A sheet gives nothing here either, so the caller has to tell it from an unknown scheme.
std::optional<Commission> CommissionFor(std::string_view scheme, const ModelOrder& order) {
    if (scheme == "model")
        return Commission{order, "inlay", [](Easel& easel) { return Tight(easel.Paint({}, {}).day); }};
    if (scheme == "lights")
        return Commission{order, "lights", [](Easel& easel) { return Tight(easel.Paint({}, {}).night); }};
    if (scheme == "host") return CommissionHost(order);
    return std::nullopt;
}

std::string Unescaped(std::string text) {
    constexpr std::pair<std::string_view, const char*> Entities[] = {
        {"&quot;", "\""}, {"&lt;", "<"}, {"&gt;", ">"}, {"&amp;", "&"}};
    // The ampersand comes last, so that "&amp;lt;" becomes "&lt;" and isn't unescaped a second
    // time to "<".
    for (const auto& [entity, letter] : Entities)
        for (size_t at = 0; (at = text.find(entity, at)) != text.npos; ++at)
            text.replace(at, entity.size(), letter);
    return text;
}

std::string Element(const std::string& id, const Image& image) {
    const Box& box = image.box;
    return "<image id=\"" + id + "\" x=\"" + std::to_string(box.left) + "\" y=\"" + std::to_string(box.top) +
           "\" width=\"" + std::to_string(box.width) + "\" height=\"" + std::to_string(box.height) +
           "\" href=\"data:image/png;base64," +
           vorel::Base64Util::Encode(vorel::Bytes::Of(image.In(0))).ToUtf8() + "\"/>";
}

}  // namespace

std::string Inlays::Fill(const SourceFile& drawing) const {
    std::string text(drawing.AsText()), elements;
    std::map<std::string, std::string> ids;  // by the reference
    std::vector<Commission> commissions;
    std::vector<std::string> commissionIds;
    // The position moves on inside the loop, past each attribute found, so the search also
    // continues after a reference that is left alone.
    for (size_t at = 0; (at = text.find(Attribute, at)) != text.npos;) {
        at += Attribute.size();
        const std::string reference = text.substr(at, text.find('"', at) - at);
        const std::string scheme = reference.substr(0, reference.find(':'));
        if (reference.starts_with('#') || reference.ends_with(".css") || scheme == "data") continue;

        const auto line = int(1 + std::count(text.begin(), text.begin() + ptrdiff_t(at), '\n'));
        // Without a colon the scheme is the whole reference. This has to be refused before the
        // part after the colon is cut out below, which would start beyond the end of the text.
        if (scheme == reference) drawing.Refuse(line, "a drawing can't use other files: copy that in");
        const ModelOrder order{0,
                               Unescaped(reference.substr(scheme.size() + 1)),
                               drawing.path.string() + ":" + std::to_string(line)};
        const std::optional<Commission> commission = CommissionFor(scheme, order);
        if (!commission && scheme != "sheet")
            drawing.Refuse(line, "a drawing can use model:, lights:, host: and sheet:");

        // The size is read before the insertion, so the ids count from inlay-0. For a known
        // reference emplace returns the existing entry and the new name is dropped.
        const auto [entry, isNew] = ids.emplace(reference, "inlay-" + std::to_string(ids.size()));
        text.replace(at, reference.size(), "#" + entry->second);
        // Both lists grow together, because the artworks are matched with their ids by index.
        if (isNew && commission) commissions.push_back(*commission), commissionIds.push_back(entry->second);
        if (isNew && !commission) elements += Element(entry->second, ComposeSheet(order));
    }
    if (ids.empty()) return text;

    const std::vector<Artwork> artworks = studio.Paint(commissions);
    for (size_t index = 0; index < artworks.size(); ++index)
        elements += Element(commissionIds[index], artworks[index].images[0]);
    // Without a closing tag rfind gives npos, and the minimum turns that into the end of the text.
    return text.insert(std::min(text.rfind("</svg>"), text.size()), "<defs>" + elements + "</defs>");
}

Image Inlays::ComposeSheet(const ModelOrder& order) const {
    const std::pair<const IconSheet&, const std::vector<ModelOrder>&> sheets[] = {
        {IconSheet::Portraits, orders.characters},
        {IconSheet::Goods, orders.goods},
        {IconSheet::Cars, orders.cars}};
    for (const auto& entry : sheets) {
        const IconSheet& sheet = entry.first;
        if (sheet.name != order.model) continue;
        const std::vector<Artwork> icons = studio.Paint(sheet.CommissionAll(entry.second));
        // The sheet is composed anew when its grid or the bytes of an icon change; else the cached
        // one serves.
        Digest inputs;
        inputs.Add(std::to_string(sheet.columns) + "x" + std::to_string(sheet.rows));
        for (const Artwork& icon : icons) inputs.Add(icon.images[0].In(0));
        return {sheet.GetBox(), {cache.FindOrMake("sheet of " + order.model, inputs, [&] {
                    return sheet.Compose(icons).picture.ToPng();
                })}};
    }
    throw vorel::FormatError(order.place + ": the sheets are portraits, goods and cars");
}

}  // namespace painter
