#pragma once

#include "kit/ed/base_io.h"
#include "kit/ed/command_context.h"
#include "kit/ed/selection_set.h"

#include <map>

class OdGsModel;
struct OdDbUnitsFormatter;

/// A command context that makes values out of the raw answers of an I/O stream, and asks again after a wrong one.
/// It keeps its drawing alive.
class ExDbCommandContext : public OdDbCommandContext, public OdDbUserIO {
    OD_RX_CLASS(ExDbCommandContext, OdDbCommandContext, "ExDbCommandContext");

    /// `database` may be null.
    ExDbCommandContext(OdEdBaseIO* io, OdDbDatabase* database);
    ~ExDbCommandContext() override;

    OdDbUserIO& userIO() override { return *this; }
    OdDbDatabase* database() const override;
    OdEdBaseIO& baseIO() const { return *m_io; }
    OdRxObjectPtr arbitraryData(const QString& name) const override;
    void setArbitraryData(const QString& name, OdRxObject* object) override;

    // Call the requests through userIO(), which has their default arguments.
    int getKeyword(const QString& prompt, const OdEdKeywords& keywords, int defaultIndex,
                   OdEd::Options options) override;
    int getInt(const QString& prompt, OdEd::Options options, int defaultValue, const OdEdKeywords& keywords) override;
    double getReal(const QString& prompt, OdEd::Options options, double defaultValue,
                   const OdEdKeywords& keywords) override;
    QString getString(const QString& prompt, OdEd::Options options, const QString& defaultValue,
                      const OdEdKeywords& keywords, OdEdStringTracker* tracker) override;
    OdCmColor getColor(const QString& prompt, OdEd::Options options, const OdCmColor& defaultValue,
                       const OdEdKeywords& keywords) override;
    /// Reads the path as text; Enter gives the default file name.
    QString getFilePath(const QString& prompt, OdEd::Options options, const OdEdFileRequest& file,
                        const OdEdKeywords& keywords) override;
    OdGePoint3d getPoint(const QString& prompt, OdEd::Options options, const std::optional<OdGePoint3d>& defaultValue,
                         const OdEdKeywords& keywords, OdEdPointTracker* tracker) override;
    double getAngle(const QString& prompt, OdEd::Options options, double defaultValue, const OdEdKeywords& keywords,
                    OdEdPointTracker* tracker) override;
    double getDist(const QString& prompt, OdEd::Options options, double defaultValue, const OdEdKeywords& keywords,
                   OdEdPointTracker* tracker) override;
    /// Takes the PICKFIRST set, else handles as text until an empty answer. Picking needs a view: override it.
    OdDbSelectionSetPtr select(const QString& prompt, OdEd::Options options, const OdDbSelectionSet* defaultSet,
                               const OdEdKeywords& keywords, OdEdSSetTracker* tracker) override;
    void putString(const QString& text) override { m_io->putString(text); }
    uint32_t getKeyState() const override { return m_io->getKeyState(); }
    OdGePoint3d getLASTPOINT() const override { return m_lastPoint; }
    OdDbSelectionSetPtr pickfirst() const override { return m_pickfirst; }
    void setPickfirst(OdDbSelectionSet* set) override { m_pickfirst = set; }

    // The steps of a selection.

    OdDbSelectionSetPtr previousSelection() const { return m_previousSelection; }
    void setPreviousSelection(OdDbSelectionSet* set) { m_previousSelection = set; }
    /// Raises eNoDatabase.
    virtual OdDbSelectionSetPtr newSelectionSet() const;
    /// Adds the visible entities of the current space that `(handent "1A,2B")` or `1A,2B` names; false for none.
    virtual bool selectByText(const QString& text, OdDbSelectionSet& found) const;
    /// Adds `picked` to `target` or, with kSelRemove, takes it out, and highlights accordingly. Without PICKADD it
    /// replaces what was there. The counts are told to `report`, which like `tracker` may be null.
    virtual void merge(OdDbSelectionSet& target, OdEd::Options options, const OdDbSelectionSet& picked,
                       OdEdSSetTracker* tracker, OdEdUserIO* report);
    virtual bool isPickAdd() const { return true; }
    virtual void highlightMember(const OdDbSelectionSet::Member&, bool /*on*/) {}
    void highlight(const OdDbSelectionSet& set, bool on);

protected:
    /// One of this class's own prompts and complaints in the user's language.
    virtual QString translated(const char* english) const { return english; }
    /// Tells what is wrong with an answer. The request goes on.
    virtual void complain(const QString& text) { putString(text); }
    /// What merge() reports.
    QString countMessage(int found, int changed, int total, bool removing) const;
    /// The model that rubber lines and frames are drawn in; null when there is no view.
    virtual OdGsModel* trackerModel() const { return nullptr; }
    /// The tracker that the options ask for, if any.
    OdSmartPtr<OdEdPointTracker> standardTracker(OdEd::Options options) const;

private:
    struct Measure;

    QString orDefault(const QString& prompt, const char* defaultPrompt) const;
    QString readAnswer(const QString& prompt, OdEd::Options options, OdEdStringTracker* tracker = nullptr);
    template <class Value, class Parse>
    Value getValue(const QString& prompt, OdEd::Options options, const Value& defaultValue,
                   const OdEdKeywords& keywords, const char* complaint, Parse parse);
    void rejectAnswer(const QString& answer, OdEd::Options options, const char* complaint);
    std::optional<OdGePoint3d> readPoint(const QString& prompt, OdEd::Options options,
                                         const std::optional<OdGePoint3d>& defaultValue, const OdEdKeywords& keywords,
                                         OdEdPointTracker* tracker);
    double getMeasure(const QString& prompt, OdEd::Options options, double defaultValue, const OdEdKeywords& keywords,
                      OdEdPointTracker* tracker, const Measure& measure);
    bool isWithinLimits(const OdGePoint3d& point) const;
    OdDbUnitsFormatter formatter() const;

    OdEdBaseIOPtr m_io;
    OdSmartPtr<OdDbDatabase> m_database;
    std::map<QString, OdRxObjectPtr> m_arbitraryData;
    OdGePoint3d m_lastPoint;
    OdDbSelectionSetPtr m_pickfirst;
    OdDbSelectionSetPtr m_previousSelection;
};
