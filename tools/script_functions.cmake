# Makes the game's table of script functions from a list in demo/, for src/script/ext_func.h:
#
#   cmake -DLIST=demo/event.functions -DNAMES=EventFunctions -DOUT=event_functions -P tools/script_functions.cmake
#
# OUT.h declares each function that the list names, OUT.cpp has the table. The functions themselves are written all over
# the game; without one of them the game isn't linked.

set(declarations "")
set(rows "")
file(STRINGS ${LIST} lines REGEX "^ *[0-9]+ +[A-Z][A-Z0-9_]*\\(.*\\)")
foreach(line IN LISTS lines)
  string(REGEX MATCH "^ *([0-9]+) +([A-Z0-9_]+)(\\([^)]*\\)( -> [a-z]+)?)" match "${line}")
  string(APPEND declarations "int _${CMAKE_MATCH_2}(const CScriptArgs& args);\n")
  string(APPEND rows "    {_${CMAKE_MATCH_2}, ${CMAKE_MATCH_1}, \"${CMAKE_MATCH_2}${CMAKE_MATCH_3}\"},\n")
endforeach()

get_filename_component(list_name ${LIST} NAME)
get_filename_component(out_name ${OUT} NAME)
file(WRITE ${OUT}.h "// Made from ${list_name}, which says what each function takes.

#pragma once

#include \"script/ext_func.h\"

namespace ${NAMES} {
${declarations}

extern const std::span<const EXT_FUNC_INFO> kAll;
}  // namespace ${NAMES}
")

file(WRITE ${OUT}.cpp "// Made from ${list_name}.

#include \"script/${out_name}.h\"

namespace ${NAMES} {
static constexpr EXT_FUNC_INFO kFunctions[] = {
${rows}};
constinit const std::span<const EXT_FUNC_INFO> kAll = kFunctions;
}  // namespace ${NAMES}
")
