// Two byte channels that lead to each other, for tests without any port.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <vector>

#include "comm/core/byte_channel.h"

namespace qz {

using ByteVector = std::vector<std::uint8_t>;

class MemoryChannel : public ByteChannel {
 public:
  // What arrives of the n-th write (from 1); without it, what was written.
  using Disturbance = std::function<std::vector<ByteVector>(int n, const ByteVector& bytes)>;

  void Connect(MemoryChannel& other) { other_ = &other; }
  void Disturb(Disturbance disturbance) { disturbance_ = std::move(disturbance); }

  void Arrive(const ByteVector& bytes) {
    const std::lock_guard lock(mutex_);
    input_.insert(input_.end(), bytes.begin(), bytes.end());
    arrived_.notify_all();
  }

  bool Write(Bytes bytes) override {
    const ByteVector written(bytes.begin(), bytes.end());
    if (!disturbance_) {
      other_->Arrive(written);
    } else {
      for (const auto& part : disturbance_(++writes_, written)) other_->Arrive(part);
    }
    return true;
  }

  bool Read(std::span<std::uint8_t> bytes, Milliseconds timeout) override {
    std::unique_lock lock(mutex_);
    if (!arrived_.wait_for(lock, timeout, [&] { return input_.size() >= bytes.size(); })) {
      input_.clear();
      return false;
    }
    for (auto& byte : bytes) {
      byte = input_.front();
      input_.pop_front();
    }
    return true;
  }

  void DiscardInput() override {
    const std::lock_guard lock(mutex_);
    input_.clear();
  }

 private:
  MemoryChannel* other_ = nullptr;
  Disturbance disturbance_;
  int writes_ = 0;
  std::mutex mutex_;
  std::condition_variable arrived_;
  std::deque<std::uint8_t> input_;
};

struct MemoryLine {
  MemoryChannel near, far;
  MemoryLine() {
    near.Connect(far);
    far.Connect(near);
  }
};

inline ByteVector TestData(std::size_t size) {
  ByteVector data(size);
  std::uint32_t value = 1;
  for (auto& byte : data) byte = static_cast<std::uint8_t>((value = value * 1664525 + 12345) >> 24);
  return data;
}

}  // namespace qz
