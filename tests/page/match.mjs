// Plays a match in the page with real keys and clicks:
//   node tools/open_page.mjs "scene=match&seed=7&sides=2&view=flat" picture.png 1 tests/page/match.mjs
const metrics = page => page.evaluate(() => window.__tolvarMetrics);
async function until(page, what, test) {
    for (const end = Date.now() + 30000; ; await page.waitForTimeout(100)) {
        const now = await metrics(page);
        if (now && test(now)) return now;
        if (Date.now() > end) throw new Error(`${what}: it never came. The match says ${JSON.stringify(now)}`);
    }
}

export default async function play(page) {
    await until(page, "a running match", m => m.scene === "match" && m.steps > 5 && m.units_alive > 0);

    // Everybody around the town goes to the south-east.
    await page.mouse.move(380, 200);
    await page.mouse.down();
    await page.mouse.move(800, 470, { steps: 5 });
    await page.mouse.up();
    await page.evaluate(() => addEventListener("contextmenu", event => { window.browserMenu = !event.defaultPrevented; }));
    await page.mouse.click(900, 480, { button: "right" });  // above the panels
    if (await page.evaluate(() => window.browserMenu)) throw new Error("An order opens the browser's own menu");
    await page.mouse.wheel(0, 300);

    // The keys that search and scroll a page are for the game, those that fill the screen or load anew for the browser.
    const keys = [["Tab", true], ["/", true], ["F5", false], ["F11", false], ["r", false, true], ["+", false, true], ["0", false, true], ["1", true, true]];
    for (const [key, ours, ctrlKey = false] of keys) {
        const press = { key, ctrlKey, code: key, bubbles: true, cancelable: true };
        const free = await page.evaluate(press => Module.canvas.dispatchEvent(new KeyboardEvent("keydown", press)), press);
        if (free === ours) throw new Error(`${key} is ${ours ? "lost to the browser" : "kept from the browser"}`);
    }

    // A key that is let go while Ctrl is held has ended: else the camera would zoom on by itself.
    await page.keyboard.down("-");
    await page.waitForTimeout(300);
    await page.keyboard.down("Control"), await page.keyboard.up("-"), await page.keyboard.up("Control");
    await page.waitForTimeout(1000);
    const { camera_distance } = await metrics(page);
    await page.keyboard.down("="), await page.waitForTimeout(300), await page.keyboard.up("=");
    await until(page, "a nearer camera", m => m.camera_distance < camera_distance - 1);

    await page.keyboard.press("Pause");
    const { steps } = await until(page, "the pause", m => m.paused);
    await page.waitForTimeout(500);
    if ((await metrics(page)).steps !== steps) throw new Error("The match goes on in the pause");
    await page.keyboard.press("Escape");
    await until(page, "the end of the pause", m => !m.paused && m.steps > steps + 20);

    // Nobody wants to hear a match in a page that is hidden.
    for (const [hidden, state] of [[true, "suspended"], [false, "running"]]) {
        await page.evaluate(hidden => {
            Object.defineProperty(document, "hidden", { value: hidden, configurable: true });
            document.dispatchEvent(new Event("visibilitychange"));
        }, hidden);
        await page.waitForFunction(state => AL.currentCtx.audioCtx.state === state, state, { timeout: 10000 });
    }

    // A card that is taken away comes back with everything on it.
    await page.evaluate(async () => {
        const card = Module.ctx.getExtension("WEBGL_lose_context");
        card.loseContext();
        await new Promise(done => setTimeout(done, 200));
        card.restoreContext();
    });
    const { steps: before } = await metrics(page);
    await until(page, "a match that survives a lost card", m => m.steps > before + 20);
}
