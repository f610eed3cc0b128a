// Watches the page for stutters while a town goes into the next age: a scripted player leads it there, the next ages' files
// arrive over a slow line, and every long frame is told. Without drawing, which the processor does here, and slowly.
//   node tools/page_ages.mjs [Mbit/s [ages]]
import { chromium } from "playwright-core";
import { CHROMIUM, draw_nothing, serve_page } from "./page_server.mjs";

const [mbits = 20, ages = 1] = process.argv.slice(2).map(Number), LONG = 25;  // milliseconds
const server = await serve_page(mbits);
const browser = await chromium.launch(CHROMIUM);
const page = await browser.newPage({ viewport: { width: 1280, height: 720 } });
await page.addInitScript(draw_nothing);
await page.addInitScript(() => {
    // What isn't a frame: a portion that is put into the page.
    new PerformanceObserver(list => { for (const task of list.getEntries()) tasks.push(task.duration); }).observe({ type: "longtask" });
    const next_frame = window.requestAnimationFrame.bind(window), took = window.took = [], tasks = window.tasks = [];
    window.requestAnimationFrame = run => next_frame(now => {
        const began = performance.now();
        run(now);
        took.push([performance.now() - began, began]);
    });
});
const ask = (action, payload = {}) => page.evaluate(message => tolvarTour.request(message), { action, payload });
const told = async what => {
    const took = await page.evaluate(() => window.took.splice(0)), times = took.map(([time]) => time).sort((a, b) => a - b);
    const share = part => times[Math.floor((times.length - 1) * part)].toFixed(1);
    const tasks = (await page.evaluate(() => window.tasks.splice(0))).map(time => `${time} ms`);
    const long = took.filter(([time]) => time > LONG).map(([time, at]) => `${time.toFixed(0)} ms at ${(at / 1000).toFixed(1)} s`);
    console.log(`${what}: ${times.length} frames, half below ${share(0.5)} ms, 99 % below ${share(0.99)} ms; long: ` +
                `${long.join(", ") || "none"}; tasks above 50 ms: ${tasks.join(", ") || "none"}`);
};

await page.goto(server.address + "?scene=match&seed=600&size=384&sides=2&rival=none&reveal=explored&start_age=1&tour=1");
await page.waitForFunction(() => window.__tolvarMetrics?.steps > 5 && window.tolvarTour, null, { timeout: 300000, polling: 50 });
await page.evaluate(() => { took.length = 0; });
await ask("first_run_start");
await page.waitForFunction(() => !Module.portions.isBusy(), null, { timeout: 300000, polling: 50 });
await told("while the first ages arrive");
const advance = async () => (await ask("observe")).advance_progress;
for (let age = 0; age < ages; ++age) {
    while (await advance() < 0) {
        await ask("drawing_control", { mode: "fast", turbo: 20 });
        await page.waitForTimeout(300);
        await ask("drawing_control", { mode: "normal" });
    }
    await page.waitForTimeout(1000);
    await page.evaluate(() => {  // asking the match itself would take it long
        took.length = 0;
        window.aged = false;
        const { want } = Module.portions;
        Module.portions.want = (...given) => { window.aged = true; want(...given); };
    });
    await page.waitForFunction(() => window.aged, null, { timeout: 300000, polling: 200 });
    await told("while the town advances");
    await page.waitForTimeout(20000);
    await told("in its new age");
}
await browser.close();
server.close();
