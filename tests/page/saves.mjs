// A match that saved itself is still there when the page is opened again:
//   node tools/open_page.mjs "scene=match&seed=7&turbo=50&view=flat" "" 1 tests/page/saves.mjs
const SAVE = "/user/tolvar_autosave.dat", AUTOSAVE_STEPS = 3000;
const WAIT = { timeout: 60000 };
const reach_save = page => page.waitForFunction(steps => window.__tolvarMetrics?.steps >= steps, AUTOSAVE_STEPS, WAIT);

// The browser writes its database beside the game.
const is_kept = path => new Promise(answer => {
    const asked = indexedDB.open("/user");
    asked.onsuccess = () => {
        const found = asked.result.transaction("FILE_DATA").objectStore("FILE_DATA").getKey(path);
        found.onsuccess = () => { asked.result.close(); answer(found.result === path); };
    };
});

export default async function play(page) {
    await reach_save(page);
    await page.waitForFunction(is_kept, SAVE, WAIT);
    await page.goto(page.url().replace(/\?.*/, "?scene=match&seed=7&load_from=" + SAVE));
    await reach_save(page);  // at ordinary speed five minutes away from a new match
}
