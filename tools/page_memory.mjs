// Measures what a match takes in the page: the program's memory, and what it has given to the graphics card.
//   node tools/page_memory.mjs ["scene=match&seed=7&sides=8&size=768" [steps]]
import { chromium } from "playwright-core";
import { CHROMIUM, serve_page } from "./page_server.mjs";

const [query = "scene=match&seed=7&sides=8&size=768&start_age=4&reveal=visible&turbo=50", steps = 24000] = process.argv.slice(2);
const server = await serve_page();
const browser = await chromium.launch(CHROMIUM);
const page = await browser.newPage({ viewport: { width: 1280, height: 720 } });

// Counts at the door of the card. Small copies of a picture take a third more.
await page.addInitScript(() => {
    const card = window.card = { textures: new Map(), buffers: new Map(), targets: new Map() };
    const { prototype } = WebGL2RenderingContext, gl = prototype;
    const before = (name, work) => {
        const own = prototype[name];
        prototype[name] = function (...given) { work.call(this, ...given); return own.apply(this, given); };
    };
    const TEXEL = new Map([[gl.R8, 1], [gl.RG8, 2], [gl.DEPTH_COMPONENT16, 2], [gl.R32F, 4], [gl.RGBA16F, 8], [gl.RGBA32F, 16]]);  // others take 4
    const bound = (context, target) => context.getParameter(
        target === gl.TEXTURE_2D ? gl.TEXTURE_BINDING_2D : target === gl.TEXTURE_3D ? gl.TEXTURE_BINDING_3D : gl.TEXTURE_BINDING_2D_ARRAY);
    const keep = (context, target, level, format, texels) => {
        if (level === 0) card.textures.set(bound(context, target), texels * (TEXEL.get(format) ?? 4));
    };
    before("texImage2D", function (target, level, format, width, height) { keep(this, target, level, format, width * height); });
    before("texImage3D", function (target, level, format, width, height, depth) { keep(this, target, level, format, width * height * depth); });
    before("generateMipmap", function (target) {
        const texture = bound(this, target), bytes = card.textures.get(texture);
        if (!texture.whole) card.textures.set(texture, bytes * 4 / 3);
        texture.whole = true;
    });
    before("bufferData", function (target, data, use, begin, length) {
        const buffer = this.getParameter(target === gl.ELEMENT_ARRAY_BUFFER ? gl.ELEMENT_ARRAY_BUFFER_BINDING
            : target === gl.UNIFORM_BUFFER ? gl.UNIFORM_BUFFER_BINDING : gl.ARRAY_BUFFER_BINDING);
        card.buffers.set(buffer, typeof data === "number" ? data : length || data.byteLength);
    });
    before("renderbufferStorageMultisample", function (target, samples, format, width, height) {
        card.targets.set(this.getParameter(gl.RENDERBUFFER_BINDING), width * height * Math.max(samples, 1) * (format === gl.RGBA16F ? 8 : 4));
    });
    for (const name of ["drawArrays", "drawElements", "drawArraysInstanced", "drawElementsInstanced"]) prototype[name] = () => {};  // takes time, not room
    before("deleteTexture", texture => card.textures.delete(texture));
    before("deleteBuffer", buffer => card.buffers.delete(buffer));
    before("deleteRenderbuffer", target => card.targets.delete(target));
});
await page.goto(`${server.address}?${query}`);
// Nobody leads the player's own side: the match stops when it falls.
await page.waitForFunction(steps => window.__tolvarMetrics?.steps >= steps || window.__tolvarMetrics?.paused, Number(steps), { timeout: 3600000 });
const { heap, card, steps: at } = await page.evaluate(() => {
    const sum = kind => [...card[kind].values()].reduce((sum, bytes) => sum + bytes, 0);
    return { heap: Module.HEAP8.length, steps: __tolvarMetrics.steps, card: { textures: sum("textures"), buffers: sum("buffers"), targets: sum("targets") } };
});
const megabytes = bytes => `${(bytes / 1e6).toFixed(0)} MB`;
const total = Object.values(card).reduce((sum, bytes) => sum + bytes, 0);
console.log(`after ${at} steps: ${megabytes(heap)} of the page's, ${megabytes(total)} of the card's ` +
            `(${Object.entries(card).map(([kind, bytes]) => `${kind} ${megabytes(bytes)}`).join(", ")})`);
await browser.close();
server.close();
