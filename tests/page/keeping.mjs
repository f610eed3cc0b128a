// What the browser keeps of several tabs, and what a player hears where it keeps nothing or can't draw:
//   node tools/open_page.mjs "scene=match&seed=7&sides=2&view=flat" "" 0 tests/page/keeping.mjs
const WAIT = { timeout: 60000 };
const has_note = note => window.__tolvarUI?.saved_note === note;

async function press(page, name) {
    const at = await page.waitForFunction(name => window.__tolvarUI?.input_targets[name], name, WAIT).then(found => found.jsonValue());
    await page.mouse.click(at[0] + at[2] / 2, at[1] + at[3] / 2);
}
const info = slot => `/user/tolvar_save${slot === 1 ? "" : "_" + slot}.json`;
const read = (page, slot) => page.evaluate(path => FS.readFile(path, { encoding: "utf8" }), info(slot));

// From the card of the saves. The answer is what lies beside the save, which is another text each time.
async function save(page, slot, taken) {
    await press(page, "slot_" + slot);
    if (taken) {
        await page.waitForFunction(slot => window.__tolvarUI.confirm_pending === "slot_" + slot, slot, WAIT);
        await press(page, "slot_" + slot);
    }
    await page.waitForFunction(has_note, "Saved in slot " + slot, WAIT);
    return read(page, slot);
}
async function open_saves(page) {
    await press(page, "menu");
    await press(page, "save_game");
    await page.waitForFunction(() => window.__tolvarUI.overlay === "save", null, WAIT);
}
async function expect_text(page, selector, part) {
    await page.waitForFunction(([selector, part]) => document.querySelector(selector)?.textContent.includes(part), [selector, part], WAIT);
}

async function two_tabs(browser, address) {
    const profile = await browser.newContext();
    const [page, other] = [await profile.newPage(), await profile.newPage()];
    await page.goto(address);
    await other.goto(address);
    await open_saves(page);
    await open_saves(other);
    const told = {};
    told[1] = await save(page, 1);
    told[2] = await save(other, 2);
    told[3] = await save(page, 3);
    // Each tab knows by now what the other has saved, and asks before it goes over that.
    told[1] = await save(other, 1, true);
    told[2] = await save(page, 2, true);
    told[3] = await save(other, 3, true);
    other.goto("chrome://crash").catch(() => {});
    await other.waitForEvent("crash");
    told[2] = await save(page, 2, true);

    const next = await profile.newPage();
    await next.goto(address.replace(/\?.*/, ""));
    await next.waitForFunction(() => Module.calledRun, null, WAIT);
    for (const slot of [1, 2, 3])
        if (await read(next, slot) !== told[slot]) throw new Error(`Slot ${slot} isn't what was told as saved`);
    await profile.close();
}

// Two matches that were never saved before, left in the same instant.
async function closed_at_once(browser, address) {
    const profile = await browser.newContext();
    const tabs = [await profile.newPage(), await profile.newPage()];
    for (const tab of tabs) await tab.goto(address);
    for (const tab of tabs) await tab.waitForFunction(() => window.__tolvarMetrics?.steps >= 10, null, WAIT);
    await Promise.all(tabs.map(tab => tab.goto("about:blank")));
    const next = await profile.newPage();
    await next.goto(address.replace(/\?.*/, ""));
    await next.waitForFunction(() => Module.calledRun, null, WAIT);
    const found = await next.evaluate(() => FS.readdir("/user").filter(name => name.endsWith(".dat")));
    if (found.length !== 2) throw new Error(`Of two matches that were left at once there is only ${found}`);
    await profile.close();
}

// The browser takes the save, and says a little later that it has no room for it.
async function without_room(browser, address) {
    const page = await browser.newPage();
    await page.goto(address);
    await open_saves(page);
    const devtools = await page.context().newCDPSession(page);
    await devtools.send("Storage.overrideQuotaForOrigin", { origin: new URL(address).origin, quotaSize: 1000 });
    await press(page, "slot_1");
    await page.waitForFunction(() => window.__tolvarUI.saved_note, null, WAIT);
    const note = await page.evaluate(() => window.__tolvarUI.saved_note);
    if (note !== "Not saved") throw new Error(`Without any room the match is "${note}"`);
    await page.close();
}

// A page that lacks something, made so by a script.
async function poorer(browser, lacking, address) {
    const context = await browser.newContext();
    await context.addInitScript(lacking);
    const poor = await context.newPage();
    poor.asked = [];
    poor.on("request", request => poor.asked.push(request.url()));
    poor.on("pageerror", error => { poor.fault = error; });
    await poor.goto(address);
    return poor;
}

async function without_storage(browser, address) {
    const poor = await poorer(browser, () => { IDBFactory.prototype.open = () => { throw new DOMException("no", "SecurityError"); }; }, address);
    await expect_text(poor, "#told", "keeps nothing");
    await open_saves(poor);
    await press(poor, "slot_1");
    await poor.waitForFunction(has_note, "Not saved", WAIT);
    await press(poor, "overlay_back");
    for (let times = 0; times < 2; ++times) await press(poor, "main_menu");
    await poor.waitForFunction(() => window.__tolvarUI.overlay === "unsaved", null, WAIT);
    if (poor.fault) throw poor.fault;
    if (process.env.PICTURES) await poor.screenshot({ path: `${process.env.PICTURES}/unsaved.png` });
    await press(poor, "leave_unsaved");
    await poor.waitForFunction(() => window.__tolvarTitle?.ready, null, WAIT);
    await poor.context().close();
}

async function without_webgl2(browser, address) {
    const poor = await poorer(browser, () => {
        const usual = HTMLCanvasElement.prototype.getContext;
        HTMLCanvasElement.prototype.getContext = function (kind, ...more) { return kind === "webgl2" ? null : usual.call(this, kind, ...more); };
    }, address);
    await expect_text(poor, "#loading", "WebGL 2");
    if (poor.asked.length > 1) throw new Error("A page that can't draw loads " + poor.asked.slice(1));
    if (process.env.PICTURES) await poor.screenshot({ path: `${process.env.PICTURES}/no_webgl2.png` });
    await poor.context().close();
}

export default async function play(page) {
    const browser = page.context().browser(), address = page.url();
    await page.goto("about:blank");  // one match less
    for (const part of [without_webgl2, two_tabs, closed_at_once, without_room, without_storage]) await part(browser, address);
}
