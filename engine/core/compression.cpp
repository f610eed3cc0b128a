/*
 * Packs and unpacks strings with Zstandard; on failure compress() gives an empty string and
 * decompress() nothing.
 */
#include "engine/core/compression.h"

#include <zstd.h>

#include <algorithm>

std::string compress(std::string_view bytes, int level) {
    std::string result(ZSTD_compressBound(bytes.size()), '\0');
    const size_t size = ZSTD_compress(result.data(), result.size(), bytes.data(), bytes.size(), level);
    result.resize(ZSTD_isError(size) ? 0 : size);
    return result;
}

std::optional<std::string> decompress(std::string_view bytes, size_t limit) {
    // The stated size is a stranger's word: room is made as the bytes arrive.
    ZSTD_DCtx *context = ZSTD_createDCtx();
    std::string result;
    ZSTD_inBuffer in{bytes.data(), bytes.size(), 0};
    size_t left = 1;
    while (left != 0 && !ZSTD_isError(left)) {
        const size_t had = result.size();
        if (had >= limit) break;
        // Room starts at 64 KiB and doubles with what has arrived, never beyond `limit`.
        result.resize(std::min(limit, std::max<size_t>(had * 2, 65536)));
        ZSTD_outBuffer out{result.data(), result.size(), had};
        const size_t read = in.pos;
        left = ZSTD_decompressStream(context, &out, &in);
        // No byte read and none written means the input was cut short; without this check the loop
        // would not end.
        const bool stuck = in.pos == read && out.pos == had;
        result.resize(out.pos);
        if (stuck) break;
    }
    ZSTD_freeDCtx(context);
    // Zero means a complete frame. Bytes left over behind it are refused too.
    if (left != 0 || in.pos != in.size) return std::nullopt;
    return result;
}
