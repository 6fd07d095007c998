#pragma once

#include <QCoreApplication>

#include <vector>

/// The pages of the comparison options, one for each family of entities but the regions.
class WfDiffOptionPages {
    Q_DECLARE_TR_FUNCTIONS(WfDiffOptionPages)

public:
    /// Without a caption it is a gap in its row. The key is the family's, an underscore and `flag`; without one the
    /// property always counts.
    struct Box {
        QString caption;
        const char* flag = nullptr;
    };
    using Row = std::vector<Box>;
    struct Group {
        QString title;
        std::vector<Row> rows;
    };
    struct Page {
        QString title;
        const char* family;
        QString masterCaption;
        std::vector<Group> groups;
    };

    /// In the language of the moment.
    static std::vector<Page> all();

private:
    enum Arrangement { kTall, kShort, kOneRow };
    enum Extra { kThickness = 1, kMaterial = 2 };
    static Group general(Arrangement arrangement, int extras = 0);
};
