# Makes a table of the game from a text of rows in demo/:
#
#   cmake -DROWS=demo/dungeons.rows -DOUT=dungeon_rows.inc -P tools/rows_table.cmake
#
# Each line, a word and what belongs to it, becomes a call: "rooms 5" is "in.rooms(5);". What the words mean, says the file
# that includes the result. The compiler names a mistake with the line of the text.

set(calls "")
set(number 0)
file(READ ${ROWS} text)
string(REPLACE ";" "" text "${text}")
string(REPLACE "\n" ";" lines "${text}")
foreach(line IN LISTS lines)
  math(EXPR number "${number} + 1")
  string(REGEX REPLACE "#.*" "" line "${line}")
  string(STRIP "${line}" line)
  if(line STREQUAL "")
    continue()
  endif()
  string(REGEX MATCH "^([a-z_]+) *(.*)$" match "${line}")
  if(NOT match)
    message(FATAL_ERROR "${ROWS}:${number}: a line begins with a word")
  endif()
  set(word ${CMAKE_MATCH_1})
  string(REGEX MATCHALL "\"[^\"]*\"|[^ \"]+" arguments "${CMAKE_MATCH_2}")
  string(REPLACE ";" ", " arguments "${arguments}")
  string(APPEND calls "#line ${number} \"${ROWS}\"\nin.${word}(${arguments});\n")
endforeach()
file(WRITE ${OUT} "${calls}")
