/*
 * Makes contact sheets of models as PNG files. Models become Subjects, each with a function that
 * paints it on demand; Show runs these in parallel, lays the results out on one page and writes
 * it. A model that the tables name is shown according to its record, any other by what its shape
 * suggests. Faults are gathered on the way and raised only after the file is written.
 */
#include "tools/showroom/Showroom.h"

#include <functional>

#include "engine/files/Files.h"
#include "library/foundation/values/Error.h"
#include "tools/Parallel.h"
#include "tools/painter/art/ObjectArt.h"
#include "tools/showroom/Exhibits.h"
#include "tools/showroom/Page.h"
#include "tools/tables/Tables.h"

using namespace painter;

namespace {

constexpr int CloseWidth = 570, SheetWidth = 940;  // units

/// A model and the way to show it.
struct Subject {
    ModelOrder order;
    std::function<Pictures()> exhibit;
};

template <class Order>
Subject SubjectOf(const Studio& studio, const Order& order,
                  Pictures (*exhibit)(const Studio&, const Order&, Detail), Detail detail) {
    // Subject keeps only the ModelOrder part of an order, so the function holds its own full copy.
    // The studio is held by reference and must outlive the subject.
    return {order, [&studio, order, exhibit, detail] { return exhibit(studio, order, detail); }};
}

std::vector<Subject> SubjectsOf(const Studio& studio, const MapOrders& orders, const std::string& kind,
                                Detail detail) {
    std::vector<Subject> subjects;
    const auto add = [&](const auto& list, auto exhibit) {
        for (const auto& order : list) subjects.push_back(SubjectOf(studio, order, exhibit, detail));
    };
    // A copy, since the upper ends are dropped from it and the orders themselves must stay whole.
    std::vector<ObjectOrder> objects = orders.objects;
    std::erase_if(objects, IsUpperEnd);
    if (kind == "objects")
        add(objects, ExhibitObject);
    else if (kind == "people")
        add(orders.characters, ExhibitCharacter);
    else if (kind == "cars")
        add(orders.cars, ExhibitCar);
    else if (kind == "goods")
        add(orders.goods, ExhibitGoods);
    else
        throw vorel::Error("there are sheets of objects, people, cars and goods");
    return subjects;
}

/// For a model that no record names.
Pictures ExhibitByItsLook(const Studio& studio, const ModelOrder& order) {
    // Built only to be looked at: with no footprint, exactly one face point makes it a person, and
    // anything else without one is shown unchecked.
    const Model model = Easel(studio.GetCatalogue(), order).Build();
    if (!model.footprint) {
        const bool isPerson = model.FindPoints(Point::Kind::Face).size() == 1;
        return isPerson ? ExhibitCharacter(studio, order, Detail::Whole) : ExhibitUnchecked(studio, order);
    }
    // Turns half a side into whole tiles, at least one: half a side of 1.5 tiles gives 3. A
    // footprint of 3 by 1 is taken for a car.
    const auto cells = [](float half) { return std::max(int32_t(std::lround(half * 2 / TileSize)), 1); };
    ObjectOrder object{order, {}};
    object.width = cells(model.footprint->half.x);
    object.depth = cells(model.footprint->half.y);
    if (object.width == 3 && object.depth == 1) return ExhibitCar(studio, order, Detail::Whole);
    object.Add(game::ObjectFlag::IsObject);
    // With this flag a wide object is shown without its time 0.
    if (object.width > 1) object.Add(game::ObjectFlag::TwoFacings);
    return ExhibitObject(studio, object, Detail::Whole);
}

void Show(const Studio& studio, const std::vector<Subject>& subjects, int width,
          const std::filesystem::path& file) {
    std::vector<Exhibit> exhibits(subjects.size());
    std::vector<std::string> faults(subjects.size());
    // Each call writes only to the slots of its own index, so the threads need no lock, and the
    // page keeps the order of the subjects.
    ForEachInParallel(subjects.size(), [&](size_t index) {
        const Subject& subject = subjects[index];
        exhibits[index].caption = subject.order.model;
        try {
            exhibits[index].pictures = subject.exhibit();
        } catch (const vorel::FormatError& error) {
            faults[index] = error.what();
            exhibits[index].pictures = ExhibitUnchecked(studio, subject.order);
        }
    });
    const Picture page = LayOutPage(exhibits, width);
    // Sheets wider than 570 units are written at half size. Writing comes before ThrowFaults, so
    // that the page is there to look at even when the run fails.
    engine::Files::Write(file, (width > CloseWidth ? page.Halved() : page).ToPng());
    ThrowFaults(faults);
}

}  // namespace

Showroom::Showroom(const std::filesystem::path& sources, const std::filesystem::path& cacheFolder)
    : cache(cacheFolder),
      studio(sources, cache),
      orders(engine::Files::IsFolder(sources / "tables") ? ReadMapOrders(sources) : MapOrders()) {}

void Showroom::ShowModels(const std::vector<std::string>& lines, const std::filesystem::path& file) const {
    std::map<std::string, Subject> recorded;
    for (const char* kind : {"objects", "people", "cars", "goods"})
        for (const Subject& subject : SubjectsOf(studio, orders, kind, Detail::Whole))
            recorded.emplace(subject.order.model, subject);

    std::vector<Subject> subjects;
    for (const std::string& line : lines) {
        const ModelOrder order{0, line, "the command line"};
        const auto found = recorded.find(line);
        // The order is captured by value, because the function runs in Show, when this turn of the
        // loop is long over.
        subjects.push_back(found != recorded.end()
                               ? found->second
                               : Subject{order, [this, order] { return ExhibitByItsLook(studio, order); }});
    }
    Show(studio, subjects, CloseWidth, file);
}

void Showroom::ShowSheet(const std::string& kind, const std::filesystem::path& file) const {
    // Objects and cars get the wide page, which Show then halves.
    const bool areLarge = kind == "objects" || kind == "cars";
    Show(studio, SubjectsOf(studio, orders, kind, Detail::Glance), areLarge ? SheetWidth : CloseWidth, file);
}
