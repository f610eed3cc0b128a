// Measures how soon the built page shows its title and a running match, at the first visit and at the second. Here the
// processor draws, and slowly: the same again without any drawing is what a player with a graphics card waits for. Then it
// pulls the plug in the middle of a first visit: the page has to say so, and to go on when the network is back.
//   node tools/arrival.mjs [Mbit/s]
import { chromium } from "playwright-core";
import { CHROMIUM, draw_nothing, serve_page } from "./page_server.mjs";

const mbits = Number(process.argv[2] ?? 20);
const server = await serve_page(mbits);
const browser = await chromium.launch(CHROMIUM);
const visitor = () => browser.newContext({ viewport: { width: 1280, height: 720 } });
const WAIT = { timeout: 300000 };
// The first picture is on the screen: the browser asks for another frame only when its card is done with the one before.
const seen = () => new Promise(done => {
    const next = requestAnimationFrame;
    const look = () => next(Module.canvas.style.visibility === "visible" ? () => next(done) : look);
    look();
});

async function measured(what, work) {
    const sent = server.sent, begin = Date.now();
    await work();
    const seconds = (Date.now() - begin) / 1000, megabytes = (server.sent - sent) / 1e6;
    console.log(`${what.padEnd(24)} ${seconds.toFixed(1).padStart(6)} s ${megabytes.toFixed(1).padStart(6)} MB`);
}
for (const draws of [true, false]) {
    const context = await visitor();
    if (!draws) await context.addInitScript(draw_nothing);
    console.log(draws ? "drawn by the processor" : "without drawing");
    for (const visit of ["first", "second"]) {
        const page = await context.newPage();
        await measured(`${visit} visit: title`, async () => {
            await page.goto(server.address);
            await page.evaluate(seen);
        });
        await measured(`${visit} visit: match`, async () => {
            await page.goto(server.address + "?scene=match&seed=7&sides=2&start_age=1");
            const runs = page.waitForFunction(() => window.__tolvarMetrics?.steps > 0, null, { ...WAIT, polling: 30 });
            await Promise.all([runs, page.evaluate(seen)]);
        });
        await page.waitForFunction(() => !Module.portions.isBusy(), null, WAIT);
        await page.evaluate(draw_nothing);  // else the next page waits for this one's last pictures
        await page.waitForTimeout(3000);    // what came last is still being stored
        await page.close();
    }
    await context.close();
}

const page = await (await visitor()).newPage();
await page.goto(server.address);
await page.waitForFunction(() => bar.value > 0, null, WAIT);
server.pull();
await page.waitForFunction(() => notice.textContent, null, WAIT);
console.log("plug pulled: " + await page.evaluate(() => notice.textContent));
server.plugged = true;
await measured("plugged in again: title", () => page.waitForFunction(() => Module.calledRun && !notice.textContent, null, WAIT));
await browser.close();
server.close();
