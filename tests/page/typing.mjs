// Changes the map code of a new game, by keys, by a paste and on a phone's own keyboard:
//   node tools/open_page.mjs "scene=match&menu=start" "" 0 tests/page/typing.mjs
async function press(page, name, finger) {
    const at = await page.waitForFunction(name => window.__tolvarUI?.input_targets[name], name).then(found => found.jsonValue());
    const middle = [at[0] + at[2] / 2, at[1] + at[3] / 2];
    await (finger ? page.touchscreen.tap(...middle) : page.mouse.click(...middle));
}

// Until the game has heard of it.
async function frames(page) {
    for (let frame = 0; frame < 3; ++frame) await page.evaluate(() => new Promise(requestAnimationFrame));
}

async function change_map(page, finger, enter) {
    await press(page, "rules", finger);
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
