// People, monsters and what these throw are made from kits: many models with the same few pictures, which the game knows by
// name.

#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>

#include "disc/mesh_builder.h"

// Gives the pictures that a model uses names of its own, "NAME_wood", and says which ones they are.
std::set<std::string> TakeOwnPictures(SourceModel& model, const std::string& name);
// The archive of them, from the kit's folder "pictures"; some in another colour, up to 255.
ByteVector MakePictures(const std::filesystem::path& kit, const std::string& name,
                        const std::set<std::string>& pictures, const std::map<std::string, Vector>& dyes = {});
