// Lights, sections, and the settings of renderers.

#include "kit/dwg/groups/descriptions_p.h"

namespace dwg {
namespace {

// Lays out the records of lights, sections and render settings as a sequence of calls on GroupIo,
// one per field with its group code. The order of the calls is the order of the fields in the
// record, so moving a line changes the format. Runs of fields go through byCode, and
// renderSettings is the shared start of both renderers' records. The table at the end ties class
// names to these functions, and renderingClasses hands it out.
void sun(GroupIo& g) {
    g.subclass("AcDbSun");
    g.bl(90, 1);
    g.b(290);
    g.color(63);
    g.bd(40);
    g.b(291);
    g.bl(91);
    g.bl(92);
    g.b(292);
    g.bl(70);
    g.bs(71);
    g.rc(280);
}

void light(GroupIo& g) {
    g.subclass("AcDbLight");
    g.bl(90, 1);
    g.text(1);
    g.bl(70);
    g.b(290);
    g.color(63);
    g.b(291);
    g.bd(40);
    g.point(10);
    g.point(11);
    g.bl(72);
    g.b(292);
    for (int code : {41, 42, 50, 51})
        g.bd(code);
    g.b(293);
    g.bl(73);
    g.bs(91);
    g.rc(280);
}

void sectionObject(GroupIo& g) {
    g.subclass("AcDbSection");
    g.bl(90);
    g.bl(91);
    g.text(1);
    g.point(10);
    g.bd(40);
    g.bd(41);
    g.bs(70);
    g.color(62);
    // The count is exchanged while the argument is evaluated, so group 92 comes before the first
    // of its points.
    g.repeat(g.bl(92), [&] { g.point(11); });
    g.repeat(g.bl(93), [&] { g.point(12); });
    g.id(HardOwner, 360);
}

void sectionManager(GroupIo& g) {
    g.subclass("AcDbSectionManager");
    g.b(70);
    g.ids(SoftPointer, 330, g.bs(90));
}

/// Fields whose group code tells how they are stored.
void byCode(GroupIo& g, GroupIo::Codes codes) {
    // Code 370, like 90, falls to the default and is a long. A short under 71 or a colour under 62
    // would come out wrong here, so such fields need their own calls.
    for (int code : codes) {
        switch (code) {
        case 1: g.text(code); break;
        case 40: g.bd(code); break;
        case 70: g.bs(code); break;
        case 290: g.b(code); break;
        default: g.bl(code);
        }
    }
}

void sectionGeometry(GroupIo& g) {
    g.mark(2, "SectionGeometrySettings");
    byCode(g, {90, 91, 92});
    g.color(62);
    g.text(8);
    g.text(6);
    byCode(g, {40, 1, 370});
    // Not byCode, which would take 71 and 72 as longs.
    for (int code : {70, 71, 72})
        g.bs(code);
    g.text(2);
    for (int code : {41, 42, 43})
        g.bd(code);
    g.mark(3, "SectionGeometrySettingsEnd");
}

void sectionSettings(GroupIo& g) {
    g.subclass("AcDbSectionSettings");
    g.bl(90);
    g.repeat(g.bl(91), [&] {
        g.mark(1, "SectionTypeSettings");
        byCode(g, {90, 91});
        g.ids(SoftPointer, 330, g.bl(92));
        g.id(SoftPointer, 331);
        g.text(1);
        // Each type has its own count of geometry settings, which may be zero.
        g.repeat(g.bl(93), [&] { sectionGeometry(g); });
        g.mark(3, "SectionTypeSettingsEnd");
    });
}

void renderSettings(GroupIo& g, const char* subclass) {
    g.subclass("AcDbRenderSettings");
    // Codes repeat here, so only their position tells these fields apart.
    byCode(g, {90, 1, 290, 290, 290, 290, 1, 1, 90});
    g.subclass(subclass);
    g.bl(90);
}

void rapidSettings(GroupIo& g) {
    renderSettings(g, "AcDbRapidRTRenderSettings");
    // Here 70 is a long, while byCode would take it as a short.
    for (int code : {70, 90, 90, 70, 70})
        g.bl(code);
    byCode(g, {40, 40, 290});
}

void rayTracerSettings(GroupIo& g) {
    renderSettings(g, "AcDbMentalRayRenderSettings");
    byCode(g, {90, 90, 70, 40, 40, 40, 40, 40, 40}); // sampling
    byCode(g, {70, 290, 290, 90, 90, 90});           // shadows and rays
    byCode(g, {290, 90, 290, 40, 90, 90, 90, 90});   // photons
    byCode(g, {290, 90, 290, 290, 290, 40, 40, 40}); // final gathering
    byCode(g, {70, 70, 40, 70, 70, 290, 1});         // diagnostics
    byCode(g, {90, 70, 90, 290, 40});                // tiles, memory, energy
}

void renderTarget(GroupIo& g) {
    byCode(g, {90, 90, 90, 290, 1, 90, 90, 290, 290});
}

void renderEntry(GroupIo& g) {
    constexpr int kPartsOfATime = 7;
    byCode(g, {90, 1, 1, 1, 90, 90});
    // Two times of seven parts each make 14 shorts, all under code 70.
    g.repeat(2 * kPartsOfATime, [&] { g.bs(70); });
    byCode(g, {40, 90, 90, 90, 90, 90});
}

// The two entries marked Values are those whose functions name no subclass.
constexpr Description kClasses[] = {
    {"SUN", sun},
    {"LIGHT", light},
    {"SECTIONOBJECT", sectionObject},
    {"SECTION_MANAGER", sectionManager},
    {"SECTION_SETTINGS", sectionSettings},
    {"RAPIDRTRENDERSETTINGS", rapidSettings},
    {"MENTALRAYRENDERSETTINGS", rayTracerSettings},
    {"RENDERGLOBAL", renderTarget, Description::Values},
    {"RENDERENTRY", renderEntry, Description::Values},
};

} // namespace

OdSpan<const Description> renderingClasses() {
    return kClasses;
}

} // namespace dwg
