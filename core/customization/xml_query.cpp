/*
 * Finds elements by a path and judges the predicates in it. selectNodes() splits off the first
 * step, tests the children of the node against it, and calls itself with the rest of the path for
 * those that pass. A step hands its predicate to evaluateNodeCondition(), where a Condition reads
 * the whole text on construction, computing as it goes. Text left unread afterwards means a syntax
 * error.
 */
#include "core/customization/xml_query.h"

#include "kit/base/system_services.h"

#include <QCoreApplication>
#include <QRegularExpression>
#include <QVariant>

namespace {

// A stack of values with infix operators. An operator first reads the token to its right and then
// replaces its operands by the result. For "@Name='User'" the attribute's value is pushed, "="
// reads 'User' through a nested readToken(), pops both and pushes true.
class Condition {
public:
    Condition(const QDomElement& element, const QString& predicate) : m_element(element), m_rest(predicate.trimmed()) {
        while (readToken()) {
        }
    }

    int unreadLength() const { return m_rest.size(); }
    // Exactly one value must remain. "@A @B" leaves two, and a lone "=" lacks its operands; both
    // are read to the end, so they are false without a warning.
    bool isTrue() const { return !m_lacksOperand && m_values.size() == 1 && m_values.first().toBool(); }

private:
    /// False at the end, and where no token begins.
    bool readToken() {
        // The \b keeps a word such as "order" from being read as "or". An attribute's name ends at
        // the first other character, so "@my-name" stops at the '-' and is an error.
        static const QRegularExpression kPattern(R"(^(@[A-Za-z0-9_]+|'.*'|".*"|!?=|(not|and|or)\b))");
        const QString token = kPattern.match(m_rest).captured();
        if (token.isEmpty())
            return false;
        m_rest = m_rest.mid(token.size()).trimmed();

        if (token.front() == u'@')
            m_values.append(m_element.attribute(token.mid(1)));
        else if (token.front() == u'\'' || token.front() == u'"')
            m_values.append(token.mid(1, token.size() - 2));
        else if (readToken() || m_rest.isEmpty())
            m_values.append(apply(token));
        else
            return false;
        return !m_rest.isEmpty();
    }

    bool apply(const QString& operation) {
        // The right operand was pushed last, so it has to be popped first.
        const QVariant right = pop();
        if (operation == u"not")
            return !right.toBool();
        const QVariant left = pop();
        // A text counts as false when it is empty, "0" or "false", by QVariant's rule, so a bare
        // "@Name" can serve as a condition.
        if (operation == u"and")
            return left.toBool() && right.toBool();
        if (operation == u"or")
            return left.toBool() || right.toBool();
        return (left.toString() == right.toString()) == (operation == u"=");
    }

    QVariant pop() {
        // Remembered for good, since the empty value returned instead could still yield true, as
        // in "not" with nothing after it.
        m_lacksOperand |= m_values.isEmpty();
        return m_values.isEmpty() ? QVariant() : m_values.takeLast();
    }

    QDomElement m_element;
    QString m_rest;
    QVariantList m_values;
    bool m_lacksOperand = false;
};

struct Step {
    QString name;
    QString predicate;

    explicit Step(const QString& text) : name(text.section(u'[', 0, 0).trimmed()), predicate(text.section(u'[', 1)) {
        // Cuts at the last ']', so that a quoted text may contain brackets.
        if (const int end = predicate.lastIndexOf(u']'); end >= 0)
            predicate.truncate(end);
        predicate = predicate.trimmed();
    }

    bool selects(const QDomElement& element) const {
        const bool isNamed = name.contains(u'*')
                                 ? QRegExp(name, Qt::CaseSensitive, QRegExp::Wildcard).exactMatch(element.tagName())
                                 : element.tagName() == name;
        return isNamed && evaluateNodeCondition(element, predicate);
    }
};

} // namespace

QList<QDomElement> selectNodes(const QDomNode& node, const QString& path, bool firstOnly) {
    // The split takes no notice of quotes, so a predicate must not contain a '/'.
    const Step step(path.section(u'/', 0, 0));
    const QString rest = path.trimmed().section(u'/', 1);
    QList<QDomElement> found;
    for (QDomElement child = node.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (!step.selects(child))
            continue;
        found += rest.isEmpty() ? QList<QDomElement>{child} : selectNodes(child, rest, firstOnly);
        // A child that passes its step but holds no match further down doesn't end the search; its
        // next sibling is tried.
        if (firstOnly && !found.isEmpty())
            break;
    }
    return found;
}

QDomElement selectSingleNode(const QDomNode& node, const QString& path) {
    return selectNodes(node, path, true).value(0);
}

bool evaluateNodeCondition(const QDomElement& element, const QString& predicate) {
    if (element.isNull() || predicate.isEmpty())
        return !element.isNull();
    const Condition condition(element, predicate);
    if (condition.unreadLength() == 0)
        return condition.isTrue();
    // Counts from 0 to where reading stopped: "@A ? 1" has 6 characters, "? 1" is left unread, so
    // the position is 3.
    const QString position = QString::number(predicate.size() - condition.unreadLength());
    odSystemServices()->warning(
        "", QCoreApplication::translate("WfCustomization", "语法错误：\"%1\"，位置 %2").arg(predicate, position));
    return false;
}
