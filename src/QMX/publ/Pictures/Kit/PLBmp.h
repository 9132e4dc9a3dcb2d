#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <span>

namespace qmx {

/// The largest picture that is made, in pixels. The host may change it before other threads use pictures.
extern uint64_t gMaxPicturePixels;

struct Pixel {
    uint8_t blue;
    uint8_t green;
    uint8_t red;
    uint8_t alpha;

    static constexpr uint8_t kOpaque = 0xFF;

    static constexpr Pixel rgb(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha = kOpaque) {
        return {blue, green, red, alpha};
    }

    bool operator==(Pixel const&) const = default;
};

/// A 32-bit bitmap that owns its pixels: rows from top to bottom, without padding.
class PLBmp {
public:
    /// Every byte starts at zero. Throws `PLTextException` for a negative size, and for one beyond `gMaxPicturePixels`
    /// or 4 GiB.
    PLBmp(int64_t width, int64_t height);

    uint32_t width() const { return mWidth; }
    uint32_t height() const { return mHeight; }

    /// Whether some pixel is not opaque.
    bool HasAlpha() const;

    std::span<Pixel> pixels() { return {mPixels.get(), size_t{mWidth} * mHeight}; }
    std::span<Pixel const> pixels() const { return {mPixels.get(), size_t{mWidth} * mHeight}; }

    std::span<Pixel> row(uint32_t y) { return pixels().subspan(size_t{y} * mWidth, mWidth); }
    std::span<Pixel const> row(uint32_t y) const { return pixels().subspan(size_t{y} * mWidth, mWidth); }

    /// Writes row `y` as red, green, blue and, if wanted, alpha.
    void CopyRowAsRgb(uint32_t y, bool with_alpha, uint8_t* out) const;

private:
    struct Free {
        void operator()(Pixel* pixels) const { std::free(pixels); }
    };

    uint32_t mWidth;
    uint32_t mHeight;
    std::unique_ptr<Pixel, Free> mPixels;
};

}  // namespace qmx
