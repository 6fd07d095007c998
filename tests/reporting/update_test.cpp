/*
 * Runs the whole update path against a local web server: the controller asks for a version file,
 * fetches the installer that it names, checks the publisher's signature and offers the update in a
 * dialog. Updates stores the server's addresses and a newly made public key in the settings; a
 * test then changes the server's answers, calls checkForUpdate and waits, since the answers come
 * through the event loop. The outcome is read from the dialog, the log, the files in the update
 * folder and the program left to run after the exit.
 */
#include "core/mainwindow/main_window.h"
#include "core/reporting/update_controller.h"
#include "core/reporting/update_dialog.h"
#include "core/services/iq_console.h"
#include "core/services/product.h"
#include "core/services/settings.h"
#include "tests/core_support/application_test.h"
#include "tests/reporting/web_server.h"

#include <QApplication>
#include <QCryptographicHash>
#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>
#include <QTimer>
#include <QToolButton>

#include <openssl/evp.h>

namespace {

/// A publisher, who signs installers.
class Publisher {
public:
    ~Publisher() { EVP_PKEY_free(m_key); }

    QByteArray publicKey() const {
        // A raw Ed25519 key has 32 bytes. OpenSSL writes straight into the array, so it needs its
        // full size beforehand.
        QByteArray bytes(32, 0);
        size_t size = 32;
        EXPECT_EQ(EVP_PKEY_get_raw_public_key(m_key, reinterpret_cast<uchar*>(bytes.data()), &size), 1);
        return bytes;
    }
    QByteArray sign(const QByteArray& program, int version) const {
        // The signature covers three lines, not the program itself: the product's name, the
        // version number and the SHA-256 of the program in hex. As the version is part of the
        // text, a signature made for 903 does not fit 904.
        const QByteArray text = QByteArray(Product::name) + '\n' + QByteArray::number(version) + '\n' +
                                QCryptographicHash::hash(program, QCryptographicHash::Sha256).toHex() + '\n';
        QByteArray signature(64, 0);
        size_t size = 64;
        EVP_MD_CTX* context = EVP_MD_CTX_new();
        // No digest is named, because Ed25519 does its own hashing and OpenSSL refuses one here.
        EXPECT_EQ(EVP_DigestSignInit(context, nullptr, nullptr, nullptr, m_key), 1);
        EXPECT_EQ(EVP_DigestSign(context, reinterpret_cast<uchar*>(signature.data()), &size,
                                 reinterpret_cast<const uchar*>(text.constData()), size_t(text.size())),
                  1);
        EVP_MD_CTX_free(context);
        // The 64 bytes of the signature follow the program directly, so what the server hands out
        // is one file with the signature at its end.
        return program + signature;
    }

private:
    // Each Publisher makes a key of its own, so a second one signs with a key that the settings do
    // not know.
    EVP_PKEY* m_key = EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519");
};

// Leaves the number of its arguments in the home, which shows that it ran and how. The exit at the
// end keeps the shell from reading the signature behind it as commands.
const QByteArray kProgram = "#!/bin/sh\necho \"$# arguments\" > \"$HOME/ran\"\nexit\n";

struct Updates : ApplicationTest {
    // The members, and with them the controller, are built before this body runs. The settings
    // written here therefore count only if they are read at checkForUpdate and not when the
    // controller is built.
    Updates() {
        WfSettings settings;
        settings.setValue("Addresses/update_en", server.address("/version"));
        settings.setValue("Addresses/update_zh", server.address("/version"));
        settings.setValue("Update/publisherKey", publisher.publicKey().toBase64());
        server.answers["/version"] = webAnswer(versionFile("/setup.run"));
        server.answers["/setup.run"] = webAnswer(publisher.sign(kProgram, 904));
    }

    QByteArray versionFile(const QString& installer, bool isForced = false) const {
        // An installer that starts with a slash is a path on the test server; anything else, such
        // as a file address, goes into the version file unchanged.
        return QJsonDocument(QJsonObject{{"latestVersion", "9.4"},
                                         {"forceUpdate", isForced},
                                         {"URL", installer.startsWith('/') ? server.address(installer) : installer},
                                         {"Log", "news"}})
            .toJson();
    }
    /// Looks for an update, and runs until the dialog has been answered with the button of this name.
    void checkAndPress(const QString& button) {
        bool isAnswered = false;
        // Has to be in place before the check starts, as it is what presses the button once the
        // offer opens.
        const AtNextDialog user([&](QDialog& dialog) {
            isAnswered = true;
            dialog.findChild<QToolButton*>(button)->click();
        });
        controller->checkForUpdate();
        EXPECT_TRUE(waitFor([&] { return isAnswered; }));
    }
    static QByteArray log() {
        QFile file(WfAutoUpdater::updateFolder() + "/AutoUpdater.log");
        // A log that does not exist yet reads as empty, so callers can take its size or search it
        // without a check.
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }
    static QStringList files() {
        return QDir(WfAutoUpdater::updateFolder()).entryList(QDir::Files | QDir::Hidden, QDir::Name);
    }

    WebServer server;
    const Publisher publisher;
    // Held by pointer, so that a test can end the controller early, as the end of the program
    // would, or replace it as a new start would. As the last member it is destroyed before the
    // server.
    std::unique_ptr<WfBackgroundThreadController> controller = std::make_unique<WfBackgroundThreadController>(false);
};

TEST_F(Updates, ADeclinedInstallerIsOfferedAgainAndAnAcceptedOneIsLeftToRunAfterTheExit) {
    mainWindow().show();
    checkAndPress("btnDelay");
    EXPECT_EQ(getIqApplication()->programToRunAfterExit(), QString());

    // A new controller plays the next start of the program. It asks for the version again but
    // offers the installer that is already in the folder, hence two requests for the one and a
    // single request for the other.
    controller = std::make_unique<WfBackgroundThreadController>(false);
    checkAndPress("btnNow");
    EXPECT_EQ(server.count("/version"), 2);
    EXPECT_EQ(server.count("/setup.run"), 1);
    EXPECT_TRUE(waitFor([&] { return !mainWindow().isVisible(); }));

    controller.reset();
    const QString installer = getIqApplication()->programToRunAfterExit();
    EXPECT_EQ(installer, WfAutoUpdater::updateFolder() + "/setup.run");
    EXPECT_EQ(QProcess::execute(installer, {}), 0);
    EXPECT_EQ(home.read("ran"), "0 arguments\n");
}

TEST_F(Updates, AnInstallerThatChangesBeforeTheExitDoesNotRun) {
    checkAndPress("btnNow");
    QFile installer(getIqApplication()->programToRunAfterExit());
    // Nine bytes are replaced in place, which turns "sh" into "ba". The length and the signature
    // at the end stay as they were, so only a new look at the content can notice the change.
    ASSERT_TRUE(installer.open(QIODevice::ReadWrite) && installer.write("#!/bin/ba"));
    installer.close();
    // The accepted installer is checked again when the controller ends. As it no longer fits, it
    // is taken back as the program to run, and the folder is cleared down to the log.
    controller.reset();
    EXPECT_EQ(getIqApplication()->programToRunAfterExit(), QString());
    EXPECT_EQ(files(), QStringList("AutoUpdater.log"));
}

TEST_F(Updates, AForcedUpdateLeavesOneButtonAndEndsTheProgramEvenWhenDismissed) {
    server.answers["/version"] = webAnswer(versionFile("/setup.run", true));
    mainWindow().show();
    const AtNextDialog user([](QDialog& dialog) {
        EXPECT_FALSE(dialog.findChild<QToolButton*>("btnDelay")->isVisible());
        EXPECT_TRUE(dialog.findChild<QToolButton*>("btnNow")->isVisible());
        dialog.reject();
    });
    controller->checkForUpdate();
    EXPECT_TRUE(waitFor([&] { return !mainWindow().isVisible(); }));
    // Dismissing a forced update closes the main window but is no consent, so no installer is left
    // to run.
    EXPECT_EQ(getIqApplication()->programToRunAfterExit(), QString());
}

TEST_F(Updates, TheOfferWaitsForOtherDialogsAndCommands) {
    QDialog other(&mainWindow());
    other.open();
    controller->checkForUpdate();
    // Once the version file is there, the offer is due. The round of events after it gives the
    // offer a chance to open over the other dialog, which it must not take.
    ASSERT_TRUE(waitFor([&] { return files().contains("version.txt"); }));
    QCoreApplication::processEvents();
    EXPECT_EQ(QApplication::activeModalWidget(), &other);

    // A command that waits for a text; the offer comes when it has ended.
    QTimer::singleShot(0, &other, [&] {
        other.close();
        // During this half second the other dialog is closed and only the command is still
        // waiting, so an offer that opened now would have overlooked the command.
        QTimer::singleShot(500, &other, [] {
            EXPECT_FALSE(QApplication::activeModalWidget());
            getIqConsole()->abortCommand();
        });
    });
    getIqConsole()->executeCommand("setvar");
    bool isOffered = false;
    const AtNextDialog user([&](QDialog& dialog) {
        isOffered = true;
        dialog.reject();
    });
    EXPECT_TRUE(waitFor([&] { return isOffered; }));
}

TEST_F(Updates, ARedirectIsFollowed) {
    // webAnswer puts extra headers in as they stand, so the line brings its own line end.
    const QByteArray location = "Location: " + server.address("/setup.run").toUtf8() + "\r\n";
    server.answers["/old"] = webAnswer("moved", "302 Found", location);
    server.answers["/version"] = webAnswer(versionFile("/old"));
    checkAndPress("btnDelay");
}

TEST_F(Updates, ABadServerLeadsToNothing) {
    const QByteArray good = publisher.sign(kProgram, 904);
    QByteArray changed = good;
    // Byte 20 is the "r" of "arguments" inside the program. The length stays the same, and only
    // the hash no longer fits.
    changed[20] = '!';
    QByteArray cut = webAnswer(good);
    // The length in the header was counted before the cut, so it promises 20 bytes more than
    // arrive before the connection closes.
    cut.chop(20);
    const QByteArray version = webAnswer(versionFile("/setup.run"));
    // Where the installer is left empty, the check should fail before it gets that far. The body
    // of spaces has 1048577 bytes, one more than 1 MiB. The three billion bytes are only announced
    // and two are sent, so that size must be refused by its header.
    const struct {
        const char* name;
        QByteArray version;
        QByteArray installer;
        const char* logged;
    } cases[] = {
        {"no version file", webAnswer("sorry", "404 Not Found"), {}, "Not Found"},
        {"a page in its place", webAnswer("<html></html>"), {}, "html length = 13"},
        {"a version file without end", webAnswer(QByteArray((1 << 20) + 1, ' ')), {}, "too large"},
        {"nothing in it", webAnswer({}, "204 No Content"), {}, "status 204"},
        {"the same version", webAnswer(R"({"latestVersion": "9.3"})"), {}, "no newer version"},
        {"a local file", webAnswer(versionFile("file:///etc/passwd")), {}, "no web address"},
        {"a redirect to a local file", version, webAnswer({}, "302 Found", "Location: file:///etc/passwd\r\n"),
         "failed"},
        {"no installer", version, webAnswer("sorry", "404 Not Found"), "Not Found"},
        {"a cut installer", version, cut, "download failed"},
        {"more than an installer may have", version, "HTTP/1.1 200 OK\r\nContent-Length: 3000000000\r\n\r\n#!",
         "too large"},
        {"a changed byte", version, webAnswer(changed), "failed verification"},
        {"another's signature", version, webAnswer(Publisher().sign(kProgram, 904)), "failed verification"},
        {"the signature of another version", version, webAnswer(publisher.sign(kProgram, 903)), "failed verification"},
        {"no signature", version, webAnswer(kProgram), "failed verification"},
        {"an empty installer", version, webAnswer({}), "failed verification"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        server.answers = {{"/version", row.version}, {"/setup.run", row.installer}};
        // The log grows from row to row. Without this mark, the "failed verification" of one row
        // would also satisfy the next.
        const int before = log().size();
        // The same controller serves all rows, so a failed check must leave it able to start
        // another.
        controller->checkForUpdate();
        EXPECT_TRUE(waitFor([&] { return log().mid(before).contains(row.logged); })) << log().mid(before).constData();
        EXPECT_EQ(files(), QStringList("AutoUpdater.log"));
        EXPECT_FALSE(QApplication::activeModalWidget());
    }
}

TEST_F(Updates, AnEndInTheMiddleOfADownloadLeavesNothingBehind) {
    server.answers.remove("/setup.run"); // taken, and never answered
    controller->checkForUpdate();
    // Waits until the server has the request, so that the controller's end falls into the download
    // and not before it.
    ASSERT_TRUE(waitFor([&] { return server.count("/setup.run") == 1; }));
    EXPECT_TRUE(files().contains("setup.run.tmp"));
    controller.reset();
    EXPECT_EQ(files(), QStringList("AutoUpdater.log"));
}

TEST_F(Updates, WithoutAddressOrKeyNobodyIsAsked) {
    WfSettings().remove("Update/publisherKey");
    controller->checkForUpdate();
    // The refusal is in the log as soon as checkForUpdate returns; no events have to run first.
    EXPECT_TRUE(log().contains("publisher's key"));
    WfSettings().remove("Addresses");
    const QByteArray before = log();
    controller->checkForUpdate();
    EXPECT_EQ(log(), before);
    // Lets a request that was sent by mistake reach the server, so that the empty list means
    // something.
    QCoreApplication::processEvents();
    EXPECT_TRUE(server.requests.isEmpty());
}

TEST_F(Updates, NotesShowNoFilesOfThisComputer) {
    QImage red(40, 40, QImage::Format_RGB32);
    red.fill(Qt::red);
    ASSERT_TRUE(red.save(home.path("red.png")));
    WfUpdateDialog dialog(nullptr);
    // The picture exists and can be read, and it is named once as a plain path and once as a file
    // address. A single red pixel below would show that one of them was loaded.
    dialog.setReleaseNotes(QString("<b>New</b><img src='%1'><img src='file://%1'>").arg(home.path("red.png")));
    const QImage picture = dialog.grab().toImage().convertToFormat(QImage::Format_RGB32);
    for (int y = 0; y < picture.height(); ++y) {
        for (int x = 0; x < picture.width(); ++x)
            ASSERT_NE(picture.pixelColor(x, y), QColor(Qt::red)) << x << ", " << y;
    }
}

} // namespace
