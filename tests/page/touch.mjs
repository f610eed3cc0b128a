// Plays a match on a phone with real fingers, and looks whether every panel has its place:
//   node tools/open_page.mjs "scene=match&seed=7&sides=2&mouse_probe=1&view=flat" "" 0 tests/page/touch.mjs
// PICTURES=folder keeps what was seen.
const DENSITY = 2, LYING = { width: 844, height: 390 };
const SCREENS = [[844, 390], [667, 375], [390, 844], [1180, 820]], ADDRESS_BAR = 56, FINGER = 44;
const pause = ms => new Promise(done => setTimeout(done, ms));

class Phone {
    static async like(page) {
        const context = await page.context().browser().newContext({ viewport: LYING, deviceScaleFactor: DENSITY, hasTouch: true, isMobile: true });
        const phone = new Phone();
        phone.page = await context.newPage();
        phone.page.on("pageerror", error => { phone.fault = error; });
        phone.fingers = await context.newCDPSession(phone.page);
        const address = page.url();
        await page.goto("about:blank");  // one match at a time
        await phone.page.goto(address);
        return phone;
    }
    match() { return this.page.evaluate(() => window.__tolvarMetrics); }
    panels() { return this.page.evaluate(() => window.__tolvarUI); }
    async until(what, test) {
        for (const end = Date.now() + 60000; ; await pause(100)) {
            const match = await this.match(), panels = await this.panels();
            if (this.fault) throw this.fault;
            if (match?.mouse_probe && panels && test(match, panels)) return match;
            if (Date.now() > end) throw new Error(`${what}: it never came`);
        }
    }
    touch(type, ...points) {
        return this.fingers.send("Input.dispatchTouchEvent", { type, touchPoints: points.map(([x, y], id) => ({ x, y, id })) });
    }
    async tap(at) { await this.touch("touchStart", at), await this.touch("touchEnd"); }
    async picture(name) {
        if (process.env.PICTURES) await this.page.screenshot({ path: `${process.env.PICTURES}/${name}.png` });
    }
}

const points = ([x, y]) => [x / DENSITY, y / DENSITY];
const middle = corners => points([0, 1].map(i => corners.reduce((sum, corner) => sum + corner[i], 0) / 4));
const inside = ([x, y], [left, top, width, height]) => x >= left && y >= top && x <= left + width && y <= top + height;
const is_free = (at, ui) => inside(at, [5, 5, ui.size[0] - 10, ui.size[1] - 10]) && !Object.values(ui.panels).some(panel => inside(at, panel));

function check_places(ui) {
    const all = Object.entries(ui.panels);
    for (const [name, [x, y, width, height]] of all) {
        if (x < -0.5 || y < -0.5 || x + width > ui.size[0] + 0.5 || y + height > ui.size[1] + 0.5) throw new Error(`${name} leaves the screen`);
        for (const [other, [left, top, wide, high]] of all)
            if (other > name && x + width > left + 0.5 && left + wide > x + 0.5 && y + height > top + 0.5 && top + high > y + 0.5)
                throw new Error(`${name} lies over ${other}`);
    }
}

function check_orders(ui) {
    const orders = Object.entries(ui.input_targets).filter(([name]) => name.startsWith("order_"));
    if (!orders.length) throw new Error("Nothing can be ordered");
    for (const [name, [, , width, height]] of orders)
        if (Math.min(width, height) < FINGER - 0.1) throw new Error(`${name} is too small for a finger: ${width} x ${height}`);
}

export default async function play(page) {
    const phone = await Phone.like(page);
    await phone.until("a match", match => match.steps > 5 && match.mouse_probe.units?.length > 0);
    check_places(await phone.panels());
    await phone.picture("phone");

    // A tap chooses a citizen, the next one sends him away.
    let ui = await phone.panels(), match = await phone.match();
    const free = match.mouse_probe.units.filter(unit => unit.role === "citizen" && unit.body.length && is_free(middle(unit.body), ui));
    if (!free.length) throw new Error("No citizen stands free");
    await phone.tap(middle(free[0].body));
    await phone.until("a chosen citizen", (_, now) => now.state !== "nothing");
    ui = await phone.panels();
    check_places(ui);
    await phone.picture("phone-citizen");
    check_orders(ui);
    const [left, top, width, height] = ui.input_targets.order_delete;
    await phone.tap([left + width / 2, top + height / 2]);
    await phone.until("a question", (_, now) => now.awaits === "await_delete");
    await pause(1000);
    if ((await phone.panels()).state === "nothing") throw new Error("One tap deletes");
    const ground = match.mouse_probe.ground.map(place => points(place.screen)).find(at => is_free(at, ui));
    await pause(500);
    await phone.tap(ground);
    await phone.until("an order", now => now.mouse_probe.orders.length > 0);

    // A finger held still draws a box.
    const corner = [ui.size[0] * 0.36, 60], far = [ui.size[0] * 0.75, ui.size[1] * 0.55];
    await phone.touch("touchStart", corner);
    await pause(1500);
    await phone.touch("touchMove", [(corner[0] + far[0]) / 2, far[1]]);
    await phone.touch("touchMove", far);
    await phone.picture("phone-box");
    await phone.touch("touchEnd");
    await phone.until("several people in a box", (_, now) => now.state === "soldiers" || now.state === "citizen");
    await phone.picture("phone-people");
    check_places(await phone.panels());

    // One finger moves the land, two bring it nearer.
    const before = await phone.match();
    await phone.touch("touchStart", far);
    await phone.touch("touchMove", [far[0] - 60, far[1]]);
    await phone.touch("touchMove", [far[0] - 120, far[1]]);
    await phone.touch("touchEnd");
    await phone.until("other land", now => now.camera_target[0] > before.camera_target[0] + 2);
    const [x, y] = [ui.size[0] / 2, ui.size[1] / 2];
    await phone.touch("touchStart", [x - 40, y], [x + 40, y]);
    await phone.touch("touchMove", [x - 50, y], [x + 50, y]);
    await phone.touch("touchMove", [x - 60, y], [x + 60, y]);
    await phone.touch("touchEnd");
    await phone.until("nearer land", now => now.camera_distance < before.camera_distance * 0.8);

    for (const [width, whole] of SCREENS)
        for (const height of [whole, whole - ADDRESS_BAR]) {
            await phone.page.setViewportSize({ width, height });
            await phone.until(`a page of ${width} x ${height}`, (_, now) => now.size[0] === width && now.size[1] === height);
            ui = await phone.panels();
            check_places(ui);
            check_orders(ui);
            await phone.picture(`phone-${width}-${height}`);
        }
}
