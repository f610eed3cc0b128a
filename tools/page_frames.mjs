// How long the program itself works on each frame in the page, with a graphics card that costs nothing:
//   node tools/page_frames.mjs FILE ["at=320,320" [seconds]]
// FILE is a saved match; late_match keeps one.
import { readFile } from "node:fs/promises";
import { chromium } from "playwright-core";
import { CHROMIUM, serve_page } from "./page_server.mjs";

const [file, query = "at=320,320", seconds = 30] = process.argv.slice(2);
const saved = (await readFile(file)).toString("base64");
const server = await serve_page();
const browser = await chromium.launch(CHROMIUM);
const page = await browser.newPage({ viewport: { width: 1280, height: 720 } });
page.on("console", m => console.log(m.text()));
await page.addInitScript(saved => {
    Object.defineProperty(Navigator.prototype, "webdriver", { get: () => false });  // else the match tells all about itself
    window.frames_ms = [];
    const next = window.requestAnimationFrame;
    window.requestAnimationFrame = frame => next(time => {
        const began = performance.now();
        frame(time);
        window.frames_ms.push(performance.now() - began);
    });
    // The match lies there before the program looks for it.
    const wait = setInterval(() => {
        if (!window.Module?.FS_createDataFile) return;
        clearInterval(wait);
        const create = Module.FS_createDataFile;
        Module.FS_createDataFile = (...given) => {
            Module.FS_createDataFile = create;
            create("/", "saved.dat", Uint8Array.from(atob(saved), c => c.charCodeAt(0)), true, true, true);
            return create(...given);
        };
    }, 1);
}, saved);
await page.goto(`${server.address}?scene=match&load_from=/saved.dat&${query}`);
await page.waitForFunction(() => window.__tolvarMetrics?.steps > 0, null, { timeout: 300000 });
await page.waitForTimeout(5000);
const before = await page.evaluate(() => {
    const { prototype } = WebGL2RenderingContext;
    for (const name of Object.getOwnPropertyNames(prototype)) {
        const own = Object.getOwnPropertyDescriptor(prototype, name);
        if (typeof own.value === "function" && !/^(get|create|is|check|fence|client)/.test(name)) prototype[name] = () => {};
    }
    window.frames_ms = [];
    return __tolvarMetrics.steps;
});
await page.waitForTimeout(seconds * 1000);
const { times, metrics } = await page.evaluate(() => ({ times: frames_ms, metrics: __tolvarMetrics }));
times.sort((a, b) => a - b);
const below = part => times[Math.floor((times.length - 1) * part)].toFixed(1);
console.log(`${times.length} frames, ${metrics.steps - before} steps, ${metrics.units_alive} units: half below ${below(0.5)}, ` +
            `90 % below ${below(0.9)}, 99 % below ${below(0.99)}, longest ${times.slice(-5).map(ms => ms.toFixed(1)).join(", ")} ms`);
await browser.close();
server.close();
