// A worker that brings packed files: from what the browser keeps, else from the network, for as long as it takes.
// Everything slow happens here, so that nothing stutters in the page.
//   in   { file, packed }      one at a time, with its packed size
//   out  { file, got }         bytes so far
//        { file, fault }       it didn't come and is asked for again
//        { file, content }     an ArrayBuffer
const RETRY = 2000, SILENCE = 15000;  // milliseconds
const pause = time => new Promise(done => setTimeout(done, time));
const kept = (async () => {
    try {
        return await caches.open("packs");
    } catch (fault) {
        return null;  // not on a page without https, nor where the player allows none: the browser's own cache remains
    }
})();

const unpacked = answer => new Response(answer.body.pipeThrough(new DecompressionStream("gzip"))).arrayBuffer();

async function fetched({ file, packed }, cache) {
    const stop = new AbortController();
    let silence;
    const heard = () => {
        clearTimeout(silence);
        silence = setTimeout(() => stop.abort(), SILENCE);
    };
    try {
        heard();
        const answer = await fetch(file, { signal: stop.signal, cache });
        if (!answer.ok) throw new Error(`${file}: ${answer.status}`);
        const bytes = new Uint8Array(packed), from = answer.body.getReader();
        for (let got = 0; ; ) {
            const { done, value } = await from.read();
            if (done && got === packed) return bytes;
            if (done) throw new Error(`${file}: ${got} of ${packed} bytes`);
            bytes.set(value, got);
            heard();
            postMessage({ file, got: got += value.length });
        }
    } finally {
        clearTimeout(silence);
    }
}

async function bring(pack) {
    const store = await kept;
    const old = await store?.match(pack.file);
    if (old) {
        try {
            return { content: await unpacked(old) };
        } catch (fault) {
            await store.delete(pack.file);  // damaged on the disk
        }
    }
    // Its name changes with its content: whatever the browser has of that name is right, unless that was the fault.
    for (let cache = "force-cache"; ; cache = "reload") {
        try {
            const bytes = await fetched(pack, cache);
            return { content: await unpacked(new Response(bytes)), bytes };
        } catch (fault) {
            postMessage({ file: pack.file, fault: String(fault) });
            await pause(RETRY);
        }
    }
}

onmessage = async ({ data: pack }) => {
    const { content, bytes } = await bring(pack);
    postMessage({ file: pack.file, content }, [content]);
    if (bytes) (await kept)?.put(pack.file, new Response(bytes)).catch(() => {});  // without room it comes anew next time
};
