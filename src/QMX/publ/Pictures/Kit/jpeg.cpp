#include "QMX/publ/Pictures/Kit/codecs.h"

#include <csetjmp>
#include <cstdio>

// These need <cstdio>, and the second needs the first.
#include <jpeglib.h>

#include <jerror.h>

namespace qmx::picture_kit {
namespace {

/// Owns a libjpeg object and turns its failures, which may not return to libjpeg, into exceptions.
template <class Info>
class Codec : jpeg_error_mgr {
public:
    Info info{};

    explicit Codec(PLTextException::Code failure) : jpeg_error_mgr{}, mFailure(failure) {
        info.err = jpeg_std_error(this);
        error_exit = fail;
        emit_message = FailIfCut;
    }
    Codec(Codec const&) = delete;
    Codec& operator=(Codec const&) = delete;
    ~Codec() { jpeg_destroy(common()); }

    /// A failure jumps out of `step`, which must therefore hold no object with a destructor.
    template <class Step>
    void run(Step step) {
        if (setjmp(mEscape) != 0) {
            char text[JMSG_LENGTH_MAX];
            format_message(common(), text);
            throw PLTextException(mFailure, text);
        }
        step();
    }

private:
    j_common_ptr common() { return reinterpret_cast<j_common_ptr>(&info); }

    [[noreturn]] static void fail(j_common_ptr info) { std::longjmp(static_cast<Codec*>(info->err)->mEscape, 1); }

    /// For missing data libjpeg only warns, and fills the picture with grey.
    static void FailIfCut(j_common_ptr info, int /*level*/) {
        if (info->err->msg_code == JWRN_JPEG_EOF || info->err->msg_code == JWRN_HIT_MARKER) fail(info);
    }

    PLTextException::Code mFailure;
    std::jmp_buf mEscape;
};

/// Collects the encoder's output in a growing buffer.
class Destination : public jpeg_destination_mgr {
public:
    Destination() : jpeg_destination_mgr{} {
        init_destination = [](j_compress_ptr info) { grow(info); };
        empty_output_buffer = grow;
        term_destination = [](j_compress_ptr) {};
    }

    Bytes take() {
        mBytes.resize(mBytes.size() - free_in_buffer);
        return std::move(mBytes);
    }

private:
    static boolean grow(j_compress_ptr info) {
        if (!static_cast<Destination*>(info->dest)->TryGrow()) ERREXIT1(info, JERR_OUT_OF_MEMORY, 0);
        return TRUE;
    }

    bool TryGrow() noexcept {
        constexpr size_t kLeastRoom = 4096;
        size_t const used = mBytes.size();
        try {
            mBytes.resize(2 * used + kLeastRoom);
        } catch (std::bad_alloc const&) {
            return false;
        }
        next_output_byte = mBytes.data() + used;
        free_in_buffer = mBytes.size() - used;
        return true;
    }

    Bytes mBytes;
};

/// Some thirty bytes may ask for another pass over the whole picture. Real files have about ten if they are
/// progressive, and otherwise no more than components.
void LimitPasses(j_common_ptr info) {
    constexpr int kMostPasses = 100;
    constexpr int kMostOverLargestPicture = 20;
    auto const& file = *reinterpret_cast<j_decompress_ptr>(info);
    uint64_t const pixels = uint64_t{file.image_width} * file.image_height;
    int const pass = file.input_scan_number;
    int const most = file.progressive_mode ? kMostPasses : file.num_components;
    if (pass > most || pass * pixels / kMostOverLargestPicture > gMaxPicturePixels)
        ERREXIT1(info, JERR_BAD_PROG_SCRIPT, pass);
}

/// JPEG files store their inks inverted: 255 means none.
Pixel FromInks(JSAMPLE const* inks) {
    auto const light = [=](int ink) { return static_cast<uint8_t>((inks[ink] * inks[3] + 127) / 255); };
    return Pixel::rgb(light(0), light(1), light(2));
}

}  // namespace

bool IsJpeg(ByteView bytes) { return HasSignature(bytes, 0, "\xFF\xD8\xFF"); }

PLBmp DecodeJpeg(ByteView bytes) {
    Codec<jpeg_decompress_struct> codec(PLTextException::kDamaged);
    auto& info = codec.info;
    jpeg_progress_mgr progress{LimitPasses, 0, 0, 0, 0};
    codec.run([&] {
        jpeg_create_decompress(&info);
        info.progress = &progress;
        jpeg_mem_src(&info, bytes.data(), bytes.size());
        jpeg_read_header(&info, TRUE);
    });

    PLBmp bitmap(info.image_width, info.image_height);
    bool const inks = info.out_color_space == JCS_CMYK;
    size_t const components = inks ? 4 : 3;
    if (!inks) info.out_color_space = JCS_RGB;
    Bytes samples(bitmap.width() * components);
    codec.run([&] {
        jpeg_start_decompress(&info);
        for (uint32_t y = 0; y < bitmap.height(); ++y) {
            JSAMPROW sample = samples.data();
            jpeg_read_scanlines(&info, &sample, 1);
            for (Pixel& pixel : bitmap.row(y)) {
                pixel = inks ? FromInks(sample) : Pixel::rgb(sample[0], sample[1], sample[2]);
                sample += components;
            }
        }
    });
    return bitmap;
}

Bytes EncodeJpeg(PLBmp const& bitmap, int quality) {
    Destination destination;
    Codec<jpeg_compress_struct> codec(PLTextException::kEncodingFailed);
    auto& info = codec.info;
    Bytes samples(size_t{bitmap.width()} * 3);
    codec.run([&] {
        jpeg_create_compress(&info);
        info.dest = &destination;
        info.image_width = bitmap.width();
        info.image_height = bitmap.height();
        info.input_components = 3;
        info.in_color_space = JCS_RGB;
        jpeg_set_defaults(&info);
        jpeg_set_quality(&info, quality, TRUE);
        jpeg_start_compress(&info, TRUE);
        for (uint32_t y = 0; y < bitmap.height(); ++y) {
            JSAMPROW row = samples.data();
            bitmap.CopyRowAsRgb(y, false, row);
            jpeg_write_scanlines(&info, &row, 1);
        }
        jpeg_finish_compress(&info);
    });
    return destination.take();
}

}  // namespace qmx::picture_kit
