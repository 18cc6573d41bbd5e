/*
 * Command line front end for the two cipher functions. It collects the options, fills in a missing
 * output name, derives the key from the password, runs one function and prints its message. The
 * exit code is 0 after success or the help text, otherwise 2.
 */
#include <algorithm>
#include <cstdio>
#include <string>

#include "cipher/cipher_file.h"
#include "common/files.h"
#include "common/text.h"

namespace {

constexpr char kUsage[] =
    "Quazel! Enchipher/Dechipher V.1.00\n"
    "Quazel, 2024\n"
    "\n"
    "-o:\t\toperation [enc|dec]\n"
    "-if:\t\tinput file name\n"
    "-of:\t\toutput file name\n"
    "-password:\tpassword\n"
    "\n"
    "Examples:\n"
    "qzcipher -o enc -if \".\\myfile.qzi\" -of \".\\myfile.qzi.qzef\" -password lemon\n";

constexpr std::string_view kExtension = ".qzef";
constexpr int kFailed = 2;

std::string WithoutExtension(std::string path) {
  for (std::size_t at = 0; (at = path.find(kExtension, at)) != std::string::npos;)
    path.erase(at, kExtension.size());
  return path;
}

}  // namespace

int main(int count, char** arguments) {
  std::string operation, input, output, password;
  // The table holds references, so the loop below writes straight into the four strings.
  const struct {
    std::string_view name;
    std::string& value;
  } options[] = {{"-o", operation}, {"-if", input}, {"-of", output}, {"-password", password}};

  for (int i = 1; i < count; ++i) {
    const std::string_view argument = arguments[i];
    if (qz::EqualsIgnoreCase(argument, "-help")) {
      std::fputs(kUsage, stdout);
      return 0;
    }
    bool known = false;
    for (const auto& option : options) {
      if (!qz::EqualsIgnoreCase(argument, option.name)) continue;
      // Steps on to the value, which is taken as it stands even if it looks like an option. An
      // option at the very end has none.
      if (++i == count) {
        std::fputs("Error. Missing parameter\n", stdout);
        return kFailed;
      }
      // The string makes its own copy, so it must be filled before the argument is overwritten
      // below.
      option.value = arguments[i];
      // Whoever lists the processes shall not read it for as long as a large file takes.
      if (&option.value == &password) std::fill_n(arguments[i], password.size(), '\0');
      known = true;
      break;
    }
    if (!known) {
      std::printf("Error. The *%s* command is invalid\n", arguments[i]);
      return kFailed;
    }
  }

  const bool decipher = qz::EqualsIgnoreCase(operation, "dec");
  // Without -of, "myfile.qzi" is enciphered to "myfile.qzi.qzef", and that one deciphered to
  // "myfile.qzi".
  if (output.empty()) output = decipher ? WithoutExtension(input) : input + std::string(kExtension);
  const auto run = decipher ? qz::DecipherFile : qz::EncipherFile;
  const qz::CipherResult result =
      run(qz::PathFromUtf8(input), qz::PathFromUtf8(output), qz::DeriveCipherKey(password));
  std::fputs(result.message.c_str(), stdout);
  return result.ok ? 0 : kFailed;
}
