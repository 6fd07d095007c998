#pragma once

#include "core/services/product.h"

#include <QSettings>

/// The user's settings, optionally inside a group. Letter case matters in keys. Changes are written when the object
/// dies, so keep one for a batch of them.
class WfSettings : public QSettings {
public:
    explicit WfSettings(const QString& group = {}) : QSettings(Product::organization, Product::name) {
        beginGroup(group);
    }
};
