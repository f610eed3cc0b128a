// Plays the built page by lines from standard input, with the browser's own mouse, key and touch events. As with
// by_hand, time stands still between the lines and nothing is drawn until a picture is asked for:
//   mkfifo hands; node tools/page_by_hand.mjs [phone] [card] ["scene=match&seed=7"] < hands & exec 3> hands; echo "list" >&3
// With "card" it is drawn as a machine with a graphics card would. A saved match of this machine is named last:
// "scene=match&load_from=/saved.dat" FILE
//
//   wait SECONDS                       the game goes on for so long; "watch SECONDS": drawn, at the machine's own pace
//   click X Y      double X Y      move X Y      drag X1 Y1 X2 Y2      wheel PIXELS (below 0 is away from the player)
//   tap X Y      long X Y      swipe X1 Y1 X2 Y2      box X1 Y1 X2 Y2 (a long press that moves)      pinch X Y FROM TO
//   finger X Y      lift                a finger that stays, as for a hint
//   press NAME                         clicks or taps what "list" names
//   key NAME                           as browsers name it: "key b", "key Escape", "key Control+1"; "hold" and "let"
//   type TEXT                          (click and drag may name a button at their end: "right", "middle")
//   picture FILE                       a PNG of what is seen now
//   film FOLDER FRAMES [RATE]          the next frames at so many a second, usually 60: 000.png, 001.png...
//   list                               what may be pressed, with its place
//   size WIDTH HEIGHT      reload [QUERY]      tell SCRIPT (its answer)
// Each line is answered by one that begins with "done" or "fault".
import { createInterface } from "node:readline";
import { chromium } from "playwright-core";
import { bring_save, CHROMIUM, claim_card, serve_page } from "./page_server.mjs";

const given = process.argv.slice(2), is_first = word => given[0] === word && given.shift() === word;
const phone = is_first("phone"), card = is_first("card");
const server = await serve_page();
const browser = await chromium.launch(CHROMIUM);
browser.on("disconnected", () => process.exit());  // a signal ends the browser alone
const context = await browser.newContext(phone
    ? { viewport: { width: 844, height: 390 }, deviceScaleFactor: 2, hasTouch: true, isMobile: true,
        userAgent: "Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 Chrome/120.0 Mobile Safari/537.36" }
    : { viewport: { width: 1280, height: 720 } });
const page = await context.newPage();
const fingers = await context.newCDPSession(page);
page.on("console", message => console.log(`${message.type()}: ${message.text()}`));
page.on("pageerror", error => console.log(`error: ${error}`));
if (card) await page.addInitScript(claim_card);
if (given[1]) await bring_save(page, given[1]);

// The page's clock and frames, held still. Without drawing a frame takes as long as the game's own work.
await page.addInitScript(() => {
    const clock = performance.now.bind(performance), next_frame = window.requestAnimationFrame.bind(window);
    const hands = window.hands = { held: false, draws: true, now: 0, ahead: 0, frames: [], pictures: 0 };
    performance.now = () => hands.held ? hands.now : clock() + hands.ahead;
    window.requestAnimationFrame = run => {
        if (!hands.held) return next_frame(() => hands.held ? hands.frames.push(run) : run(performance.now()));
        return hands.frames.push(run);
    };
    hands.hold = async held => {
        if (held === hands.held) return;
        if (held) hands.now = performance.now();
        else hands.ahead = hands.now - clock();
        hands.held = held;
        if (!held) hands.frames.splice(0).forEach(run => requestAnimationFrame(run));
        while (held && !hands.frames.length) await new Promise(next_frame);  // for the one that is on its way
    };
    const breath = new MessageChannel();
    hands.wait = async seconds => {
        hands.draws = false;
        for (let left = Math.max(1, Math.round(seconds * 20)); left > 0; --left) {
            hands.now += 50;
            for (const run of hands.frames.splice(0)) run(hands.now);
            await new Promise(done => { breath.port1.onmessage = done; breath.port2.postMessage(0); });
        }
        hands.draws = true;
    };
    // The game draws nothing while its card is busy with the picture before.
    const given = WebGL2RenderingContext.prototype.fenceSync;
    WebGL2RenderingContext.prototype.fenceSync = function (...how) { ++hands.pictures; return given.apply(this, how); };
    hands.show = async (milliseconds = 1) => {
        hands.now += milliseconds;
        for (const before = hands.pictures; hands.pictures === before;) {
            await new Promise(next_frame);
            for (const run of hands.frames.splice(0)) run(hands.now);
        }
    };
    for (const name of ["drawArrays", "drawElements", "drawArraysInstanced", "drawElementsInstanced", "blitFramebuffer", "clear"]) {
        const own = WebGL2RenderingContext.prototype[name];
        WebGL2RenderingContext.prototype[name] = function (...given) { if (hands.draws) own.apply(this, given); };
    }
});

const wait = seconds => page.evaluate(seconds => hands.wait(seconds), seconds);
const open = async query => {
    await page.goto(`${server.address}?${query}`);
    await page.waitForFunction(() => window.Module?.calledRun, null, { timeout: 60000 });
    await page.waitForFunction(() => (window.__tolvarTitle ?? window.__tolvarMetrics)?.ready, null, { timeout: 60000 });
    await page.evaluate(() => hands.hold(true));
};
const touch = async (type, ...points) => {
    await fingers.send("Input.dispatchTouchEvent", { type, touchPoints: points.map(([x, y], id) => ({ x, y, id })) });
    await wait(0);
};
const between = (a, b, share) => a + (b - a) * share;
const button = async (name, x, y, clicks = 1) => {
    await page.mouse.move(x, y);
    await wait(0);
    for (let i = 1; i <= clicks; ++i) {
        await page.mouse.down({ button: name, clickCount: i });
        await wait(0);
        await page.mouse.up({ button: name, clickCount: i });
        await wait(0);
    }
};
const places = async () => {
    await page.evaluate(() => delete window.__tolvarTitle);  // a title that is still there soon says so again
    await wait(0.5);
    return page.evaluate(told_places);
};
const told_places = () => {
    const match = !window.__tolvarTitle, shown = match ? window.__tolvarUI : window.__tolvarTitle;
    const ratio = match ? 1 : devicePixelRatio, places = {};
    for (const [name, at] of Object.entries(shown?.input_targets ?? {})) places[name] = at.map(number => number / ratio);
    (match ? shown?.command_buttons ?? [] : []).forEach((at, i) => {
        const choice = shown.command_choices?.[i];
        if (choice?.name) places[choice.name] = [...at, choice.key, choice.availability, choice.reason];
    });
    return places;
};

const click = (x, y, name = "left", clicks = 1) => button(name, x, y, clicks);
const tap = async (x, y, held = 0) => { await touch("touchStart", [x, y]); if (held) await wait(held); await touch("touchEnd"); };
const swipe = async (x, y, to_x, to_y, held = 0) => {
    await touch("touchStart", [x, y]);
    if (held) await wait(held);
    for (let i = 1; i <= 5; ++i) await touch("touchMove", [between(x, to_x, i / 5), between(y, to_y, i / 5)]);
    await touch("touchEnd");
};
const press_key = async name => { await page.keyboard.down(name); await wait(0); };
const let_key = async name => { await page.keyboard.up(name); await wait(0); };

const NUMBERS = {  // lines of numbers
    wait,
    async watch(seconds) {
        await page.evaluate(() => hands.hold(false));
        await page.waitForTimeout(seconds * 1000);
        await page.evaluate(() => hands.hold(true));
    },
    click,
    double: (x, y) => click(x, y, "left", 2),
    async move(x, y) { await page.mouse.move(x, y); await wait(0); },
    async wheel(pixels) { await page.mouse.wheel(0, pixels); await wait(0); },
    async drag(x, y, to_x, to_y, name = "left") {
        await page.mouse.move(x, y);
        await page.mouse.down({ button: name });
        for (let i = 1; i <= 5; ++i) {
            await page.mouse.move(between(x, to_x, i / 5), between(y, to_y, i / 5));
            await wait(0);
        }
        await page.mouse.up({ button: name });
        await wait(0);
    },
    tap: (x, y) => tap(x, y),
    long: (x, y) => tap(x, y, 1),
    finger: (x, y) => touch("touchStart", [x, y]),
    lift: () => touch("touchEnd"),
    swipe: (x, y, to_x, to_y) => swipe(x, y, to_x, to_y),
    box: (x, y, to_x, to_y) => swipe(x, y, to_x, to_y, 1),
    async pinch(x, y, from, to) {
        const pair = apart => [[x - apart / 2, y], [x + apart / 2, y]];
        await touch("touchStart", ...pair(from));
        for (let i = 1; i <= 5; ++i) await touch("touchMove", ...pair(between(from, to, i / 5)));
        await touch("touchEnd");
    },
    async size(width, height) { await page.setViewportSize({ width, height }); await wait(0.2); },
};
const WORDS = {
    async press(name) {
        const at = (await places())[name];
        if (!at) throw new Error("not there");
        await (phone ? tap : click)(at[0] + at[2] / 2, at[1] + at[3] / 2);
    },
    async key(name) {
        for (const part of name.split("+")) await press_key(part);
        for (const part of name.split("+").reverse()) await let_key(part);
    },
    hold: press_key,
    let: let_key,
    async type(text) { for (const letter of text) await WORDS.key(letter); },
    async picture(path) { await page.evaluate(() => hands.show()); await page.screenshot({ path }); },
    async film(words) {
        const [folder, frames, rate = 60] = words.split(" ");
        for (let i = 0; i < frames; ++i) {
            await page.evaluate(milliseconds => hands.show(milliseconds), 1000 / rate);
            await page.screenshot({ path: `${folder}/${String(i).padStart(3, "0")}.png` });
        }
    },
    async list() {
        for (const [name, [x, y, width, height, ...more]] of Object.entries(await places()))
            console.log([x, y, width, height].map(number => number.toFixed(0).padStart(4)).join(" "), "", name, ...more);
    },
    reload: open,
    tell: async script => console.log(JSON.stringify(await page.evaluate(script))),
};

await open(given[0] ?? "");
for await (const line of createInterface({ input: process.stdin })) {
    const what = line.split(" ")[0], rest = line.slice(what.length + 1);
    try {
        if (NUMBERS[what]) await NUMBERS[what](...rest.split(" ").map(word => Number.isNaN(Number(word)) ? word : Number(word)));
        else if (WORDS[what]) await WORDS[what](rest);
        else throw new Error("no such line");
        console.log(`done ${line}`);
    } catch (error) {
        console.log(`fault ${line}: ${error}`);
    }
}
await browser.close();
