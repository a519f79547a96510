#include "Models/JsonWriter.h"

#include "Base/Text.h"

void JsonWriter::write(const QUuid &id) {
    line += '"';
    line += uuidText(id);
    line += '"';
}

void JsonWriter::write(const QString &text) {
    line += '"';
    const QByteArray utf8 = text.toUtf8();
    const char *written = utf8.begin();
    for (const char *at = written; at != utf8.end(); ++at) {
        const uchar character = uchar(*at);
        if (character >= 0x20 && character != '"' && character != '\\' && (character != '/' || slashes == Slashes::Plain))
            continue;
        line.append(written, at - written);
        written = at + 1;
        switch (character) {
        case '\n': line += "\\n"; break;
        case '\r': line += "\\r"; break;
        case '\t': line += "\\t"; break;
        case '\b': line += "\\b"; break;
        case '\f': line += "\\f"; break;
        case '"':
        case '\\':
        case '/':
            line += '\\';
            line += char(character);
            break;
        default:
            line += "\\u00";
            line += "0123456789abcdef"[character >> 4];
            line += "0123456789abcdef"[character & 15];
        }
    }
    line.append(written, utf8.end() - written);
    line += '"';
}
