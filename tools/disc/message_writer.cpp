#include "disc/message_writer.h"

ByteVector MakeEmptyMessageFile() {
    Writer out;
    out.Put(int16_t{0});   // index records
    out.Put(uint16_t{0});  // not read
    return out.Take();
}
