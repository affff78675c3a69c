#include <ogg/ogg.h>
#include <vorbis/vorbisenc.h>

#include <algorithm>

#include "library/foundation/values/Error.h"
#include "tools/Converters.h"
#include "tools/sounds/Synthesiser.h"

namespace {

/// Writes a sound as the one stream of an Ogg file.
class VorbisWriter {
public:
    VorbisWriter() {
        constexpr float Quality = 0.5f;  // from 0 to 1
        vorbis_info_init(&info);
        if (vorbis_encode_init_vbr(&info, 2, SampleRate, Quality) != 0)
            throw vorel::Error("the Vorbis encoder refuses to work");
        vorbis_comment_init(&comment);
        vorbis_analysis_init(&encoder, &info);
        vorbis_block_init(&encoder, &block);
        ogg_stream_init(&stream, 1);
    }
    ~VorbisWriter() {
        ogg_stream_clear(&stream);
        vorbis_block_clear(&block);
        vorbis_dsp_clear(&encoder);
        vorbis_comment_clear(&comment);
        vorbis_info_clear(&info);
    }
    VorbisWriter(const VorbisWriter&) = delete;
    VorbisWriter& operator=(const VorbisWriter&) = delete;

    std::vector<uint8_t> Write(const StereoSound& sound) {
        ogg_packet head, comments, codebooks;
        vorbis_analysis_headerout(&encoder, &comment, &head, &comments, &codebooks);
        for (ogg_packet* const packet : {&head, &comments, &codebooks}) ogg_stream_packetin(&stream, packet);
        TakePages(ogg_stream_flush);  // the sound begins on a page of its own

        constexpr size_t Portion = 4096;
        for (size_t start = 0; start < sound[0].size(); start += Portion) {
            const size_t count = std::min(Portion, sound[0].size() - start);
            float** const input = vorbis_analysis_buffer(&encoder, static_cast<int>(count));
            for (size_t side = 0; side < sound.size(); ++side)
                std::copy_n(sound[side].data() + start, count, input[side]);
            Encode(static_cast<int>(count));
        }
        Encode(0);  // the end
        return std::move(file);
    }

private:
    void Encode(int samples) {
        vorbis_analysis_wrote(&encoder, samples);
        while (vorbis_analysis_blockout(&encoder, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            ogg_packet packet;
            while (vorbis_bitrate_flushpacket(&encoder, &packet) == 1) {
                ogg_stream_packetin(&stream, &packet);
                TakePages(ogg_stream_pageout);
            }
        }
    }

    void TakePages(int (*take)(ogg_stream_state*, ogg_page*)) {
        ogg_page page;
        while (take(&stream, &page) != 0) {
            file.insert(file.end(), page.header, page.header + page.header_len);
            file.insert(file.end(), page.body, page.body + page.body_len);
        }
    }

    vorbis_info info;
    vorbis_comment comment;
    vorbis_dsp_state encoder;
    vorbis_block block;
    ogg_stream_state stream;
    std::vector<uint8_t> file;
};

}  // namespace

std::vector<uint8_t> ConvertSound(const SourceFile& instruments, const SourceFile& score) {
    return VorbisWriter().Write(Synthesise(ReadScore(instruments, score), instruments));
}
