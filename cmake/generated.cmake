# Sources that the build writes itself.
set(GENERATED ${PROJECT_BINARY_DIR}/generated)

# The stored tables of multiples come from the library's own curves.
add_executable(velkor_comb_table tools/comb_table.cpp
  src/bignum/division.cpp src/bignum/inverse.cpp src/bignum/limbs.cpp src/bignum/montgomery.cpp
  src/common/fork_lock.cpp src/common/threads.cpp src/field/binary_product.cpp)
target_include_directories(velkor_comb_table PRIVATE include src)
target_link_libraries(velkor_comb_table OpenMP::OpenMP_CXX)

foreach(kind weierstrass edwards)
  set(data ${PROJECT_SOURCE_DIR}/src/curve/${kind}_curves.tsv)
  add_custom_command(
    OUTPUT ${GENERATED}/${kind}_tables.cpp
    COMMAND ${CMAKE_COMMAND} -D DATA=${data} -D OUT=${GENERATED}/${kind}_tables.cpp
            -D COMB_TABLE=$<TARGET_FILE:velkor_comb_table> -P ${PROJECT_SOURCE_DIR}/tools/${kind}_tables.cmake
    DEPENDS ${data} tools/${kind}_tables.cmake velkor_comb_table VERBATIM)
  target_sources(velkor_objects PRIVATE ${GENERATED}/${kind}_tables.cpp)
endforeach()

set(data ${PROJECT_SOURCE_DIR}/src/selftest/known_answers.vec)
add_custom_command(
  OUTPUT ${GENERATED}/known_answers.h ${GENERATED}/known_answers.cpp
  COMMAND ${CMAKE_COMMAND} -D DATA=${data} -D OUT=${GENERATED}/known_answers -P ${PROJECT_SOURCE_DIR}/tools/known_answers.cmake
  DEPENDS ${data} tools/known_answers.cmake VERBATIM)
target_sources(velkor_objects PRIVATE ${GENERATED}/known_answers.h ${GENERATED}/known_answers.cpp)
target_include_directories(velkor_objects PUBLIC ${GENERATED})
