# Writes the test classes of src/selftest/known_answers.vec, each with its tables:
#   cmake -D DATA=known_answers.vec -D OUT=known_answers -P known_answers.cmake      for known_answers.h and .cpp
#
# A table is one string, which src/selftest/case.h takes apart. A field is its name, a space, the length of its value, a
# zero byte and the value. A zero byte ends a case, another one the table. A name that begins with _ is an array's.
cmake_minimum_required(VERSION 3.25)

file(STRINGS "${DATA}" lines REGEX " =")
foreach(line IN LISTS lines)
  string(REGEX MATCH "^([^ ]+) = *(.*)$" line "${line}")
  set(name ${CMAKE_MATCH_1})
  set(value "${CMAKE_MATCH_2}")
  if(name STREQUAL table)
    string(REGEX MATCH "(.+)::(.+)" value ${value})
    list(APPEND classes ${CMAKE_MATCH_1})
    list(APPEND ${CMAKE_MATCH_1} ${CMAKE_MATCH_2})
    string(APPEND tables "${end}const char ${value}[] =")
    set(end " \"\\0\";\n")
    set(next "")
    continue()
  elseif(name MATCHES "^_")
    string(REGEX REPLACE "(..)" "0x\\1, " value "${value}")
    string(APPEND arrays "extern VELKOR_API const unsigned char ${name}[] = {${value}};\n")
    continue()
  elseif(name STREQUAL alg)
    string(APPEND tables "${next}")
    set(next " \"\\0\"")
  endif()
  if(value MATCHES "^@(.*)") # the name of a table of the library
    set(value ${CMAKE_MATCH_1})
    string(LENGTH ${value} length)
  else()
    string(LENGTH "${value}" length)
    math(EXPR length "${length} / 2")
    string(REGEX REPLACE "(..)" "\\\\x\\1" value "${value}")
  endif()
  string(APPEND tables "\n    \"${name} ${length}\\0\" \"${value}\"")
endforeach()
list(REMOVE_DUPLICATES classes)

foreach(class IN LISTS classes)
  list(JOIN ${class} "[], " members)
  string(APPEND declarations "
class VELKOR_API ${class} final : public IAlgVerifier {
public:
    bool VerifyAll() override;
    static const char ${members}[];
};
")
  list(JOIN ${class} ", " members)
  string(APPEND operations "bool ${class}::VerifyAll() { return velkor::pass({${members}}); }\n")
endforeach()
file(WRITE "${OUT}.h" "#pragma once\n\n#include \"selftest/case.h\"\n${declarations}")
file(WRITE "${OUT}.cpp" "#include \"known_answers.h\"\n\n${operations}\n${tables}${end}\n${arrays}")
