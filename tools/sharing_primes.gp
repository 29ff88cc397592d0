\\ Writes the primes of secret sharing: gp -q tools/sharing_primes.gp > src/sss/primes.cpp
\\
\\ The four small ones are fixed by the shares that exist. From 2049 bits on, the prime of b bits is the first above
\\ pi 2^(b-2) that is 1 modulo twice the prime q before it. As q > sqrt(p), it is proved prime by Pocklington's
\\ criterion: a^(p-1) = 1 and gcd(a^((p-1)/q) - 1, p) = 1 (mod p) for some a.

default(parisizemax, 2^30);
{table = [566244281652361922480347098658811620327,
  228986582647287877898874364030255297070377190281386341440908146411793262873823,
  15269669824304624312483704002607323046000130848298037598118486090314418203353491666242466272767100996705411804767398485211848221772741522660263402243500137,
  336680175577409185005083082594405224073310963844061629173090332667712862717894708350450459577527274953103495957778806460289058105227187557260713873542343234310240848919478686946096143835938111336781302798714602573499658192876603425801934508243227045111001445610624909271878382655207044951613261706647055702669]};
for(i = 1, 4, if(!isprime(table[i]), error("composite")));

default(realprecision, 2500);
{for(m = 2, 8,
  bits = 1024*m + 1;
  q = table[#table];
  start = floor(Pi * 2^(bits - 2));
  p = start + (1 - start) % (2*q);
  while(!ispseudoprime(p), p += 2*q);
  if(q^2 <= p || Mod(2, p)^(p - 1) != 1 || gcd(lift(Mod(2, p)^((p - 1)/q) - 1), p) != 1, error("no proof"));
  table = concat(table, p))};

print("// Made by tools/sharing_primes.gp.\n#include <velkor/sharing.h>\n\n// clang-format off\nconst char* const g_sLargeModules[12] = {");
{for(i = 1, #table,
  text = Vecsmall(Str(table[i]));
  forstep(j = 1, #text, 100,
    last = min(j + 99, #text);
    print("    \"", Strchr(text[j .. last]), "\"", if(last == #text, ",", ""))))};
print("    nullptr,\n};");
quit
