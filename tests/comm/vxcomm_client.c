/* What another program does with vxcomm: it opens a link, runs commands, and sends and receives a
 * file and a buffer. Arguments: channel, settings, a folder with the file "big.bin". Prints the
 * first thing that went wrong. */
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <vxcomm.h>

static int lastTotal, lastDone;

static void Progress(int totalBytes, int bytesDone) {
  lastTotal = totalBytes;
  lastDone = bytesDone;
}

static void Check(int passed, const char* what) {
  char text[200];
  if (passed) return;
  VX_GetLastErrorMessageA(text, sizeof text);
  printf("%s: %s\n", what, text);
  exit(1);
}

static char* Load(const char* folder, const char* name, long* size) {
  char path[500];
  FILE* file;
  char* data;
  snprintf(path, sizeof path, "%s/%s", folder, name);
  file = fopen(path, "rb");
  Check(file != NULL, path);
  fseek(file, 0, SEEK_END);
  *size = ftell(file);
  rewind(file);
  data = malloc((size_t)*size + 1);
  Check(data && fread(data, 1, (size_t)*size, file) == (size_t)*size, path);
  fclose(file);
  return data;
}

int main(int count, char** arguments) {
  char answer[100], folder[500];
  int status = 0;
  long size = 0, size2 = 0, size3 = 0;
  char *sent, *received, *small;
  VX_HANDLE link;
  if (count != 4) return 2;
  link = VX_OpenCommPortA(arguments[1], arguments[2]);
  Check(link != NULL, "open");

  Check(VX_ExeCommandA(link, "#sys -o get -p model", answer, sizeof answer, 0, &status) == 0,
        "command");
  Check(status == '>' && strcmp(answer, "h10008\n") == 0, "answer");
  Check(VX_ExeCommandA(link, "#fs -o del -f \\none", answer, sizeof answer, 0, &status) == 0,
        "failing command");
  Check(status == '!', "status of a failing command");
  Check(VX_SendFrameA(link, "#status -o ping") == 0, "send frame");
  Check(VX_GetFrameA(link, answer, sizeof answer, 1000) == 0 && strcmp(answer, "OK\n>") == 0,
        "get frame");

  snprintf(folder, sizeof folder, "%s/back", arguments[3]);
  snprintf(answer, sizeof answer, "%s/big.bin", arguments[3]);
  Check(VX_SendFileA(link, "ymodem", answer, "\\", 1, Progress) == 0, "send file");
  Check(VX_ReceiveFileA(link, "ymodem", "\\big.bin", folder, 1, NULL) == 0, "receive file");
  sent = Load(arguments[3], "big.bin", &size);
  received = Load(folder, "big.bin", &size2);
  Check(size == size2 && memcmp(sent, received, (size_t)size) == 0, "file came back changed");
  Check(lastTotal == size && lastDone == size, "progress");

  Check(VX_SendBufferA(link, "YMODEM", sent, 3000, "\\small.bin", NULL) == 0, "send buffer");
  Check(VX_ReceiveFileA(link, "ymodem", "\\small.bin", folder, 0, NULL) == 0, "receive buffer");
  small = Load(folder, "small.bin", &size3);
  Check(size3 == 3000 && memcmp(sent, small, 3000) == 0, "buffer came back changed");

  Check(VX_CloseCommPortA(link) == 0, "close");
  Check(VX_CloseCommPortA(link) == 1, "second close");
  free(sent);
  free(received);
  free(small);
  return 0;
}
