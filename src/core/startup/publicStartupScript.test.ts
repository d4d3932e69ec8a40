// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PUBLIC_STARTUP_MODULE_ERROR_EVENT } from "./publicStartupTexts";

const FAILED = "No pudimos abrir este sitio.";
const replace = vi.fn();

// The script runs on import and keeps its state in module variables such as settled, so each test
// needs a fresh module. The root element has to exist first, or the script doesn't watch the start
// at all.
beforeEach(() => {
  vi.useFakeTimers({ now: 1_700_000_000_000 });
  vi.resetModules();
  document.body.className = "";
  document.body.innerHTML = '<div id="root"></div>';
});

afterEach(async () => {
  // The application mounts, which ends this page's script: it must not answer for the next one.
  document.body.className = "quorvi-app-mounted";
  // Gives the MutationObserver its turn to see the class and settle the script. Its window
  // listeners stay, but from then on they leave module errors alone.
  await Promise.resolve();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  replace.mockReset();
});

/** The page at this address, right after its start-up script has run. */
async function openPage(pathname: string) {
  const href = `http://quorvi.localhost${pathname}`;
  vi.stubGlobal("location", {
    pathname,
    hostname: "quorvi.localhost",
    origin: "http://quorvi.localhost",
    href,
    replace,
  });
  // Imported only after location is stubbed, because the script resolves the route while it loads.
  await import("./publicStartupScript");
}

function readScreen() {
  const label = document.querySelector(".quorvi-startup-shell__label")?.textContent;
  return { label, buttons: [...document.querySelectorAll("button")].map(({ textContent }) => textContent) };
}

/** As the entry does when it can't load a module: true when it must help itself. */
function failToLoadModule(): boolean {
  // dispatchEvent returns false once a listener has called preventDefault, which the script does
  // only when its retry is on the screen.
  return window.dispatchEvent(new Event(PUBLIC_STARTUP_MODULE_ERROR_EVENT, { cancelable: true }));
}

test("says what is loading, and after twelve seconds that it still is", async () => {
  await openPage("/cliente/abc");
  expect(readScreen().label).toBe("Cargando formulario...");
  vi.advanceTimersByTime(12_000);
  expect(readScreen().label).toBe("Seguimos cargando el formulario...");
});

test("takes over the staff's start-up screen of an installed application", async () => {
  const { paintStartupShell } = await import("./startupShell");
  paintStartupShell("Abriendo tu negocio...");
  await openPage("/tienda/la-esquina");
  expect(readScreen().label).toBe("Cargando tienda...");
  expect(document.querySelectorAll(".quorvi-startup-shell")).toHaveLength(1);
});

test("is silent once the application is there, whatever fails later", async () => {
  await openPage("/catalogo/la-esquina");
  // The class alone settles the start: the slow text no longer appears, and the error event stays
  // uncancelled.
  document.body.classList.add("quorvi-app-mounted");
  vi.advanceTimersByTime(12_000);
  expect(failToLoadModule()).toBe(true);
  expect(readScreen()).toEqual({ label: "Cargando catalogo...", buttons: [] });
});

test("offers one way out of a failed start, which the slow text never hides", async () => {
  await openPage("/catalogo/la-esquina");
  expect(failToLoadModule()).toBe(false);
  expect(failToLoadModule()).toBe(false);
  // Offering the retry clears the slow timer, so the twelve seconds pass without replacing the
  // failure text.
  vi.advanceTimersByTime(12_000);
  expect(readScreen()).toEqual({ label: FAILED, buttons: ["Reintentar"] });
});

// Only module scripts from the page's own origin and a known path count. The third script fails on
// its type, the fourth on its origin.
test.each([
  { script: "http://quorvi.localhost/assets/index-1.js", type: "module", label: FAILED },
  { script: "http://quorvi.localhost/src/main.ts", type: "module", label: FAILED },
  { script: "http://quorvi.localhost/assets/old.js", type: "", label: "Cargando catalogo..." },
  { script: "https://ads.example/assets/x.js", type: "module", label: "Cargando catalogo..." },
])("a failed $type script $script leaves the text $label", async ({ script, type, label }) => {
  await openPage("/catalogo/la-esquina");
  const element = document.createElement("script");
  Object.assign(element, { type, src: script });
  document.body.append(element);
  // This event doesn't bubble, so the window sees it only through its capturing listener.
  element.dispatchEvent(new Event("error"));
  // Recovery is put off with a timer of zero, which needs this push to run.
  vi.advanceTimersByTime(0);
  expect(readScreen().label).toBe(label);
});

test("trying again forgets the old build's files, and keeps what was saved for offline use", async () => {
  const kept = ["quorvi-public-catalog-media-v3", "quorvi-inventory-media-v1"];
  // Unlike a soft refresh, the retry also drops the catalog data, and keeps only the two media
  // caches of this list.
  const names = new Set(["quorvi-shell-1", "quorvi-public-catalog-data-v3", ...kept]);
  vi.stubGlobal("fetch", async () => new Response());
  vi.stubGlobal("caches", { keys: async () => [...names], delete: async (name: string) => names.delete(name) });
  await openPage("/catalogo/la-esquina");
  failToLoadModule();
  const retry = document.querySelector("button");
  retry?.click();
  // A second, impatient click must not lead to a second reload.
  retry?.click();
  await expect.poll(() => replace).toHaveBeenCalledOnce();
  // The script passes a URL object, so it is turned into text before the comparison.
  expect(String(replace.mock.calls[0])).toBe("http://quorvi.localhost/catalogo/la-esquina?reload=1700000000000");
  expect([...names]).toEqual(kept);
});
