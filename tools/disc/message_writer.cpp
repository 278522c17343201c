#include "disc/message_writer.h"

#include "disc/source.h"

ByteVector MakeMessageFile(const std::vector<SourceMessage>& messages) {
    for (const SourceMessage& message : messages) {
        throw SourceError(message.file, message.line, "messages can't be written yet");
    }
    Writer out;
    out.Put(int16_t{0});   // index records
    out.Put(uint16_t{0});  // not read
    return out.Take();
}
