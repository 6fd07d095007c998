/*
 * Starts and stops the program for each test and offers shortcuts for adding drawings and measured
 * items. AtNextDialog polls with a timer, because a modal dialog blocks the test's own code while
 * its event loop still delivers timer events.
 */
#include "tests/core_support/application_test.h"

#include "core/host/host_services.h"
#include "core/quantity/model/item_types.h"
#include "core/services/command_line_arguments.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view_system.h"
#include "kit/db/database.h"
#include "tests/core_support/hand.h"

#include <QApplication>
#include <QtCore/qtestsupport_core.h>

ApplicationTest::ApplicationTest() : m_program(std::in_place, CommandLineArguments()) {}

void ApplicationTest::restart(const std::function<void()>& meanwhile) {
    // The old program must be gone before `meanwhile` runs and before a new one starts. The home
    // is a separate member and stays.
    m_program.reset();
    meanwhile();
    m_program.emplace(CommandLineArguments());
}

OdDbDatabase* ApplicationTest::addDrawing(const QString& path) {
    const OdDbDatabasePtr database = getHostServices()->createDatabase();
    console().addDatabase(database, path);
    // The local reference ends here, so the pointer is good only while something else, such as the
    // console, holds the database.
    return database;
}

WfQuantityDetailTable& ApplicationTest::table() {
    return *getIqQuantityTableSystem()->currentDetailTable();
}

WfQuantityDetailItem* ApplicationTest::addItem(int type, const std::function<void(WfQuantityDetailItem&)>& fill) {
    std::unique_ptr<WfQuantityDetailItem> item = table().createItem(type);
    table().prepareItem(item.get(), viewOf(console().currentDatabase()));
    if (fill)
        fill(*item);
    return table().addItem(std::move(item));
}

WfQuantityDetailItem* ApplicationTest::addLength(const OdGePoint3d& from, const OdGePoint3d& to) {
    return addItem(WfItemType::length, [&](WfQuantityDetailItem& item) {
        item.createSubItem(WfItemType::length)->setCurve(OdGeLineSeg3d(from, to));
    });
}

AtNextDialog::AtNextDialog(std::function<void(QDialog&)> act) : m_act(std::move(act)) {
    startTimer(1);
}

AtNextDialog::~AtNextDialog() {
    EXPECT_FALSE(m_act) << "the expected dialog did not open";
}

void AtNextDialog::timerEvent(QTimerEvent* event) {
    auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
    if (!dialog || Hand::isBusy())
        return;
    killTimer(event->timerId());
    // Emptied before the call, so the act runs once and the destructor knows that the dialog came.
    std::exchange(m_act, nullptr)(*dialog);
}

// Waits up to 60 seconds.
bool waitFor(const std::function<bool()>& condition) {
    return QTest::qWaitFor(condition, 60'000);
}
