// The readers of all input formats, as the format table names them.
#pragma once

#include "image/core/source_file.h"

namespace qz {

bool ReadSRecordFile(SourceFile& file);
bool ReadSRecord16File(SourceFile& file, bool swapBytes);
bool ReadS12PagedFile(SourceFile& file);
bool ReadS08PagedFile(SourceFile& file);
bool ReadIntelHexFile(SourceFile& file);
bool ReadIntelHex16File(SourceFile& file, bool swapBytes);
bool ReadTriCoreHexFile(SourceFile& file);

bool ReadBinaryFile(SourceFile& file, bool bitSwap);
bool ReadByteSwappedFile(SourceFile& file);
bool ReadEspressifFile(SourceFile& file);
bool ReadHexDumpFile(SourceFile& file);
bool ReadTiTextFile(SourceFile& file);

bool ReadJedecFile(SourceFile& file);
bool ReadJedecBitFile(SourceFile& file);
bool ReadPofFile(SourceFile& file);
bool ReadRrfFile(SourceFile& file);

bool ReadXcfgFile(SourceFile& file);
bool ReadOcfgFile(SourceFile& file);
bool ReadPmicCfgFile(SourceFile& file);
bool ReadE522CfgFile(SourceFile& file);
bool ReadE522_88CfgFile(SourceFile& file);
bool ReadE522_94CfgFile(SourceFile& file);
bool ReadXdplAhexFile(SourceFile& file);
bool ReadMicronasHalFile(SourceFile& file);
bool ReadMicronasHal39File(SourceFile& file);
bool ReadMpq7225File(SourceFile& file);
bool ReadMv88q505xFile(SourceFile& file);

}  // namespace qz
