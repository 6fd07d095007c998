// From a new selection to the painted property panel. It needs a display, and a HOME that may be written to.

#include "benchmarks/measuring.h"
#include "core/properties/dock/property_panel_widget.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/services/appearance.h"

#include <QApplication>

#include <cstdio>

int main(int argc, char** argv) {
    const QApplication application(argc, argv);
    applyStyleSheet();
    const WfQuantityModel document;
    WfQuantityDetailTable& table = *document.detailTable();
    for (int index = 0; index < 10'000; ++index) {
        std::unique_ptr<WfQuantityDetailItem> item = table.createItem(WfItemType::length);
        table.prepareItem(item.get(), nullptr);
        table.addItem(std::move(item));
    }
    WfPropertyPanelWidget panel(&table);
    panel.show();

    for (const int count : {1, 10'000}) {
        const double time = milliseconds([&] {
            table.setSelectedItems({});
            table.setSelectedItems(table.items().mid(0, count));
            return panel.grab();
        });
        std::printf("%5d items selected: %5.1f ms (target 200)\n", count, time);
    }
}
