#include <cstdio>

#include <velkor/velkor.h>

int main() { std::printf("%08x\n", velkor::hashId(velkor::alg::SHA256)); }
