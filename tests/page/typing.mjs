// Changes the map code of a new game, by keys, by a paste and on a phone's own keyboard:
//   node tools/open_page.mjs "scene=match&menu=start" "" 0 tests/page/typing.mjs
function place_of(page, name) {
    return page.waitForFunction(name => window.__tolvarUI?.input_targets[name], name).then(found => found.jsonValue());
}

async function press(page, name, finger) {
    const at = await place_of(page, name);
    const middle = [at[0] + at[2] / 2, at[1] + at[3] / 2];
    await (finger ? page.touchscreen.tap(...middle) : page.mouse.click(...middle));
}

// Until the game has heard of it.
async function frames(page) {
    for (let frame = 0; frame < 3; ++frame) await page.evaluate(() => new Promise(requestAnimationFrame));
}

// The last of the rules lies out of sight on a phone, until a finger draws it up.
async function draw_rules_up(page) {
    const [x, y] = await place_of(page, "rules_population");
    const fingers = await page.context().newCDPSession(page);
    const touch = (type, ...touchPoints) => fingers.send("Input.dispatchTouchEvent", { type, touchPoints });
    await touch("touchStart", { x, y: y + 100 });
    for (const up of [60, 200, 600]) await touch("touchMove", { x, y: Math.max(1, y + 100 - up) }), await frames(page);
    await touch("touchEnd");
    await page.waitForFunction(() => {
        const { rules_map_code: code, overlay_back: back } = window.__tolvarUI.input_targets;
        return code && code[1] + code[3] <= back[1];
    });
}

async function change_map(page, finger, enter) {
    await press(page, "rules", finger);
    if (finger) await draw_rules_up(page);
    await press(page, "rules_map_code", finger);
    await frames(page);
    await enter(page.keyboard);
    await frames(page);
    await press(page, "rules_map_code_use", finger);
    await press(page, "overlay_back", finger);
    await page.waitForFunction(() => window.__tolvarUI.start_settings?.seed === "77", null, { timeout: 20000 });
}

export default async function play(page) {
    await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
    await page.evaluate(() => navigator.clipboard.writeText("IS384-3-77"));
    await change_map(page, false, async keys => { await keys.press("Control+a"); await keys.press("Control+v"); });

    const context = await page.context().browser().newContext({ viewport: { width: 844, height: 390 }, hasTouch: true, isMobile: true });
    const phone = await context.newPage();
    await phone.goto(page.url());
    await change_map(phone, true, async keys => { await keys.press("Backspace"); await keys.insertText("IS384-3-77"); });
    if (await phone.evaluate(() => document.activeElement.tagName) !== "CANVAS") throw new Error("The phone's keyboard stays open");
}
