#include <cstdio>
#include <filesystem>

int main(int argc, char** argv) {
    if (argc < 3) return 1;
    std::filesystem::create_directories(argv[2]);
    std::fclose(std::fopen((std::string(argv[2]) + "/DATA.HD2").c_str(), "w"));
}
