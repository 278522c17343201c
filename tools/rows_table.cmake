# Makes a table of the game from a text of rows in demo/:
#
#   cmake -DROWS=demo/things.rows -DOUT=thing_rows.inc [-DNAMES=thing_names.inc] -P tools/rows_table.cmake
#
# Each line, a word and what belongs to it, becomes a call: "rooms 5" is "in.rooms(5);". What the words mean, says the file
# that includes the result. The compiler names a mistake with the line of the text. Where rows begin with a number and a name,
# such as "food 148 Bread", NAMES becomes the list of an enumeration: "Bread = 148,".

set(calls "")
set(names "")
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
  if(arguments MATCHES "^([0-9]+);([A-Z][A-Za-z0-9]*)")
    string(APPEND names "${CMAKE_MATCH_2} = ${CMAKE_MATCH_1},\n")
  endif()
  string(REPLACE ";" ", " arguments "${arguments}")
  string(APPEND calls "#line ${number} \"${ROWS}\"\nin.${word}(${arguments});\n")
endforeach()
file(WRITE ${OUT} "${calls}")

# Much is compiled again when names change, and only then.
if(NAMES)
  file(WRITE ${NAMES}.new "${names}")
  file(COPY_FILE ${NAMES}.new ${NAMES} ONLY_IF_DIFFERENT)
endif()
