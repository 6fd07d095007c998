#pragma once

#include "kit/ge/point.h"

#include <QStringList>

#include <vector>

/// The text of a solid modeller's body, put together from its parts.
class BodyText {
public:
    /// A part of a rim; on a free surface also a spline of the surface's parameters.
    struct Side {
        int edge;
        bool reversed = false;
        QString trimming = {};
    };

    int vertex(const OdGePoint3d& point) {
        const int record = add("point $-1 " + textOf(point));
        return add("vertex $-1 $" + QString::number(record));
    }
    /// From one vertex to another, with the parameters of the curve there.
    int edge(int from, double start, int to, double end, const QString& curve) {
        const int record = add(curve);
        return add(QString("edge $-1 $%1 %2 $%3 %4 $%5 forward")
                       .arg(from)
                       .arg(start, 0, 'g', 17)
                       .arg(to)
                       .arg(end, 0, 'g', 17)
                       .arg(record));
    }
    int line(int from, int to, const OdGePoint3d& start, const OdGePoint3d& end) {
        return edge(from, 0, to, 1,
                    "straight-curve $-1 " + textOf(start) + textOf(OdGePoint3d() + (end - start)) + "I I");
    }
    void face(const QString& surface, const std::vector<std::vector<Side>>& rims) {
        const int face = m_records.size() + 1;
        add(surface);
        add(QString("face $-1 $%1 forward single").arg(face - 1));
        for (const std::vector<Side>& rim : rims) {
            const int loop = add(QString("loop $-1 $%1 $%2").arg(m_records.size() + 1).arg(face)), first = loop + 1;
            const int count = int(rim.size());
            for (int i = 0; i < count; ++i)
                add(QString("coedge $-1 $%1 $%2 %3 $%4 $%5")
                        .arg(first + (i + 1) % count)
                        .arg(rim[size_t(i)].edge)
                        .arg(rim[size_t(i)].reversed ? "reversed" : "forward")
                        .arg(loop)
                        .arg(rim[size_t(i)].trimming.isEmpty() ? -1 : first + count + i));
            for (const Side& side : rim)
                add("pcurve $-1 0 forward { exppc " + side.trimming + " 0 } 0 0");
        }
    }

    QByteArray text() const { return "400 0 1 0\nwriter\n1 1e-6 1e-10\n" + m_records.join(" #\n").toLatin1() + " #\n"; }
    /// The same body in the binary form.
    QByteArray binary() const {
        QByteArray bytes("ACIS BinaryFile", 15);
        bytes.append(16, '\0');
        const auto add = [&](char tag, const auto& value) {
            bytes.append(tag).append(reinterpret_cast<const char*>(&value), sizeof value);
        };
        for (const QString& record : m_records) {
            QStringList tokens = record.split(' ', Qt::SkipEmptyParts);
            const QStringList names = tokens.takeFirst().split('-');
            for (const QString& name : names)
                bytes.append(&name == &names.last() ? '\15' : '\16').append(char(name.size())).append(name.toLatin1());
            for (const QString& token : tokens) {
                bool isNumber = false;
                if (const double number = token.toDouble(&isNumber); isNumber)
                    add('\6', number);
                else if (token[0] == '$')
                    add('\14', int32_t(token.mid(1).toInt()));
                else
                    bytes.append(token == "reversed" || token == "F" ? '\12' : '\13');
            }
            bytes.append('\21');
        }
        return bytes;
    }

    static QString textOf(const OdGePoint3d& point) {
        return QString("%1 %2 %3 ").arg(point.x, 0, 'g', 17).arg(point.y, 0, 'g', 17).arg(point.z, 0, 'g', 17);
    }

private:
    int add(const QString& record) {
        m_records.append(record);
        return m_records.size() - 1;
    }

    QStringList m_records;
};
