/*
 * Maps the database of a drawing to its comparison. The map holds bare pointers and owns neither,
 * so an entry must be unregistered before its comparison goes.
 */
#pragma once

#include "core/services/iq_rev_system.h"

#include <map>

/// The service "oda.IqRevSystem". It is registered for as long as it lives.
class OdqRevSystem : public QObject, public IqRevSystem {
    Q_OBJECT
    Q_INTERFACES(IqRevSystem)

public:
    OdqRevSystem();
    ~OdqRevSystem() override;

    IqRevDiff* find(const IqView* view) const override;
    bool isCompared(const OdDbDatabase* db) const override { return m_comparisons.count(db) > 0; }
    // A second comparison for the same database replaces the first.
    void registerDiff(OdDbDatabase* db, IqRevDiff* comparison) override { m_comparisons[db] = comparison; }
    void unregisterDiff(OdDbDatabase* db) override { m_comparisons.erase(db); }

private:
    std::map<const OdDbDatabase*, IqRevDiff*> m_comparisons;
};
