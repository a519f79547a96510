#include "Models/JsonWriter.h"

#include "Base/Text.h"

#include <QStringEncoder>

void JsonWriter::write(const QUuid &id) {
    line += '"';
    append(uuidText(id));
    line += '"';
}

void JsonWriter::write(const QString &text) {
    QStringEncoder encoder(QStringConverter::Utf8, QStringConverter::Flag::Stateless);
    QVarLengthArray<char, 512> utf8(encoder.requiredSpace(text.size()));
    const char *const end = encoder.appendToBuffer(utf8.data(), text);

    line += '"';
    const char *written = utf8.constData();
    for (const char *at = written; at != end; ++at) {
        const uchar character = uchar(*at);
        if (character >= 0x20 && character != '"' && character != '\\' &&
            (character != '/' || slashes == Slashes::Plain))
            continue;
        append({written, at});
        written = at + 1;
        switch (character) {
        case '\n':
            append("\\n");
            break;
        case '\r':
            append("\\r");
            break;
        case '\t':
            append("\\t");
            break;
        case '\b':
            append("\\b");
            break;
        case '\f':
            append("\\f");
            break;
        case '"':
        case '\\':
        case '/':
            line += '\\';
            line += char(character);
            break;
        default:
            append("\\u00");
            line += "0123456789abcdef"[character >> 4];
            line += "0123456789abcdef"[character & 15];
        }
    }
    append({written, end});
    line += '"';
}
