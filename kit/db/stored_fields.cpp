/*
 * Recovers the text of a field from the results stored in the drawing. storedFieldText() finds the
 * field through the extension dictionary of its owner, and resultOf() reads the field's raw
 * groups. A field of the kind "_text" is a frame around others: textOfParts() puts the results of
 * its children in place, calling resultOf() again for each reference, one level deeper.
 */
#include "kit/db/stored_fields.h"

#include "kit/db/records/dimensions.h"
#include "kit/db/records/objects.h"
#include "kit/db/xdata.h"

#include <QRegularExpression>

namespace {

// Bounds the recursion, as a field in a file may name itself among its children. Levels 0 to 7 are
// read, and deeper ones give an empty text.
constexpr int kDeepest = 8;

// The groups are read from the proxy record of the field. Null when the id leads to no such
// record.
const OdResBufChain* groupsOf(OdDbObjectId field) {
    const auto* object = field.data<ProxyObjectData>();
    return object ? &object->contents.groups : nullptr;
}

OdString textUnder(const OdResBufChain& groups, int code) {
    const OdResBuf* group = findGroup(groups, code);
    return group ? group->getString() : OdString();
}

/// A format such as "%lu2%pr2" tells the decimals.
OdString formatted(double number, const QString& format) {
    static const QRegularExpression kPrecision("%pr(\\d+)");
    const QRegularExpressionMatch match = kPrecision.match(format);
    // With "%lu2%pr2", 3.14159 becomes "3.14". More than 15 decimals are cut to 15; without a
    // precision the number gets up to 15 significant digits.
    return match.hasMatch() ? QString::number(number, 'f', std::min(match.captured(1).toInt(), 15))
                            : QString::number(number, 'g', 15);
}

/// The value that was cached, for a field without a text of its own.
OdString cachedValue(const OdResBufChain& groups) {
    enum Type { Long = 1, Double = 2, Text = 4 };
    const auto isValue = [](const OdResBuf& group) {
        return group.restype() == 7 && group.getString() == "ACFD_FIELD_VALUE";
    };
    // Codes such as 90 may occur earlier in the field with another meaning, so the search for them
    // begins at this marker. Without the marker the copy is empty, no type is found, and the
    // result is empty.
    const auto start = std::find_if(groups.begin(), groups.end(), isValue);
    const OdResBufChain value(start, groups.end());
    const OdResBuf* type = findGroup(value, 90);
    const auto number = [&](int code) { return findGroup(value, code) ? findGroup(value, code)->getDouble() : 0; };
    switch (type ? type->getInt32() : 0) {
    case Long: return QString::number(int64_t(number(91)));
    // The field's own format stands first, so its precision wins over that of the value when both
    // have one.
    case Double: return formatted(number(140), textUnder(groups, 4) + textUnder(value, 300));
    case Text: return textUnder(value, 1);
    default: return {};
    }
}

OdString resultOf(OdDbObjectId field, int depth);

/// The outer text, with each %<\_FldIdx n>% replaced by what child n came to.
OdString textOfParts(const OdResBufChain& groups, int depth) {
    static const QRegularExpression kPart(R"(%<\\_FldIdx (\d+)>%)");
    OdDbObjectIdArray children;
    QString code;
    // A long text is split over several groups, which are joined in the order of the chain. The
    // children keep their order too, since the references count them from 0.
    for (const OdResBuf& group : groups) {
        if (group.restype() == 360)
            children.push_back(group.getObjectId());
        else if (group.restype() == 2 || group.restype() == 3)
            code += group.getString();
    }
    QString text;
    int copied = 0;
    for (auto matches = kPart.globalMatch(code); matches.hasNext();) {
        const QRegularExpressionMatch match = matches.next();
        const size_t index = match.captured(1).toUInt();
        text += code.midRef(copied, match.capturedStart() - copied);
        // With "5" as the result of child 0, "A %<\_FldIdx 0>% B" becomes "A 5 B". A number beyond
        // the children is replaced by nothing.
        text += index < children.size() ? resultOf(children[index], depth + 1) : OdString();
        copied = match.capturedEnd();
    }
    return text + code.midRef(copied);
}

OdString resultOf(OdDbObjectId field, int depth) {
    const OdResBufChain* groups = depth < kDeepest ? groupsOf(field) : nullptr;
    if (!groups)
        return {};
    if (textUnder(*groups, 1) == "_text")
        return textOfParts(*groups, depth);
    // The stored text comes first, being already formatted; the cached value serves when it is
    // empty.
    const OdString text = textUnder(*groups, 301);
    return text.isEmpty() ? cachedValue(*groups) : text;
}

} // namespace

OdString storedFieldText(const ObjectData& text) {
    if (!text.extra)
        return {};
    const OdDbObjectId fields = findInDictionary(text.extra->extensionDictionary, {"ACAD_FIELD"});
    return resultOf(findInDictionary(fields, {"TEXT"}), 0);
}

OdString labelTextOf(const MLeaderData& leader) {
    // Absent when the leader has no text as its content. Its own text goes before that of the
    // field.
    if (!leader.context.text)
        return {};
    return leader.context.text->text.isEmpty() ? storedFieldText(leader) : leader.context.text->text;
}
