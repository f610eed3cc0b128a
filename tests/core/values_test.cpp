#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "../full_disk.h"
#include "engine/core/compression.h"
#include "engine/core/files.h"
#include "engine/core/hash.h"
#include "engine/core/json.h"
#include "engine/core/numbers.h"

TEST(Value, a_dictionary_finds_its_keys_however_many_there_are) {
    for (const int count : {3, 64, 65, 3000}) {
        SCOPED_TRACE(count);
        Value::Dict dict;
        for (int i = 0; i < count; ++i) dict[std::to_string(i)] = i;
        EXPECT_TRUE(dict.erase("0"));
        EXPECT_FALSE(dict.erase("0"));
        dict["2"] = "again";
        dict["0"] = "last";
        const Value::Dict copy = dict;
        ASSERT_EQ(copy.size(), size_t(count));
        for (const Value::Entry &entry : copy) EXPECT_EQ(copy.find(entry.key), &entry.value);
        EXPECT_EQ(copy.begin()->key, "1");
        EXPECT_EQ(copy.end()[-1].value, "last");
        EXPECT_FALSE(copy.contains("x"));
    }
}

TEST(Json, keeps_order_and_kinds) {
    const std::string text = R"({"z": 3, "a": 3.0, "list": [1, -2.5e-07, true, null, "gr\u00fcn \"x\"\n"], "empty": {}})";
    const std::optional<Value> value = parse_json(text);
    ASSERT_TRUE(value);
    EXPECT_TRUE((*value)["z"].is<int64_t>());
    EXPECT_TRUE((*value)["a"].is<double>());
    EXPECT_EQ(value->dict().begin()->key, "z");
    EXPECT_EQ(parse_json(write_json(*value)), value);
    EXPECT_EQ(parse_json(write_json(*value, 2)), value);
    EXPECT_EQ(write_json(Value(0.1f + 0.2)), "0.30000000149011613");
    EXPECT_EQ(write_json(Value::Floats{0.1f, 3.0f}), "[0.1, 3.0]");
}

TEST(Json, refuses_what_is_none) {
    for (const std::string &text : {std::string(), std::string("{\"a\": }"), std::string("[1] 2"), std::string(100000, '[')})
        EXPECT_FALSE(parse_json(text)) << text.substr(0, 20);
}

TEST(Json, tells_the_line_of_a_mistake) {
    std::string fault;
    EXPECT_FALSE(parse_json("{\"food\": 5,\n \"wood\": 3\n \"gold\": 1}", &fault));
    EXPECT_EQ(fault, "line 3, column 7: syntax error while parsing object - unexpected string literal; expected ',' or '}'");
}

TEST(Files, a_write_that_fails_keeps_the_old_file) {
    const std::string folder = testing::TempDir() + "/velkorin_files";
    std::filesystem::remove_all(folder);
    const std::string path = folder + "/deep/save";
    ASSERT_TRUE(write_file(path, "old"));
    {
        const FullDisk full;
        EXPECT_FALSE(write_file(path, std::string(2000, 'n')));
    }
    EXPECT_EQ(read_file(path), "old");
    const auto files = [&] { return std::distance(std::filesystem::directory_iterator(folder + "/deep"), {}); };
    EXPECT_EQ(files(), 1);
    EXPECT_FALSE(read_file(folder + "/missing"));
    EXPECT_FALSE(read_file(folder)) << "a folder";
    std::filesystem::remove_all(folder);
}

TEST(Files, several_write_one_at_the_same_time) {
    const std::string folder = testing::TempDir() + "/velkorin_writers", path = folder + "/save", left = path + ".7.part";
    std::filesystem::remove_all(folder);
    ASSERT_TRUE(write_file(left, "by one who was ended long ago"));
    std::filesystem::last_write_time(left, std::filesystem::file_time_type::clock::now() - std::chrono::hours(2));
    std::vector<std::thread> writers;
    for (const char letter : {'a', 'b', 'c'})
        writers.emplace_back([&path, letter] {
            for (int times = 0; times < 20; ++times) EXPECT_TRUE(write_file(path, std::string(size_t(100000 * (letter - 'a' + 1)), letter)));
        });
    for (std::thread &writer : writers) writer.join();
    const std::string kept = read_file(path).value_or("");
    ASSERT_FALSE(kept.empty());
    EXPECT_EQ(kept, std::string(size_t(100000 * (kept[0] - 'a' + 1)), kept[0]));
    EXPECT_FALSE(std::filesystem::exists(left));
    std::filesystem::remove_all(folder);
}

TEST(Compression, gives_back_what_it_took_and_no_more_than_allowed) {
    const std::string bytes(300000, 'a');
    const std::string packed = compress(bytes);
    EXPECT_LT(packed.size(), 1000u);
    EXPECT_EQ(decompress(packed, 300000), bytes);
    EXPECT_FALSE(decompress(packed, 299999));
    EXPECT_FALSE(decompress(packed.substr(0, packed.size() / 2), 300000));
    EXPECT_FALSE(decompress("nonsense", 100));
    EXPECT_EQ(decompress(compress(""), 100), "");
}

TEST(Hash, sha256_of_known_texts) {
    EXPECT_EQ(sha256_hex(""), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
    EXPECT_EQ(sha256_hex("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    Sha256 parts;
    parts.add({});
    const std::string text(200, 'x');
    for (size_t at = 0; at < text.size(); at += 33) parts.add(std::string_view(text).substr(at, 33));
    const auto digest = parts.finish();
    EXPECT_EQ(hex(digest.data(), digest.size()), sha256_hex(text));
}

TEST(Numbers, whole_numbers_from_outside) {
    const double nan = std::nan("");
    EXPECT_EQ(trunc_clamped(nan, -1, 9), -1);
    EXPECT_EQ(trunc_clamped(1e300, 0, 9), 9);
    EXPECT_EQ(trunc_clamped(-2.9, -5, 9), -2);
    EXPECT_FALSE(within(nan, 0, 10));
}
