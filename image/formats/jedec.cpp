#include <algorithm>
#include <vector>

#include "common/number_text.h"
#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {
namespace {

constexpr std::uint64_t kUserSignatureAddress = 0x100000;
constexpr std::uint64_t kElectricalAddress = 0x110000;
constexpr char kInvalidBitCount[] =
    "An invalid number of bits (not multiple of 8) has been encountered while reading the file.";

using Fuses = std::vector<std::uint8_t>;  // 0 or 1 each

bool IsDigit(char c) {
  return HexDigit(c) < 10;
}
bool IsCapital(char c) {
  return c >= 'A' && c <= 'Z';
}
bool IsSmall(char c) {
  return c >= 'a' && c <= 'z';
}
bool IsLetter(char c) {
  return IsCapital(c) || IsSmall(c);
}

// What stands where a field could begin, but has no field's letter or is a word: "; sum", "Row 1".
bool IsRemark(std::string_view text) {
  return !IsCapital(text[0]) || (text.size() > 1 && IsSmall(text[1]));
}

bool BeginsWord(std::string_view text) {
  text = Trim(text);
  return !text.empty() && IsLetter(text[0]);
}

// The fields of a file: a letter, then text up to a "*", in one line or in several.
class JedecFields {
 public:
  explicit JedecFields(SourceFile& file) : file_(file) {
    if (FindText() && rest_[0] != kStartOfText && !StartsWithField()) SkipHeading();
  }

  // The letter of the next field; 0 behind the last one.
  char Next() {
    while (FindText() && rest_[0] != kEndOfText) {
      if (rest_[0] == kStartOfText) {
        SkipHeading();
      } else if (IsRemark(rest_) && !IsNoteOrChecksum()) {
        Line();  // it may have no end of its own
      } else {
        const char letter = rest_[0];
        rest_.remove_prefix(1);
        return letter;
      }
    }
    return 0;
  }

  // What the current line still has of the field.
  std::string_view Line() {
    const std::size_t end = std::min(rest_.find('*'), rest_.size());
    const std::string_view text = rest_.substr(0, end);
    ended_ = end < rest_.size();
    rest_.remove_prefix(end);
    return text;
  }

  // Takes the field's next line; false behind its "*" and, as an error, at the end of the file.
  bool NextLine(std::string_view& text) {
    if (ended_) return false;
    if (!NextLine()) return file_.FailRecord();
    text = Line();
    return true;
  }

  // The same for a number, which the next field ends too: its "*" may be missing.
  bool NextNumberLine(std::string_view& text) {
    if (ended_ || !NextLine() || (!rest_.empty() && !IsRemark(rest_))) return false;
    text = Line();
    return true;
  }

  void Skip() {
    do {
      Line();
    } while (!ended_ && NextLine());
  }

 private:
  static constexpr char kStartOfText = '\x02';
  static constexpr char kEndOfText = '\x03';  // only a checksum of the transmission follows

  bool NextLine() { return file_.ReadLine(rest_); }

  bool FindText() {
    do {
      rest_.remove_prefix(std::min(rest_.find_first_not_of("* \t"), rest_.size()));
    } while (rest_.empty() && NextLine());
    return !rest_.empty();
  }

  // Notes may begin with a word, and checksums be written in small letters.
  bool IsNoteOrChecksum() const { return rest_[0] == 'N' || rest_[0] == 'C'; }

  // For a file whose start isn't marked: it may lack the heading.
  bool StartsWithField() const {
    const std::string_view field = Trim(rest_.substr(0, rest_.find('*')));
    const char next = field.size() > 1 ? field[1] : ' ';
    switch (field[0]) {
      case 'F':
      case 'G':
        return field.size() == 2 && IsDigit(next);
      case 'L':
      case 'E':
      case 'U':
        return IsDigit(next) || next == 'H';
      case 'N':
        return next == ' ';
    }
    return false;
  }

  // A heading may hold anything and isn't always closed by a "*": then it ends before the number of
  // fuses or pins, which begins a line or is the last word before a "*".
  void SkipHeading() {
    do {
      std::string_view text = rest_.substr(0, rest_.find('*'));
      for (bool first = true; !text.empty(); first = false) {
        const std::string_view word = TakeWord(text, " \t\x02");
        const bool isNumber = (word.starts_with("QF") || word.starts_with("QP")) &&
                              word.size() > 2 && IsDigit(word[2]);
        if (isNumber && (first || Trim(text).empty())) {
          rest_.remove_prefix(static_cast<std::size_t>(word.data() - rest_.data()));
          return;
        }
      }
      Line();
    } while (!ended_ && NextLine());
  }

  SourceFile& file_;
  std::string_view rest_;  // of the current line
  bool ended_ = false;
};

class JedecReader {
 public:
  JedecReader(SourceFile& file, bool byteForEachFuse)
      : file_(file), fields_(file), byteForEachFuse_(byteForEachFuse) {}

  bool Read() {
    while (const char letter = fields_.Next())
      if (!ReadField(letter)) return false;
    return true;
  }

 private:
  bool ReadField(char letter) {
    switch (letter) {
      case 'Q':
        return ReadFuseCount();
      case 'F':
        return ReadDefault();
      case 'L':
        return ReadFuses();
      case 'C':
        return ReadChecksum();
      case 'E':
        return byteForEachFuse_ ? Ignore() : ReadBinaryNumber(kElectricalAddress);
      case 'U':
        return ReadBinaryNumber(kUserSignatureAddress);
      case 'N':
        fields_.Skip();
        return true;
      case 'P':
      case 'V':
        return SkipPinsOrTestVector();
    }
    return Ignore();
  }

  bool ReadFuseCount() {
    const std::string_view text = fields_.Line();
    if (!text.starts_with('F')) return true;
    const auto count = DecimalNumber(text.substr(1));
    if (!count) return file_.FailRecord();
    mapSize_ = static_cast<std::uint64_t>(*count);
    if (mapSize_ % FusesInByte() != 0) return file_.Fail(kInvalidBitCount);
    mapSize_ /= FusesInByte();
    return true;
  }

  bool ReadDefault() {
    const std::string_view value = Trim(fields_.Line());
    if (BeginsWord(value)) return true;  // a remark: it must not cover the fuses
    // Nor may a default that comes too late.
    if (rowEnd_ > 0 && mapSize_ > 0) return file_.FailRecord();
    if (value.starts_with('0')) unprogrammed_ = 0;
    if (value.starts_with('1')) unprogrammed_ = byteForEachFuse_ ? 1 : 0xFF;
    return file_.ItemAppendFill(0, unprogrammed_, mapSize_);
  }

  bool ReadFuses() {
    std::string_view text = fields_.Line();
    const auto first = DecimalNumber(TakeWord(text));
    if (!first) return file_.FailRecord();
    const auto fuse = static_cast<std::uint64_t>(*first);
    if (fuse % FusesInByte() != 0)
      return file_.Fail(
          "An invalid address (not multiple of 8) has been encountered while reading the file.");
    const std::uint64_t address = fuse / FusesInByte();
    fuses_.clear();
    do {
      if (!TakeFuses(text)) return false;
    } while (fields_.NextLine(text));
    if (!byteForEachFuse_ && !Pack()) return false;
    const std::vector<std::uint8_t>& bytes = byteForEachFuse_ ? fuses_ : packed_;
    if (!file_.ItemAppendData(address, bytes)) return false;
    sum_ += Gap(address);
    for (const std::uint8_t byte : bytes) sum_ += byte;
    rowEnd_ = address + bytes.size();
    return true;
  }

  bool ReadChecksum() {
    const std::string_view text = fields_.Line();
    const auto checksum = HexNumber(text);
    const bool isRemark = !checksum && !text.empty() && IsSmall(text[0]);
    return byteForEachFuse_ || isRemark ||
           checksum.value_or(0) == ((sum_ + Gap(mapSize_)) & 0xFFFF) || file_.FailChecksum();
  }

  // Stored least significant byte first; the digits of each line are a number of their own.
  bool ReadBinaryNumber(std::uint64_t address) {
    std::string_view text = fields_.Line();
    if (text.starts_with('H')) {
      const auto value = HexNumber(text.substr(1));
      return value && *value <= 0xFFFFFFFF ? AppendNumber(file_, address, *value, 4)
                                           : file_.FailRecord();
    }
    if (BeginsWord(text)) return true;  // a remark
    do {
      fuses_.clear();
      if (!TakeFuses(text)) return false;
      std::ranges::reverse(fuses_);
      if (!Pack() || !file_.ItemAppendData(address, packed_)) return false;
      address += packed_.size();
    } while (fields_.NextNumberLine(text));
    return true;
  }

  // They may run over several lines, which begin with any letter.
  bool SkipPinsOrTestVector() {
    const std::string_view text = fields_.Line();
    if (text.empty() || !IsLetter(text[0])) fields_.Skip();
    return true;
  }

  bool Ignore() {
    fields_.Line();
    return true;
  }

  // The digits that a line begins with, between which blanks may stand. Only a remark may follow: a
  // wrong digit, or the next field where a "*" is missing, would leave fuses out.
  bool TakeFuses(std::string_view text) {
    text = Trim(text);
    const std::size_t end = std::min(text.find_first_not_of("01 \t"), text.size());
    for (const char c : text.substr(0, end))
      if (IsDigit(c)) fuses_.push_back(c == '1');
    if (end == text.size()) return true;
    const bool isRemark =
        end == 0 ? IsRemark(text) : !IsDigit(text[end - 1]) || !IsLetter(text[end]);
    return (isRemark && !IsDigit(text[end])) || file_.FailRecord();
  }

  // The first fuse is the least significant bit of the first byte.
  bool Pack() {
    if (fuses_.size() % 8 != 0) return file_.Fail(kInvalidBitCount);
    packed_.assign(fuses_.size() / 8, 0);
    for (std::size_t i = 0; i < fuses_.size(); ++i)
      packed_[i / 8] = static_cast<std::uint8_t>(packed_[i / 8] | fuses_[i] << i % 8);
    return true;
  }

  std::uint64_t FusesInByte() const { return byteForEachFuse_ ? 1 : 8; }

  // The unprogrammed bytes before `end`, as a checksum counts them. Rows may stand in any order:
  // going back subtracts.
  std::uint32_t Gap(std::uint64_t end) const {
    return static_cast<std::uint32_t>(unprogrammed_ * (end - rowEnd_));
  }

  SourceFile& file_;
  JedecFields fields_;
  const bool byteForEachFuse_;
  std::uint64_t mapSize_ = 0;  // in bytes of the item
  std::uint8_t unprogrammed_ = 0;
  std::uint32_t sum_ = 0;     // of the bytes before rowEnd_
  std::uint64_t rowEnd_ = 0;  // after the last fuse row
  Fuses fuses_;               // of the current field
  std::vector<std::uint8_t> packed_;
};

}  // namespace

bool ReadJedecFile(SourceFile& file) {
  return JedecReader(file, false).Read();
}

bool ReadJedecBitFile(SourceFile& file) {
  return JedecReader(file, true).Read();
}

}  // namespace qz
