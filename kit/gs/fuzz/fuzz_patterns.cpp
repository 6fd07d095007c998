// Hatches and line types whose numbers make no sense: none may take long. Each byte of the input is a number, a count
// or a choice.

#include "kit/db/host_services.h"
#include "kit/db/records/all.h"
#include "kit/gs/picture.h"
#include "kit/runtime/runtime.h"

#include <QCoreApplication>

namespace {

// Reads the input as a stream of choices, so that the same bytes give the same drawing. Past the
// end it yields zeros, which lets an input of any length, even none, describe a complete drawing.
class Numbers {
public:
    Numbers(const uint8_t* data, size_t size) : m_next(data), m_end(data + size) {}

    uint8_t byte() { return m_next == m_end ? 0 : *m_next++; }
    bool flag() { return byte() & 1; }
    double number() {
        static constexpr double kOdd[] = {1e-300,
                                          1e-17,
                                          1e-12,
                                          1e-6,
                                          1e6,
                                          1e9,
                                          1e12,
                                          1e15,
                                          1e17,
                                          1e100,
                                          1e300,
                                          std::numeric_limits<double>::infinity(),
                                          std::numeric_limits<double>::quiet_NaN()};
        const uint8_t code = byte();
        // Codes 0 to 199 give -25 to 24.75 in steps of a quarter, with 100 as zero. Higher codes
        // take a second byte for the sign and pick from the table: 200 % 13 is 5, which is 1e9.
        if (code < 200)
            return (code - 100) / 4.0;
        return (flag() ? -1 : 1) * kOdd[code % std::size(kOdd)];
    }
    OdGePoint2d point() { return {number(), number()}; }
    size_t count(size_t most) {
        const size_t few = byte() % 8;
        // Gives 0 to 6, or the full `most` for a remainder of 7: byte 9 means 1 and byte 15 means
        // `most`. A single byte can thus ask for a long list.
        return few == 7 ? most : few;
    }

private:
    const uint8_t *m_next, *m_end;
};

// Up to 6 numbers, repeated up to 5000 times, so that two count bytes and a few numbers can make
// 30000 dashes.
std::vector<double> dashes(Numbers& numbers) {
    std::vector<double> list;
    for (size_t i = numbers.count(6); i > 0; --i)
        list.push_back(numbers.number());
    // A copy, because a vector must not insert a range of its own elements. The loop stops at 1,
    // as the list already holds the first round.
    const std::vector<double> once = list;
    for (size_t i = numbers.count(5000); i > 1; --i)
        list.insert(list.end(), once.begin(), once.end());
    return list;
}

HatchData hatch(Numbers& numbers) {
    HatchData hatch;
    hatch.solidFill = numbers.flag();
    hatch.style = int16_t(numbers.byte() % 3);
    hatch.patternScale = numbers.number();
    hatch.patternAngle = numbers.number();
    for (size_t i = numbers.count(100); i > 0; --i) {
        HatchLoopData& loop = hatch.loops.emplace_back(HatchLoopData{HatchLoopData::Polyline});
        loop.flags |= numbers.flag() ? HatchLoopData::TextBox : 0;
        const OdGePoint2d corner = numbers.point();
        const OdGeVector2d size = numbers.point().asVector();
        // The corners of a box, whose size may be negative or infinite. Zero times infinity is
        // NaN, so even the first corner may be no number.
        for (const OdGeVector2d to : {OdGeVector2d(0, 0), {1, 0}, {1, 1}, {0, 1}})
            loop.points.push_back(corner + OdGeVector2d(to.x * size.x, to.y * size.y));
        // Two bulges for four or more points: the lists differ in length on purpose of the test
        // data, not by the reader's rules.
        if (numbers.flag())
            loop.bulges = {numbers.number(), numbers.number()};
        // Runs to and fro between two opposite corners of the box, up to 2000 times, so that the
        // outline lies on top of itself. The last tooth has an odd number and ends at corner +
        // size.
        for (size_t teeth = numbers.count(2000); teeth > 0; --teeth)
            loop.points.push_back(corner + size * (teeth % 2));
    }
    // Up to 20 lines with a dash list each. The braces fix the order in which the bytes are read:
    // angle or first number, then the two points, then the dashes.
    for (size_t i = numbers.count(20); i > 0; --i)
        hatch.patternLines.push_back({numbers.number(), numbers.point(), numbers.point().asVector(), dashes(numbers)});
    return hatch;
}

PolylineData polyline(Numbers& numbers, OdDbObjectId linetype) {
    PolylineData polyline;
    polyline.linetype = linetype;
    polyline.linetypeScale = numbers.number();
    polyline.constantWidth = numbers.flag() ? numbers.number() : 0;
    polyline.linetypeRunsThrough = numbers.flag();
    // At least one point, at most 1001. Those with i below 8 come from the input; the earlier ones
    // are a computed zigzag, such as (1001, 0) and (1000, 6), which costs no bytes.
    for (size_t i = 1 + numbers.count(1000); i > 0; --i)
        polyline.points.push_back(i < 8 ? numbers.point() : OdGePoint2d(i, i % 7));
    polyline.bulges = {numbers.number()};
    return polyline;
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    // Static, because the application object has to outlast this call and serve the later runs.
    static const QCoreApplication application(*argc, *argv); // tells where the fonts are
    odInitialize();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static OdStaticRxObject<OdDbHostAppServices> services;
    const OdDbDatabasePtr drawing = services.createDatabase();
    const OdDbObjectId space = drawing->getModelSpaceId();
    Numbers numbers(data, size);
    // The order of reading from here on is the input format: scale, dashes, polyline, hatch.
    // Changing it gives stored inputs another meaning.
    drawing->editHeader()->vars.ltscale = numbers.number();
    LinetypeData linetype;
    linetype.name = "odd";
    for (const double length : dashes(numbers))
        linetype.dashes.emplace_back().length = length;
    // The line type has to be in the drawing first, as the polyline refers to it by the id that
    // addSymbol() returns.
    drawing->appendEntity(space, polyline(numbers, drawing->addSymbol(std::move(linetype))));
    drawing->appendEntity(space, hatch(numbers));

    OdGsPictureOptions options;
    options.size = {96, 64};
    // At 0 the window of the options is left as it starts; then come squares of 6 and 20000 units
    // around the origin, so that the same patterns are met both close up and from far away.
    for (const double half : {0.0, 3.0, 1e4}) {
        if (half > 0)
            options.window = {{-half, -half}, {half, half}};
        odgsSetUpPicture(*drawing, options)->update();
    }
    return 0;
}
