// The tree of names in which the archive finds its files. The disc builder checks its names with it.
//
// A name is looked up in the whole tree below a node, the node included, in the order in which names were added and
// without regard to letter case. So a component of a path may lie deeper than the path says, and two folders with the
// same name, one below the other, are one.

#pragma once

#include <string>
#include <string_view>
#include <vector>

inline bool SameName(std::string_view a, std::string_view b) {
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; };
    if (a.size() != b.size()) return false;
    for (size_t i = 0; i < a.size(); i++) {
        if (lower(a[i]) != lower(b[i])) return false;
    }
    return true;
}

class CNameTree {
public:
    // The file of this path, or -1: none, or a folder.
    int Find(std::string_view path) const {
        int node = 0;
        for (bool more = true; more;) {
            node = FindBelow(node, TakeComponent(path, more));
            if (node < 0) return -1;
        }
        return nodes[static_cast<size_t>(node)].file;
    }

    // A later file of the same path takes the place of the earlier one. False, and no file: a component is empty.
    bool Add(std::string_view path, int file) {
        int node = 0;
        for (bool more = true; more;) {
            const std::string_view name = TakeComponent(path, more);
            if (name.empty()) return false;
            const int found = FindBelow(node, name);
            node = found >= 0 ? found : AddChild(node, name);
        }
        nodes[static_cast<size_t>(node)].file = file;
        return true;
    }

private:
    struct Node {
        std::string name;
        int file = -1;
        int parent = -1;
        int firstChild = -1;
        int lastChild = -1;
        int next = -1;
    };

    static std::string_view TakeComponent(std::string_view& path, bool& more) {
        const size_t end = path.find_first_of("/\\");
        const std::string_view name = path.substr(0, end);
        more = end != path.npos;
        path.remove_prefix(more ? end + 1 : path.size());
        return name;
    }

    const Node& At(int node) const { return nodes[static_cast<size_t>(node)]; }

    int FindBelow(int top, std::string_view name) const {
        for (int node = top;;) {
            if (SameName(At(node).name, name)) return node;
            if (At(node).firstChild >= 0) {
                node = At(node).firstChild;
                continue;
            }
            while (node != top && At(node).next < 0) node = At(node).parent;
            if (node == top) return -1;
            node = At(node).next;
        }
    }

    int AddChild(int parent, std::string_view name) {
        const int child = static_cast<int>(nodes.size());
        nodes.push_back({.name = std::string(name), .parent = parent});
        Node& above = nodes[static_cast<size_t>(parent)];
        if (above.lastChild >= 0) {
            nodes[static_cast<size_t>(above.lastChild)].next = child;
        } else {
            above.firstChild = child;
        }
        above.lastChild = child;
        return child;
    }

    std::vector<Node> nodes{1};  // 0 is the root
};
