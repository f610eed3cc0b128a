// Brings the program and the game's files (see portions.txt): what the first picture needs before main(), the rest while
// the game runs.
{
    const FIRST = /[?&]scene=/.test(location.search) ? ["title", "match"] : ["title"];
    const all = [PROGRAM, ...PACKS], first = all.filter(pack => pack === PROGRAM || FIRST.includes(pack.portion));
    const sum = (packs, number) => packs.reduce((sum, pack) => sum + number(pack), 0);
    const left = new Set(PACKS);  // to come
    for (const pack of all) pack.there = new Promise(done => pack.arrived = done);
    Module.portions = {  // the program asks here
        arrivals: 0,
        get to_come() { return left.size; },
        has: portion => ![...left].some(pack => pack.portion === portion),
        share(portion) {
            const packs = PACKS.filter(pack => pack.portion === portion);
            return sum(packs, pack => pack.got ?? 0) / sum(packs, pack => pack.packed);
        },
    };

    const show_progress = () => {
        bar.max = sum(first, pack => pack.packed);
        bar.value = sum(first, pack => pack.got ?? 0);
        const missing = all.filter(pack => pack.fails);
        notice.textContent = missing.length === 0 ? ""
            : missing.some(pack => pack.portion !== "later") ? "The network is gone. The game goes on loading when it is back."
            : "Sounds and buildings of later ages haven't come yet. The game plays on without them and asks again.";
    };

    // Two at a time: one unpacks while the other loads.
    const queue = [...all];
    for (let i = 0; i < 2; ++i) {
        const carrier = new Worker("carrier.js");
        const next = () => {
            const pack = queue.shift();
            if (!pack) return;  // the carrier may still be storing the last one
            carrier.postMessage({ file: pack.file, packed: pack.packed });
            carrier.onmessage = ({ data: { got, fault, content } }) => {
                if (fault) console.warn("Asked for again: " + fault);
                pack.fails = !!fault;
                pack.got = content ? pack.packed : got;
                show_progress();
                if (!content) return;
                pack.arrived(content);
                next();
            };
        };
        carrier.onerror = stopped;
        next();
    }

    // A length, a list of [path, begin, length], and the bytes of all files.
    const put = content => {
        const length = new DataView(content).getUint32(0, true), bytes = new Uint8Array(content, 4 + length);
        for (const [path, begin, size] of JSON.parse(new TextDecoder().decode(new Uint8Array(content, 4, length)))) {
            const [, folder, name] = /(.*)\/(.*)/.exec("/" + path);
            Module.FS_createPath("/", folder, true, true);
            Module.FS_createDataFile(folder, name, bytes.subarray(begin, begin + size), true, true, true);
        }
    };
    Module.preRun = [() => {
        for (const pack of PACKS) {
            const comes_first = first.includes(pack);
            if (comes_first) Module.addRunDependency(pack.file);
            pack.there.then(content => {
                put(content);
                left.delete(pack);
                ++Module.portions.arrivals;
                if (comes_first) Module.removeRunDependency(pack.file);
            });
        }
    }];
    Module.instantiateWasm = (imports, done) => {
        PROGRAM.there.then(program => WebAssembly.instantiate(program, imports))
            .then(({ instance, module }) => done(instance, module)).catch(stopped);
        return {};
    };
}
