// Serves the built page on this machine, if asked no faster than a line of so many Mbit/s, whose plug can be pulled.
import { createServer } from "node:http";
import { readFile } from "node:fs/promises";
import { extname, join, normalize } from "node:path";

const FOLDER = new URL("../build/page", import.meta.url).pathname;
const KINDS = { ".html": "text/html", ".js": "text/javascript", ".wasm": "application/wasm" };
const PIECE = 16384;

export async function serve_page(mbits = Infinity) {
    const line = { sent: 0, plugged: true };
    let free = 0;  // when the line has sent all that was given to it so far
    const server = createServer(async (request, answer) => {
        if (!line.plugged) return request.socket.destroy();
        const path = join(FOLDER, normalize(new URL(request.url, "http://page").pathname));
        const bytes = await readFile(path).catch(() => null);
        if (!bytes) return answer.writeHead(404).end();
        answer.writeHead(200, { "Content-Type": KINDS[extname(path)] ?? "application/octet-stream",
                                "Content-Length": bytes.length });
        if (mbits === Infinity) {
            line.sent += bytes.length;
            return answer.end(bytes);
        }
        for (let at = 0; at < bytes.length; at += PIECE) {
            free = Math.max(free, Date.now()) + PIECE * 8 / mbits / 1000;
            if (free > Date.now()) await new Promise(done => setTimeout(done, free - Date.now()));
            if (answer.destroyed) return;
            answer.write(bytes.subarray(at, at + PIECE));
            line.sent += Math.min(PIECE, bytes.length - at);
        }
        answer.end();
    }).listen(0, "127.0.0.1");
    await new Promise(ready => server.once("listening", ready));
    line.address = `http://127.0.0.1:${server.address().port}/index.html`;
    line.close = () => server.close();
    line.pull = () => {
        line.plugged = false;
        server.closeAllConnections();
    };
    return line;
}

export const CHROMIUM = {
    executablePath: "/usr/bin/chromium",
    args: ["--use-angle=swiftshader", "--enable-unsafe-swiftshader"],  // WebGL2 without a graphics card
};

// For the page itself: what follows costs the processor no picture.
export const draw_nothing = () => {
    for (const name of ["clear", "drawArrays", "drawElements", "drawArraysInstanced", "drawElementsInstanced", "generateMipmap", "blitFramebuffer"])
        WebGL2RenderingContext.prototype[name] = () => {};
};

// A processor that draws is given other work than a graphics card. With this the program takes it for one.
export const claim_card = () => {
    const { prototype } = WebGL2RenderingContext, asked = prototype.getParameter;
    const RENDERER = 0x1F01, UNMASKED_RENDERER = 0x9246;
    prototype.getParameter = function(name) { return name === RENDERER || name === UNMASKED_RENDERER ? "a card" : asked.call(this, name); };
};

// A saved match of this machine, as "load_from=/saved.dat".
export const bring_save = async (page, file) => page.addInitScript(saved => {
    // It lies there before the program looks for it.
    const wait = setInterval(() => {
        if (!window.Module?.FS_createDataFile) return;
        clearInterval(wait);
        const create = Module.FS_createDataFile;
        Module.FS_createDataFile = (...given) => {
            Module.FS_createDataFile = create;
            create("/", "saved.dat", Uint8Array.from(atob(saved), c => c.charCodeAt(0)), true, true, true);
            return create(...given);
        };
    }, 1);
}, (await readFile(file)).toString("base64"));
