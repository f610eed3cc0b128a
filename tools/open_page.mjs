// Opens the built page in headless Chromium, lets it run and fails on any error that it reports:
//   node tools/open_page.mjs ["scene=match&seed=7" [picture.png [seconds [script.mjs]]]]
// The script's default export gets the page and plays it with real keys and clicks; what it throws is an error, too.
import { chromium } from "playwright-core";
import { CHROMIUM, serve_page } from "./page_server.mjs";

const [query = "", picture, seconds = 3, script] = process.argv.slice(2);
const play = script ? (await import(new URL(script, `file://${process.cwd()}/`))).default : null;
const server = await serve_page();
const browser = await chromium.launch(CHROMIUM);
const page = await browser.newPage({ viewport: { width: 1280, height: 720 } });
const faults = [];
page.on("console", message => {
    console.log(`${message.type()}: ${message.text()}`);
    if (message.type() === "error") faults.push(message.text());
});
page.on("pageerror", error => faults.push(String(error)));
try {
    await page.goto(`${server.address}?${query}`);
    await page.waitForFunction(() => Module.calledRun, null, { timeout: 120000 });
    await page.waitForTimeout(seconds * 1000);
    if (play) await play(page);
    if (picture) await page.screenshot({ path: picture });
} catch (error) {
    faults.push(String(error));
} finally {
    await browser.close();
    server.close();
}
console.log(faults.length ? `The page fails:\n${faults.join("\n")}` : "The page works.");
process.exitCode = faults.length ? 1 : 0;
