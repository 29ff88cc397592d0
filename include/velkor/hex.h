#pragma once

#include <string>

#include <velkor/export.h>

extern "C" {

/// Reads hexadecimal digits in pairs; of an odd number the first stands alone. *count becomes the number of
/// bytes. With bytes null only the count is given; otherwise bytes must have room for all of them. Every
/// character counts as a digit: check a text from outside first.
VELKOR_API void hexStr2byte(const char* text, unsigned char* bytes, unsigned long* count);

/// Writes n bytes as upper-case digits and a terminating zero. *size is the capacity of text, then the size
/// used; with text null it becomes the size needed. Returns 1, or 0 if text is too small or bytes null.
///
/// reverse starts from the last byte; breaks starts a new line after 16 bytes, but leaves no line to the last
/// byte of a reversed text alone; a separator other than 0 follows every byte.
VELKOR_API int byte2hexStr(const unsigned char* bytes, unsigned long n, char* text, unsigned long* size,
                           bool reverse, bool breaks, char separator);
}

/// The same into a string. Returns 1, or 0 if bytes is null.
VELKOR_API int byte2hexStr(const unsigned char* bytes, unsigned long n, std::string& text, bool reverse,
                           bool breaks, char separator);
