// How long the program itself works on each frame in the page, with a graphics card that costs nothing:
//   node tools/page_frames.mjs FILE ["at=320,320" [seconds [times slower]]]
// FILE is a saved match; late_match keeps one. A phone is about four times slower.
//
// Told is processor time, so other programs don't disturb much. PROFILE=file keeps what each frame did, for the browser's view of
// it; functions have names there when the page was linked with --profiling-funcs.
import { writeFile } from "node:fs/promises";
import { chromium } from "playwright-core";
import { bring_save, CHROMIUM, claim_card, serve_page } from "./page_server.mjs";

const [file, query = "at=320,320", seconds = 30, slower = 1] = process.argv.slice(2);
const server = await serve_page();
const browser = await chromium.launch(CHROMIUM);
const page = await browser.newPage({ viewport: { width: 1280, height: 720 } });
page.on("console", m => console.log(m.text()));
// Else the match tells all about itself.
await page.addInitScript(() => Object.defineProperty(Navigator.prototype, "webdriver", { get: () => false }));
await page.addInitScript(claim_card);
await bring_save(page, file);
await page.goto(`${server.address}?scene=match&load_from=/saved.dat&${query}`);
await page.waitForFunction(() => window.__tolvarMetrics?.steps > 0, null, { timeout: 300000 });
await page.waitForTimeout(5000);
if (slower > 1) await (await page.context().newCDPSession(page)).send("Emulation.setCPUThrottlingRate", { rate: Number(slower) });
const before = await page.evaluate(() => {
    const { prototype } = WebGL2RenderingContext;
    for (const name of Object.getOwnPropertyNames(prototype)) {
        const own = Object.getOwnPropertyDescriptor(prototype, name);
        if (typeof own.value === "function" && !/^(get|create|is|check|fence|client)/.test(name)) prototype[name] = () => {};
    }
    return __tolvarMetrics.steps;
});
await page.waitForTimeout(1000);  // the browser gets used to the new card
const profile_file = process.env.PROFILE, profile = ["disabled-by-default-v8.cpu_profiler", "disabled-by-default-v8.cpu_profiler.hires"];
await browser.startTracing(page, { categories: ["devtools.timeline", ...(profile_file ? profile : [])] });
await page.waitForTimeout(seconds * 1000);
const trace = await browser.stopTracing();
if (profile_file) await writeFile(profile_file, trace);
const { metrics, megabytes } = await page.evaluate(() => ({ metrics: __tolvarMetrics, megabytes: Module.HEAPU8.length / 1e6 }));
const times = JSON.parse(trace).traceEvents.filter(e => e.name === "FireAnimationFrame" && e.ph === "X").map(e => e.tdur / 1000);
times.sort((a, b) => a - b);
const below = part => times[Math.floor((times.length - 1) * part)].toFixed(1);
console.log(`${times.length} frames, ${metrics.steps - before} steps, ${metrics.units_alive} units, ${megabytes.toFixed(0)} MB: half below ` +
            `${below(0.5)}, 90 % below ${below(0.9)}, 99 % below ${below(0.99)}, longest ${times.slice(-5).map(ms => ms.toFixed(1)).join(", ")} ms`);
await browser.close();
server.close();
