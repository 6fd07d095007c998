#include "kit/ed/user_io.h"

#include "kit/base/error.h"

QString OdEdUserIO::getStringOrKeyword(const QString& prompt, OdEd::Options options, const QString& defaultValue,
                                       const OdEdKeywords& keywords) {
    try {
        return getString(prompt, options, defaultValue, keywords);
    } catch (const OdEdKeyword& chosen) {
        return chosen.keyword();
    }
}
