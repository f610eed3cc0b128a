// Brings the program and the game's files (see portions.txt): what the first picture needs first, the rest while the game
// runs, as it asks for them.
{
    const FIRST = /[?&]scene=/.test(location.search) ? ["rules", "title", "match"] : ["rules", "title"];
    // A match is made while its pictures are still coming. Whatever else is shown needs them at once.
    const BEFORE_MAIN = /[?&]scene=match\b/.test(location.search) ? ["rules"] : FIRST;
    const AWAITED = 0, MISSED = 1, WANTED = 2;  // how urgent a pack is
    const all = [PROGRAM, ...PACKS], first = all.filter(pack => pack === PROGRAM || FIRST.includes(pack.portion));
    const home = new Map();  // path -> pack
    for (const pack of PACKS) {
        for (const folder in pack.files)
            for (const name in pack.files[folder]) home.set(`${folder}/${name}`, pack);
    }
    for (const pack of all) pack.there = new Promise(done => pack.arrived = done);

    const queue = [], idle = [];  // packs to bring, and carriers without one
    const ask = (packs, urgency) => {
        for (const pack of packs) {
            if (pack.urgency === undefined) queue.push(pack);
            pack.urgency = Math.min(urgency, pack.urgency ?? urgency);
        }
        queue.sort((a, b) => a.urgency - b.urgency);  // equals stay in their order
        while (queue.length > 0 && idle.length > 0) idle.pop()(queue.shift());
    };

    const sum = (packs, number) => packs.reduce((sum, pack) => sum + number(pack), 0);
    const awaited = () => all.filter(pack => pack.urgency === AWAITED);
    const share = packs => sum(packs, pack => pack.got ?? 0) / sum(packs, pack => pack.packed);
    Module.portions = {  // the program asks here
        want: (portion, first) => ask(PACKS.filter(pack => pack.portion === portion), first ? AWAITED : WANTED),
        come: () => awaited().every(pack => pack.here) ? 1 : Math.min(share(awaited()), 0.999),
        isComing: path => home.has(path) && !home.get(path).here,
        miss: path => ask([home.get(path)], MISSED),
        isBusy: () => all.some(pack => pack.urgency !== undefined && !pack.here),
    };

    const show_progress = () => {
        bar.value = share(first);
        const missing = all.filter(pack => pack.fails);
        const names = [...new Set(missing.map(pack => NAMES[pack.portion] ?? `the ${pack.portion} age`))].join(", ");
        notice.textContent = missing.length === 0 ? ""
            : missing.some(pack => pack.urgency === AWAITED) ? "The network is gone. The game goes on loading when it is back."
            : `Still missing: ${names}. The game plays on without them and asks again.`;
    };
    const NAMES = { match: "the land", sounds: "sounds", worldwar: "the age of the world wars" };

    // Three at a time: some unpack while another loads.
    for (let i = 0; i < 3; ++i) {
        const carrier = new Worker("carrier.js");
        carrier.onerror = stopped;
        const carry = pack => {
            carrier.onmessage = ({ data: { got, fault, content } }) => {
                if (fault) console.warn("Asked for again: " + fault);
                pack.fails = !!fault;
                pack.got = content ? pack.packed : got;
                show_progress();
                if (!content) return;
                pack.arrived(content);
                idle.push(carry);  // it may still be storing this one
                ask([]);
            };
            carrier.postMessage({ file: pack.file, packed: pack.packed });
        };
        idle.push(carry);
    }
    ask(first, AWAITED);

    const put = (pack, content) => {
        const bytes = new Uint8Array(content);
        for (const folder in pack.files) {
            Module.FS_createPath("/", folder, true, true);
            for (const name in pack.files[folder]) {
                const [begin, size] = pack.files[folder][name];
                Module.FS_createDataFile("/" + folder, name, bytes.subarray(begin, begin + size), true, true, true);
            }
        }
        pack.here = true;
    };
    Module.preRun = [() => {
        for (const pack of PACKS) {
            const needed = BEFORE_MAIN.includes(pack.portion);
            if (needed) Module.addRunDependency(pack.file);
            pack.there.then(content => {
                put(pack, content);
                if (needed) Module.removeRunDependency(pack.file);
            });
        }
    }];
    Module.instantiateWasm = (imports, done) => {
        PROGRAM.there.then(program => {
            PROGRAM.here = true;
            return WebAssembly.instantiate(program, imports);
        }).then(({ instance, module }) => done(instance, module)).catch(stopped);
        return {};
    };
}
