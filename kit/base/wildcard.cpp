#include "kit/base/wildcard.h"

#include <QVector>

#include <algorithm>
#include <vector>

namespace {

/// What one place of a pattern accepts. `?` is the negated set of nothing.
struct Token {
    bool isStar = false;
    bool isNegated = false;
    std::vector<std::pair<uint, uint>> ranges;

    bool accepts(uint character) const {
        const uint forms[] = {character, QChar::toLower(character), QChar::toUpper(character)};
        for (const auto& [first, last] : ranges)
            for (const uint form : forms)
                if (form >= first && form <= last)
                    return !isNegated;
        return isNegated;
    }
};

/// Reads the set that opens at `position` and moves to its closing bracket. Its first member may be a "]".
/// A bracket that is never closed stands for itself.
Token readSet(const QVector<uint>& pattern, int& position) {
    Token set;
    set.isNegated = pattern.value(position + 1) == '~';
    const int first = position + (set.isNegated ? 2 : 1);
    const int close = pattern.indexOf(']', first + 1);
    if (close < 0)
        return {false, false, {{'[', '['}}};
    for (int i = first; i < close; ++i) {
        const uint low = pattern[i];
        if (i + 2 < close && pattern[i + 1] == '-')
            i += 2;
        set.ranges.emplace_back(low, pattern[i]);
    }
    position = close;
    return set;
}

std::vector<Token> readPattern(const QVector<uint>& pattern) {
    std::vector<Token> tokens;
    for (int i = 0; i < pattern.size(); ++i) {
        switch (pattern[i]) {
        case '*': tokens.push_back({true}); break;
        case '?': tokens.push_back({false, true}); break;
        case '[': tokens.push_back(readSet(pattern, i)); break;
        default: tokens.push_back({false, false, {{pattern[i], pattern[i]}}});
        }
    }
    return tokens;
}

} // namespace

bool odWildcardMatch(const QString& text, const QString& pattern) {
    const std::vector<Token> tokens = readPattern(pattern.toUcs4());
    const QVector<uint> characters = text.toUcs4();

    // Only the last star ever has to take more: what an earlier one could take, it can take as well.
    size_t next = 0, afterStar = 0;
    int starEnd = -1;
    for (int i = 0; i < characters.size();) {
        if (next < tokens.size() && tokens[next].isStar) {
            afterStar = ++next;
            starEnd = i;
        } else if (next < tokens.size() && tokens[next].accepts(characters[i])) {
            ++next;
            ++i;
        } else if (starEnd >= 0) {
            next = afterStar;
            i = ++starEnd;
        } else {
            return false;
        }
    }
    return std::all_of(tokens.begin() + next, tokens.end(), [](const Token& token) { return token.isStar; });
}

OdString odWildcardEscape(const QString& name) {
    OdString pattern;
    for (const QChar character : name) {
        if (character == '*' || character == '?' || character == '[')
            pattern.append('[').append(character).append(']');
        else
            pattern.append(character);
    }
    return pattern;
}
