/*
 * Tells the format by the first bytes and hands the file to a reader class that wraps the C
 * library for it. The PNG and JPEG readers are used in a fixed order: header, then `Allocate` with
 * the measures found, then pixels into that memory. The GIF reader does the same steps within one
 * call. `Allocate` is the common gate that judges the measures before memory is spent on them.
 * Failures inside the libraries end as a FormatError, raised once control is back in C++ code, and
 * the readers' destructors then free what the libraries hold.
 */
#include "engine/pictures/ImageFile.h"

#include <gif_lib.h>
#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <cstdio>
#include <cstring>
#include <memory>
#include <string>
#include <string_view>

#include "engine/program/Error.h"

// clang-format off
#include <jpeglib.h>  // needs cstdio before it
// clang-format on

namespace engine {

namespace {

// Four bytes a pixel make this at most 16384 * 16384 * 4 bytes, which is 1 GiB.
constexpr int MaxSide = 16384;

// No packed byte of a format can stand for more pixels than this.
constexpr int64_t DensestPng = 8 * 1032;
constexpr int64_t DensestJpeg = 8 * 64;
constexpr int64_t DensestGif = 4096 * 2 / 3;

[[noreturn]] void Refuse(const char* format, const std::string& why) {
    throw FormatError(std::string("This is no sound ") + format + " picture: " + why);
}

// The bytes stay the caller's and must outlive the decoding.
struct Source {
    std::span<const uint8_t> file;
    int64_t mostPixels;
};

/// Makes room for the pixels, all transparent, once their number is believable.
Image Allocate(const char* format, int64_t width, int64_t height, const Source& source, int64_t densest) {
    const std::string measures = std::to_string(width) + " x " + std::to_string(height) + " pixels";
    if (width <= 0 || height <= 0) Refuse(format, "it has " + measures);
    // Must come before the sides are multiplied: it keeps the product within 2^28, whatever a
    // header claims.
    if (width > MaxSide || height > MaxSide)
        throw FormatError("The picture is too large: " + measures + ", at most " + std::to_string(MaxSide) +
                          " on a side");
    if (width * height > source.mostPixels)
        throw FormatError("The picture is too large: " + measures + ", at most " +
                          std::to_string(source.mostPixels) + " in all");
    // A PNG of 4096 x 4096 pixels needs 16777216 / 8256, rounded down 2032 bytes; a shorter file
    // is refused before the memory is taken. Rounding down favours the file.
    if (width * height / densest > static_cast<int64_t>(source.file.size()))
        Refuse(format, "it is too short for " + measures);

    Image image;
    image.size = {static_cast<int>(width), static_cast<int>(height)};
    image.pixels.resize(static_cast<size_t>(width * height) * BytesPerPixel);
    return image;
}

/// libpng's simpler interface doubles the rows of an interlaced picture of 16 bits. This one ends a failed
/// call by a jump, which must not pass over a destructor.
class PngReader {
public:
    explicit PngReader(std::span<const uint8_t> file)
        : rest(file),
          png(png_create_read_struct(PNG_LIBPNG_VER_STRING, this, Fail, [](png_structp, png_const_charp) {})),
          info(png_create_info_struct(png)) {}
    ~PngReader() { png_destroy_read_struct(&png, &info, nullptr); }
    PngReader(const PngReader&) = delete;
    PngReader& operator=(const PngReader&) = delete;

    void ReadHeader() {
        // `info` is null too when `png` could not be made, so this one check covers both.
        if (!info) Refuse("PNG", "no memory to read it");
        // The jump lands here with a second return from `setjmp`, and `Refuse` throws from this
        // frame instead of through libpng's C code. `message` was filled by `Fail` before the
        // jump.
        if (setjmp(png_jmpbuf(png))) Refuse("PNG", message);
        png_set_read_fn(png, this, Read);
        png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);  // texts and profiles
        png_read_info(png, info);
    }
    int64_t Width() const { return png_get_image_width(png, info); }
    int64_t Height() const { return png_get_image_height(png, info); }

    void ReadPixels(uint8_t* pixels) {
        // Needed again, because the place set in `ReadHeader` is no longer valid once that method
        // has returned.
        if (setjmp(png_jmpbuf(png))) Refuse("PNG", message);
        // Whatever the file holds becomes four bytes a pixel: palettes, small grey depths and
        // transparent colours are expanded, 16 bits are scaled to 8, grey becomes RGB. Opaque
        // alpha is added where there is none. Without these steps the rows would not fit the
        // distance between them below.
        png_set_expand(png);
        png_set_scale_16(png);
        png_set_gray_to_rgb(png);
        png_set_add_alpha(png, 0xFF, PNG_FILLER_AFTER);
        const int passes = png_set_interlace_handling(png);
        // Must follow the requests above, as it puts them into force for the rows.
        png_read_update_info(png, info);
        // An interlaced picture comes in 7 passes, others in 1. Each pass goes over the same rows
        // and fills in its own pixels, so the memory must stay untouched between passes.
        for (int pass = 0; pass < passes; ++pass)
            for (int64_t y = 0; y < Height(); ++y)
                png_read_row(png, pixels + y * Width() * BytesPerPixel, nullptr);
    }

private:
    static void Read(png_structp png, png_bytep bytes, size_t count) {
        // A reference, so that the cut below moves the reader's own position on.
        std::span<const uint8_t>& rest = static_cast<PngReader*>(png_get_io_ptr(png))->rest;
        // `png_error` doesn't return: it ends in `Fail`, and so in the jump.
        if (count > rest.size()) png_error(png, "it is cut off");
        std::copy_n(rest.begin(), count, bytes);
        rest = rest.subspan(count);
    }
    [[noreturn]] static void Fail(png_structp png, png_const_charp why) {
        // Copied and cut to fit, because the text need not outlive the call.
        std::snprintf(static_cast<PngReader*>(png_get_error_ptr(png))->message, sizeof message, "%s", why);
        png_longjmp(png, 1);
    }

    std::span<const uint8_t> rest;
    char message[128] = "";
    // Must be declared before `info`, which is made from it: members are initialised in the order
    // of their declaration.
    png_structp png;
    png_infop info;
};

Image DecodePng(const Source& source) {
    PngReader reader(source.file);
    reader.ReadHeader();
    // The image is made between the two calls, outside the reach of both jumps, so its destructor
    // runs as usual if the pixels turn out damaged.
    Image image = Allocate("PNG", reader.Width(), reader.Height(), source, DensestPng);
    reader.ReadPixels(image.pixels.data());
    return image;
}

/// libjpeg ends a failed call by a jump, which must not pass over a destructor.
class JpegReader {
public:
    JpegReader() {
        // Fills in the default handlers, so it must come before the two replacements. Both `err`
        // and `client_data` outlast `jpeg_create_decompress`, which clears the other fields.
        decoder.err = jpeg_std_error(&errors);
        decoder.client_data = this;
        errors.error_exit = [](j_common_ptr common) {
            common->err->format_message(common, static_cast<JpegReader*>(common->client_data)->message);
            std::longjmp(static_cast<JpegReader*>(common->client_data)->failed, 1);
        };
        errors.emit_message = [](j_common_ptr common, int level) {
            // Levels below 0 are warnings about damaged data. The levels from 0 up are mere traces
            // and are dropped.
            if (level < 0) common->err->error_exit(common);  // it would go on with made-up pixels
        };
        progress.progress_monitor = GiveUpOnEndlessScans;
    }
    ~JpegReader() { jpeg_destroy_decompress(&decoder); }
    JpegReader(const JpegReader&) = delete;
    JpegReader& operator=(const JpegReader&) = delete;

    void ReadHeader(std::span<const uint8_t> file) {
        Try([&] {
            jpeg_create_decompress(&decoder);
            // Set only now, because creating the decoder clears this field.
            decoder.progress = &progress;
            jpeg_mem_src(&decoder, file.data(), file.size());
            jpeg_read_header(&decoder, TRUE);
        });
    }
    int64_t Width() const { return decoder.image_width; }
    int64_t Height() const { return decoder.image_height; }

    void ReadPixels(uint8_t* pixels) {
        Try([&] {
            // Lets the decoder write four bytes a pixel itself, with opaque alpha, so the rows go
            // straight into the image.
            decoder.out_color_space = JCS_EXT_RGBA;
            jpeg_start_decompress(&decoder);
            // `jpeg_read_scanlines` moves `output_scanline` on, which both ends the loop and finds
            // the next row.
            while (decoder.output_scanline < decoder.output_height) {
                JSAMPROW row = pixels + decoder.output_scanline * BytesPerPixel * decoder.output_width;
                jpeg_read_scanlines(&decoder, &row, 1);
            }
            jpeg_finish_decompress(&decoder);
        });
    }

private:
    /// Each scan costs the work of a whole picture, and may take but a few bytes.
    static void GiveUpOnEndlessScans(j_common_ptr common) {
        constexpr int MostScans = 100;
        auto& reader = *static_cast<JpegReader*>(common->client_data);
        // Scan 100 still passes, scan 101 ends the decoding. The jump goes to the `setjmp` in
        // `Try`, as for the library's own errors.
        if (reader.decoder.input_scan_number <= MostScans) return;
        std::snprintf(reader.message, sizeof message, "it has more than %d scans", MostScans);
        std::longjmp(reader.failed, 1);
    }

    // The step runs inside this call, so the place to jump back to stays valid for as long as
    // libjpeg works. A step must hold no local object with a destructor, since the jump would skip
    // it.
    template <class Step>
    void Try(const Step& step) {
        if (setjmp(failed)) Refuse("JPEG", message);
        step();
    }

    jpeg_decompress_struct decoder = {};
    jpeg_error_mgr errors = {};
    jpeg_progress_mgr progress = {};
    std::jmp_buf failed;
    char message[JMSG_LENGTH_MAX] = "";
};

Image DecodeJpeg(const Source& source) {
    JpegReader reader;
    reader.ReadHeader(source.file);
    Image image = Allocate("JPEG", reader.Width(), reader.Height(), source, DensestJpeg);
    reader.ReadPixels(image.pixels.data());
    return image;
}

/// Reads up to the first frame of a GIF.
class GifReader {
public:
    explicit GifReader(const Source& source) : source(source), rest(source.file) {
        int error = 0;
        gif = DGifOpen(this, Read, &error);
        // The destructor doesn't run after a throw from here, and there is nothing to close.
        if (!gif) Refuse("GIF", Explain(error));
    }
    ~GifReader() { DGifCloseFile(gif, nullptr); }
    GifReader(const GifReader&) = delete;
    GifReader& operator=(const GifReader&) = delete;

    Image Decode() {
        FindFrame();
        const GifImageDesc& frame = gif->Image;
        // A frame's own colours go before those shared by the file.
        const ColorMapObject* colours = frame.ColorMap ? frame.ColorMap : gif->SColorMap;
        if (!colours) Refuse("GIF", "it has no colours");
        if (frame.Width <= 0 || frame.Height <= 0) Refuse("GIF", "its frame is empty");
        // The picture grows where the frame sticks out: a screen 100 wide with a frame 80 wide at
        // 60 gives 140. What the frame doesn't cover stays transparent.
        Image image = Allocate("GIF",
                               std::max<int64_t>(gif->SWidth, int64_t{frame.Left} + frame.Width),
                               std::max<int64_t>(gif->SHeight, int64_t{frame.Top} + frame.Height),
                               source,
                               DensestGif);

        std::vector<GifPixelType> row(static_cast<size_t>(frame.Width));
        const auto readRow = [&](int y) {
            Check(DGifGetLine(gif, row.data(), frame.Width));
            uint8_t* pixel =
                &image.pixels[(static_cast<size_t>(frame.Top + y) * static_cast<size_t>(image.size.width) +
                               static_cast<size_t>(frame.Left)) *
                              BytesPerPixel];
            for (const GifPixelType index : row) {
                // Transparent pixels are skipped, as `Allocate` has cleared them already. Without
                // a transparent colour `transparent` is negative and equals no index.
                if (index != transparent) {
                    // The packed data may hold indices past the end of the table: with 4 colours,
                    // 5 is refused here instead of read from beyond them.
                    if (index >= colours->ColorCount) Refuse("GIF", "it uses a colour that it doesn't have");
                    const GifColorType& colour = colours->Colors[index];
                    const uint8_t bytes[] = {colour.Red, colour.Green, colour.Blue, 255};
                    std::copy(std::begin(bytes), std::end(bytes), pixel);
                }
                pixel += BytesPerPixel;
            }
        };

        if (!frame.Interlace) {
            for (int y = 0; y < frame.Height; ++y) readRow(y);
            return image;
        }
        // The file holds the rows in this order, so each must be put in its place as it arrives.
        // For a height of 10 that is 0, 8, then 4, then 2, 6, then 1, 3, 5, 7, 9.
        constexpr struct { int first, step; } Passes[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
        for (const auto& pass : Passes)
            for (int y = pass.first; y < frame.Height; y += pass.step) readRow(y);
        return image;
    }

private:
    // Gives fewer bytes than asked for at the end of the file, from which giflib makes its own
    // error.
    static int Read(GifFileType* gif, GifByteType* bytes, int count) {
        std::span<const uint8_t>& rest = static_cast<GifReader*>(gif->UserData)->rest;
        const size_t taken = std::min(rest.size(), static_cast<size_t>(std::max(count, 0)));
        std::copy_n(rest.begin(), taken, bytes);
        rest = rest.subspan(taken);
        return static_cast<int>(taken);
    }
    static std::string Explain(int error) {
        const char* text = GifErrorString(error);
        return text ? text : "unknown fault";
    }
    void Check(int result) const {
        if (result == GIF_ERROR) Refuse("GIF", Explain(gif->Error));
    }

    // Extensions come before the frame that they belong to, so their blocks are gone through on
    // the way. If several name a transparent colour, the last one counts.
    void FindFrame() {
        for (;;) {
            GifRecordType record;
            Check(DGifGetRecordType(gif, &record));
            if (record == IMAGE_DESC_RECORD_TYPE) return Check(DGifGetImageDesc(gif));
            if (record == TERMINATE_RECORD_TYPE) Refuse("GIF", "it holds no frame");

            int kind;
            GifByteType* block;  // its length, then its bytes
            Check(DGifGetExtension(gif, &kind, &block));
            // An extension is a chain of blocks, and null marks its end. It must be read to that
            // end before the next record can be asked for.
            while (block) {
                GraphicsControlBlock control;
                if (kind == GRAPHICS_EXT_FUNC_CODE &&
                    DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK)
                    transparent = control.TransparentColor;
                Check(DGifGetExtensionNext(gif, &block));
            }
        }
    }

    const Source source;
    std::span<const uint8_t> rest;
    GifFileType* gif;
    int transparent = NO_TRANSPARENT_COLOR;
};

bool BeginsWith(std::span<const uint8_t> file, std::string_view bytes) {
    // The size is compared first, so that a file shorter than the mark is not read past its end.
    return file.size() >= bytes.size() && std::memcmp(file.data(), bytes.data(), bytes.size()) == 0;
}

}  // namespace

Image DecodeImage(std::span<const uint8_t> file, int64_t mostPixels) {
    const Source source = {file, mostPixels};
    if (BeginsWith(file, "\x89PNG")) return DecodePng(source);
    if (BeginsWith(file, "\xFF\xD8\xFF")) return DecodeJpeg(source);
    if (BeginsWith(file, "GIF8")) return GifReader(source).Decode();
    throw FormatError("This is no picture in PNG, JPEG or GIF");
}

// Needs four bytes for each pixel of `image.size`, without gaps between the rows.
std::vector<uint8_t> EncodePng(const Image& image) {
    png_image png = {};
    png.version = PNG_IMAGE_VERSION;
    png.width = static_cast<png_uint_32>(image.size.width);
    png.height = static_cast<png_uint_32>(image.size.height);
    png.format = PNG_FORMAT_RGBA;

    // An upper bound for the packed size. The call below replaces it by the true size, to which
    // the file is then cut.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::vector<uint8_t> file(size);
    if (!png_image_write_to_memory(&png, file.data(), &size, 0, image.pixels.data(), 0, nullptr))
        throw FormatError(std::string("The picture can't be stored as PNG: ") + png.message);
    file.resize(size);
    return file;
}

}  // namespace engine
