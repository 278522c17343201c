/*
 * Puts a model's name before the names of its pictures, which keeps apart those that several
 * models take from one kit. TakeOwnPictures changes the model and returns the old names;
 * MakePictures needs these to find the files, and adds the same prefix.
 */
#include "disc/creature.h"

#include "disc/image_writer.h"
#include "disc/notes.h"
#include "disc/picture_changes.h"

std::set<std::string> TakeOwnPictures(SourceModel& model, const std::string& name) {
    std::set<std::string> pictures;
    for (const SourceNode& node : model.nodes) {
        for (const SourceFace& face : node.faces)
            pictures.insert(model.materials[static_cast<size_t>(face.material)].look.texture);
    }
    // Materials without a picture must not get a prefix.
    pictures.erase("");
    for (SourceMaterial& material : model.materials) {
        std::string& picture = material.look.texture;
        // A material that no face uses loses its picture, so the model names none that the set
        // lacks.
        picture = pictures.contains(picture) ? name + "_" + picture : "";
    }
    return pictures;
}

ByteVector MakePictures(const std::filesystem::path& kit, const std::string& name,
                        const std::set<std::string>& pictures, const std::map<std::string, Vector>& dyes) {
    std::vector<ArchivePicture> archive;
    for (const std::string& file : pictures) {
        DiscPicture picture = ReadPng(kit / "pictures" / (file + ".png"));
        if (dyes.contains(file)) Dye(picture, dyes.at(file));
        archive.push_back({name + "_" + file, MakeTim2(picture)});
        NoteMade(Made::Picture, name + "_" + file);
    }
    return MakeImageArchive(archive);
}
