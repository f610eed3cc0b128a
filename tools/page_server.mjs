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
