/*
 * Feeds typed answers to the input requests of a command context and compares what comes back with
 * one expected string. Tests pass lambdas and cases to check, which reloads the shared stream,
 * runs the request through outcome and puts the printed messages before the value or the kind of
 * exception. Context and database live as long as one test, so a case can depend on the last
 * point, selection or header setting that an earlier case has left.
 */
#include "kit/db/host_services.h"
#include "kit/db/records/curves.h"
#include "kit/ed/ex_command_context.h"
#include "kit/ed/string_io.h"

#include <gtest/gtest.h>

using namespace OdEd;

namespace {

class RecordingIO : public ExStringIO {
public:
    // The "; " after each message lets an expected string show how many were printed, and in which
    // order.
    void putString(const QString& text) override { messages += text.toStdString() + "; "; }
    std::string messages;
};

class Requests : public testing::Test {
protected:
    using Request = std::function<QString(OdDbUserIO&)>;
    struct Case {
        QString answers;
        const char* outcome;
    };

    /// The messages that the request prints, then its value or how it ended.
    void check(const Request& request, std::initializer_list<Case> cases) {
        for (const Case& entry : cases) {
            // setText replaces what the previous case left unread, so leftover answers can't leak
            // into the next one.
            io->setText(entry.answers);
            io->messages.clear();
            const std::string value = outcome(request).toStdString();
            EXPECT_EQ(io->messages + value, entry.outcome) << entry.answers.toStdString();
        }
    }

    // Exceptions are how a request reports anything but a plain value, so each becomes a word that
    // a case can name. Running out of text ends as "cancel", as the empty answers in Keywords
    // show.
    QString outcome(const Request& request) {
        try {
            return request(context->userIO());
        } catch (const OdEdKeyword& chosen) {
            return QStringLiteral("keyword %1 %2").arg(chosen.keywordIndex()).arg(chosen.keyword());
        } catch (const OdEdOtherInput& other) {
            return "other " + other.string();
        } catch (const OdEdEmptyInput&) {
            return "empty";
        } catch (const OdEdCancel&) {
            return "cancel";
        }
    }

    static QString text(const OdGePoint3d& p) { return QStringLiteral("%1 %2 %3").arg(p.x).arg(p.y).arg(p.z); }

    // The order of these members matters: the database is made by services and the context takes
    // io and database. Destruction runs the other way round, so services goes last.
    OdStaticRxObject<OdDbHostAppServices> services;
    OdDbDatabasePtr database = services.createDatabase();
    OdSmartPtr<RecordingIO> io = odCreate<RecordingIO>();
    OdSmartPtr<ExDbCommandContext> context = odCreate<ExDbCommandContext>(io, database);
};

TEST_F(Requests, Keywords) {
    // With the default -1 an empty answer returns -1 in spite of kInpThrowEmpty. A wrong word
    // costs one message and the next word is tried.
    check([](auto& io) { return QString::number(io.getKeyword("", "Yes No", -1, kInpThrowEmpty)); },
          {{"n", "1"}, {"^J", "-1"}, {"maybe y", "Invalid option keyword.; 0"}, {"", "cancel"}});
    check([](auto& io) { return QString::number(io.getKeyword("", "Yes No", 0, kInpThrowOther)); },
          {{"maybe", "other maybe"}});
}

TEST_F(Requests, Numbers) {
    // Leading digits are enough for a number, and text without them counts as 0. "abc" is no
    // abbreviation of All, but "a" is. Too large a value is held at the greatest 32-bit integer.
    check([](auto& io) { return QString::number(io.getInt("", 0, 5, "All")); }, {{"7abc", "7"},
                                                                                 {"abc", "0"},
                                                                                 {"-12", "-12"},
                                                                                 {"^J", "5"},
                                                                                 {"a", "keyword 0 All"},
                                                                                 {"99999999999", "2147483647"}});
    // kInpThrowEmpty wins over the default 5 unless kInpEmptyIsDefault is set too.
    check([](auto& io) { return QString::number(io.getInt("", kInpThrowEmpty, 5)); }, {{"^J", "empty"}});
    check([](auto& io) { return QString::number(io.getInt("", kInpThrowEmpty | kInpEmptyIsDefault, 5)); },
          {{"^J", "5"}});
    // "1,5" isn't read as a decimal fraction, and "nan" is refused although number parsers
    // commonly take it.
    check([](auto& io) { return QString::number(io.getReal("", 0, 2)); },
          {{"1e3", "1000"}, {"1,5 1.5", "Requires numeric value.; 1.5"}, {"nan ^J", "Requires numeric value.; 2"}});
}

TEST_F(Requests, Texts) {
    // The default "*" is itself a keyword, so an empty answer ends as keyword 1 and not as text.
    // Quotes don't keep "?" from being taken as a keyword, and a lone quote stays as it is.
    check([](auto& io) { return io.getString("", 0, "*", "? *"); },
          {{"\"a b\" c", "a b"}, {"\"", "\""}, {"^J", "keyword 1 *"}, {"\"?\"", "keyword 0 ?"}});
    // Here the answer runs to the end of its line. Doubled quotes around it come off as well, and
    // a pair with nothing inside counts as empty.
    check([](auto& io) { return io.getString("", kGstAllowSpaces | kInpThrowEmpty); },
          {{"a b\nc", "a b"}, {"\"\"abc\"\"", "abc"}, {"\"\"", "empty"}});
}

TEST_F(Requests, Colors) {
    // The top byte of the result tells the kind: c3 for an index, c2 for three components, c0 for
    // bylayer, c1 for byblock. So 1,2,255 gives c2 01 02 ff. Indexes run from 1 to 255, hence 0
    // and 256 are refused.
    check([](auto& io) { return QString::number(io.getColor("", kInpThrowOther).color(), 16); },
          {{"Blue", "c3000005"},
           {"255", "c30000ff"},
           {"1,2,255", "c20102ff"},
           {"bylayer", "c0000000"},
           {"ByBlock", "c1000000"},
           {"256", "other 256"},
           {"0", "other 0"},
           {"1,2", "other 1,2"},
           {"1,2,3,4", "other 1,2,3,4"}});
}

TEST_F(Requests, Points) {
    // A missing third coordinate is 0 and a fourth is dropped. 1'6" is 12 + 6 = 18. Without a
    // default an empty answer is passed over silently, while each of the four malformed words
    // costs a message.
    check([](auto& io) { return text(io.getPoint("")); },
          {{"12,5", "12 5 0"},
           {"1,2,3,4", "1 2 3"},
           {"1'6\",2", "18 2 0"},
           {"^J 1,1", "1 1 0"},
           {"12 1,abc (1,2) ,1 3,4", "Invalid point.; Invalid point.; Invalid point.; Invalid point.; 3 4 0"}});
    // The missing third coordinate now comes from the default point: 1,2 becomes 1 2 9.
    check([](auto& io) { return text(io.getPoint("", 0, OdGePoint3d(7, 8, 9), "Close")); },
          {{"1,2", "1 2 9"}, {"^J", "7 8 9"}, {"x c", "Point or option keyword required.; keyword 0 Close"}});
    check([](auto& io) { return text(io.getPoint("", kInpThrowEmpty | kInpThrowOther, OdGePoint3d())); },
          {{"^J", "empty"}, {"2x", "other 2x"}});

    // From here on points outside the drawing limits are refused: 13,1 is, while 12,9 passes.
    // kGptNoLimCheck lifts this for a single request.
    database->editHeader()->model.limcheck = true;
    check([](auto& io) { return text(io.getPoint("")); }, {{"13,1 12,9", "Error: Out of limits; 12 9 0"}});
    check([](auto& io) { return text(io.getPoint("", kGptNoLimCheck)); }, {{"13,1", "13 1 0"}});
    EXPECT_EQ(context->getLASTPOINT(), OdGePoint3d(13, 1, 0));
}

TEST_F(Requests, DistancesAndAngles) {
    // A distance may also be given by two points: from 1,1 to 4,5 is 3 across and 4 up, which
    // makes 5.
    check([](auto& io) { return QString::number(io.getDist("", 0, 9, "Undo")); },
          {{"2.5", "2.5"},
           {"^J", "9"},
           {"u", "keyword 0 Undo"},
           {"x 1", "Requires a numeric distance or a point.; 1"},
           {"1,1 4,5", "5"}});
    // This measures from 4,5, the last point of the check above: 4,15 lies 10 away. Moving or
    // reordering these checks changes the result.
    check([](auto& io) { return QString::number(io.getDist("", kInpFromLastPoint)); }, {{"4,15", "10"}});
    check([](auto& io) { return QString::number(odToDegrees(io.getAngle(""))); }, {{"45", "45"}, {"1,1 1,0", "270"}});

    // The base angle counts only with kGanOrientation: 45 + 90 = 135.
    database->editHeader()->vars.angbase = OdPI2;
    check([](auto& io) { return QString::number(odToDegrees(io.getAngle("", kGanOrientation))); }, {{"45", "135"}});
}

TEST_F(Requests, SelectionByHandles) {
    // Returns the handle in hexadecimal, the form in which the answers name an entity.
    const auto addLine = [&](OdDbObjectId space) {
        return QString::number(database->appendEntity(space, LineData()).handle(), 16);
    };
    const QString a = addLine(database->getModelSpaceId());
    const QString b = addLine(database->getModelSpaceId());
    const QString onPaper = addLine(database->getPaperSpaceId());
    const Request count = [](auto& io) { return QString::number(io.select()->numEntities()); };
    // The list names both lines, but a is already selected, hence one duplicate and a total of 2.
    // In the second case the line on paper exists but isn't in model space, so it is refused like
    // an unknown handle.
    check(count, {{a + " (handent \"" + a + "," + b + "\") ^J", "1 found; 2 found (1 duplicate); 2"},
                  {onPaper + " FFFFF x " + b + " ^J",
                   "*Invalid selection*; *Invalid selection*; *Invalid selection*; 1 found; 1"}});

    // The last request selected just b, and the steps below count on that.
    const OdDbSelectionSetPtr previous = context->previousSelection();
    context->setPickfirst(previous);
    // The first request takes the pickfirst set without reading an answer. That uses it up, so the
    // second finds neither set nor text.
    check(count, {{"", "1 found; 1"}, {"", "cancel"}});
    // Both lines are found, but previous holds only b, so one is removed and none is left.
    // kSelSingle ends the request without a closing ^J.
    check([&](auto& io) { return QString::number(io.select("", kSelRemove | kSelSingle, previous)->numEntities()); },
          {{a + "," + b, "2 found, 1 removed, 0 total; 0"}});
}

} // namespace
