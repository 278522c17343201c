#include "disc/pack_writer.h"

#include <stdexcept>

#include "core/formats.h"

ByteVector MakePack(const std::vector<NamedFile>& files) {
    constexpr size_t kAlignment = 16;  // pictures and vertices in a pack are sent from where they lie
    Writer pack;
    for (const NamedFile& file : files) {
        if (file.name.size() >= Pack::kNameSize) throw std::runtime_error("The name " + file.name + " is too long");
        const size_t entry = pack.Size();
        pack.PutText(file.name, Pack::kNameSize);
        pack.Zeros(Pack::kHeaderSize - Pack::kNameSize);
        pack.Align(kAlignment);
        pack.Set(entry + Pack::kData, static_cast<uint32_t>(pack.Size() - entry));
        pack.Set(entry + Pack::kSize, static_cast<uint32_t>(file.data.size()));
        pack.PutBytes(file.data);
        pack.Align(kAlignment);
        pack.Set(entry + Pack::kNext, static_cast<uint32_t>(pack.Size() - entry));
    }
    pack.Zeros(Pack::kHeaderSize);  // an empty name ends the chain
    return pack.Take();
}
