#include <gtest/gtest.h>

#include "play/trials/benchmark.h"
#include "play/trials/benchmark_report.h"

using Sample = FrameStats::Sample;

static std::vector<std::string> lines(const std::string &text) {
    std::vector<std::string> found;
    for (size_t at = 0, end; (end = text.find('\n', at)) != text.npos; at = end + 1) found.push_back(text.substr(at, end - at));
    return found;
}

TEST(Benchmark, ReportSaysWhereTheTimeWent) {
    std::vector<Sample> frames(1800);
    for (size_t i = 0; i < frames.size(); ++i) {
        Sample &s = frames[frames.size() - 1 - i];  // the order of the frames is not that of their times
        s.frame = float(i) / 100;
        s.game = 1;
        s.draws = 100;
        s.triangles = 2000000;
    }
    frames[5].frame = 33.4f;                                  // a little above 33.4 as it is stored
    frames[5].view = 20;
    for (size_t i = 5; i < frames.size(); ++i) frames[i].compiled_draw = 3;
    frames[7].gpu = 4;
    frames[8].gpu = 6;
    const std::vector<std::string> report = lines(BenchmarkReport::text(frames, {{"renderer", "gles3"}, {"cores", 8}}));
    ASSERT_EQ(report.size(), 10u);
    EXPECT_EQ(report[0], "Velkorin performance test");
    EXPECT_EQ(report[1], "machine: ?, ? (8 threads), ? (?)");
    EXPECT_EQ(report[4], "frame ms: median 9.0, 95% 17.1, 99% 17.8, worst 33.4; over 33 ms: 1");
    EXPECT_EQ(report[6], "slow frames: 1, 33.4 ms each: game 1.00, rivals 0.00, view 20.00, interface 0.00, drawing 0.00, rest 12.40");
    EXPECT_EQ(report[7], "pipelines compiled while measuring: 3 at draw time, 0 ahead of drawing; slow frames that compiled at draw time: 1 of 1");
    EXPECT_EQ(report[8], "graphics card ms: mean 5.00, 95% 6.00, worst 6.00");
    EXPECT_EQ(report[9], "drawn: 100 draws (most 100), 2.00 M triangles (most 2.00 M)");
}

TEST(Benchmark, ReportOfNothing) {
    const std::vector<std::string> report = lines(BenchmarkReport::text({}, {}));
    ASSERT_EQ(report.size(), 10u);
    EXPECT_EQ(report[3], "frames: 0 in 0.0 s = 0.0 fps");
    EXPECT_EQ(report[6], "slow frames: none");
    EXPECT_EQ(report[7], "pipelines compiled: not counted by this renderer");
    EXPECT_EQ(report[8], "graphics card ms: not measured by this renderer");
}

TEST(Benchmark, CameraGoesOutAndComesHome) {
    struct Case {
        double seconds, away, height;
    };
    for (const Case &c :
         {Case{0, 0, 0}, Case{12, 0.5, 0}, Case{16, 1, 0}, Case{21, 1, 1}, Case{25.9, 1, 1}, Case{28, 0.5, 0.2592592}, Case{30, 0, 0}}) {
        EXPECT_NEAR(Benchmark::path(c.seconds).away, c.away, 1e-6) << c.seconds;
        EXPECT_NEAR(Benchmark::path(c.seconds).height, c.height, 1e-6) << c.seconds;
    }
}
