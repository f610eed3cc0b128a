// Compiled into the program (--pre-js). Text that no key brings to the canvas: a phone shows its keyboard only for a field
// of the page's own, and what was copied elsewhere comes with a paste. "\b" and "\n" stand for the keys of that name.
{
    const SEED = " ".repeat(32);  // an empty field would keep Backspace to itself
    const field = document.createElement("input");
    Object.assign(field, { autocomplete: "off", autocapitalize: "off", spellcheck: false });
    field.setAttribute("autocorrect", "off");
    field.style.cssText = "position: fixed; padding: 0; border: 0; opacity: 0; font-size: 16px";  // a smaller one makes phones zoom
    let typing = false, by_finger = false, last = "", typed = "";
    const start = () => { field.value = last = SEED; };

    field.addEventListener("input", () => {
        let same = 0;
        while (same < last.length && last[same] === field.value[same]) ++same;
        typed += "\b".repeat([...last.slice(same)].length) + field.value.slice(same);
        last = field.value;
        if (last.length < SEED.length / 2) start();
    });
    field.addEventListener("keydown", event => { if (event.key === "Enter") typed += "\n"; });
    window.addEventListener("pointerdown", event => { by_finger = event.pointerType === "touch"; }, true);
    window.addEventListener("keydown", event => {  // else SDL keeps the paste from happening
        if (typing && (event.ctrlKey || event.metaKey) && event.key.toLowerCase() === "v") event.stopImmediatePropagation();
    }, true);
    window.addEventListener("paste", event => {
        if (!typing || event.target === field) return;
        event.preventDefault();
        typed += event.clipboardData.getData("text").replace(/[\b\r\n]/g, "");
    });

    // Over the game's own field, so that the phone moves it above its keyboard and a second tap opens that again.
    Module["typeAt"] = (left, top, width, height) => {
        const begins = !typing;
        if (begins) typing = true, typed = "";
        if (!by_finger) return;
        Object.assign(field.style, { left: left + "px", top: top + "px", width: width + "px", height: height + "px" });
        if (!begins) return;
        start();
        document.body.append(field);
        field.focus();
    };
    Module["stopTyping"] = () => {
        typing = false;
        field.remove();
        Module["canvas"].focus();
    };
    Module["takeTyped"] = () => {
        const text = typed;
        typed = "";
        return text;
    };
}
