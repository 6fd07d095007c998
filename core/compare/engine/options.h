#pragma once

#include <QJsonObject>
#include <QString>

#include <bitset>
#include <vector>

/// What a comparison takes into account: 314 flags, each known by its key in the options file, such as "CmpLn_Color".
///
/// A family of flags belongs to one kind of entity, or to a few. Its key ("CmpLn") is that of its master flag, which
/// switches the whole kind; the other keys append an underscore and a suffix.
class WfDiffOptions {
public:
    static constexpr size_t kCount = 314;

    struct Flag {
        QString key;
        bool isOnByDefault = false;
    };
    /// All of them, in their fixed order; a position in this list is what names a flag below.
    static const std::vector<Flag>& flags();
    /// -1 for an unknown key.
    static int find(const QString& key);
    /// The flag of a family with this suffix, else -1: ("CmpLn", "Color"). An empty suffix is the master flag.
    static int find(const QString& family, const QString& suffix);

    /// With the defaults.
    WfDiffOptions();

    bool isOn(int flag) const { return m_on.test(size_t(flag)); }
    /// Unknown keys are off.
    bool isOn(const QString& key) const;
    void set(int flag, bool on) { m_on.set(size_t(flag), on); }
    void set(const QString& key, bool on);

    /// One boolean for each key.
    QJsonObject toJson() const;
    /// What is missing or no boolean becomes false.
    static WfDiffOptions fromJson(const QJsonObject& object);

    /// The contents of the file "DiffViewOptions.dat".
    QByteArray toFile() const;
    /// The defaults for what isn't such a file.
    static WfDiffOptions fromFile(const QByteArray& contents);

    bool operator==(const WfDiffOptions& other) const { return m_on == other.m_on; }

private:
    std::bitset<kCount> m_on;
};
