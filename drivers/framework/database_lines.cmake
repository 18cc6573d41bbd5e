# cmake -DIN=<ini> -DOUT=<ini> -P database_lines.cmake: ends every line with CR LF.
file(READ "${IN}" text)
string(REPLACE "\r" "" text "${text}")
string(REPLACE "\n" "\r\n" text "${text}")
file(WRITE "${OUT}" "${text}")
