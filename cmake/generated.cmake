# Sources that the build writes itself.
set(GENERATED ${PROJECT_BINARY_DIR}/generated)

add_custom_command(
  OUTPUT ${GENERATED}/curve_tables.cpp
  COMMAND ${CMAKE_COMMAND} -D DATA=${PROJECT_SOURCE_DIR}/src/curve/weierstrass_curves.tsv
          -D OUT=${GENERATED}/curve_tables.cpp -P ${PROJECT_SOURCE_DIR}/tools/curve_tables.cmake
  DEPENDS src/curve/weierstrass_curves.tsv tools/curve_tables.cmake)
add_custom_command(
  OUTPUT ${GENERATED}/edwards_tables.cpp
  COMMAND ${CMAKE_COMMAND} -D DATA=${PROJECT_SOURCE_DIR}/src/curve/edwards_curves.tsv
          -D OUT=${GENERATED}/edwards_tables.cpp -P ${PROJECT_SOURCE_DIR}/tools/edwards_tables.cmake
  DEPENDS src/curve/edwards_curves.tsv tools/edwards_tables.cmake)
target_sources(velkor_objects PRIVATE ${GENERATED}/curve_tables.cpp ${GENERATED}/edwards_tables.cpp)
