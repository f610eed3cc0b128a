// Opens the built page in headless Chromium, lets it run and fails on any error that it reports:
//   node tools/open_page.mjs ["scene=match&seed=7" [picture.png [seconds [script.mjs]]]]
// The script's default export gets the page and plays it with real keys and clicks; what it throws is an error, too.
import { createReadStream, statSync } from "node:fs";
import { createServer } from "node:http";
import { extname, join, normalize } from "node:path";
import { chromium } from "playwright-core";

const [query = "", picture, seconds = 3, script] = process.argv.slice(2);
const play = script ? (await import(new URL(script, `file://${process.cwd()}/`))).default : null;
const FOLDER = new URL("../build/page", import.meta.url).pathname;
const KINDS = { ".html": "text/html", ".js": "text/javascript", ".wasm": "application/wasm" };
const server = createServer((request, answer) => {
    const path = join(FOLDER, normalize(new URL(request.url, "http://page").pathname));
    const file = statSync(path, { throwIfNoEntry: false });
    if (!file?.isFile()) return answer.writeHead(404).end();
    answer.writeHead(200, { "Content-Type": KINDS[extname(path)] ?? "application/octet-stream",
                            "Content-Length": file.size });
    createReadStream(path).pipe(answer);
}).listen(0, "127.0.0.1");
await new Promise(ready => server.once("listening", ready));

const browser = await chromium.launch({
    executablePath: "/usr/bin/chromium",
    args: ["--use-angle=swiftshader", "--enable-unsafe-swiftshader"],  // WebGL2 without a graphics card
});
const page = await browser.newPage({ viewport: { width: 1280, height: 720 } });
const faults = [];
page.on("console", message => {
    console.log(`${message.type()}: ${message.text()}`);
    if (message.type() === "error") faults.push(message.text());
});
page.on("pageerror", error => faults.push(String(error)));
try {
    await page.goto(`http://127.0.0.1:${server.address().port}/index.html?${query}`);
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
