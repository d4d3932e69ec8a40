// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import landing from "./landing";
import { escapeLandingText, renderLandingMarkup } from "./landingMarkup";
import { bindBetaPage, mountQuorviBetaPage } from "./QuorviBetaPage";
import { bindLandingPage, mountQuorviLandingPage } from "./QuorviLandingPage";
import { mountQuorviPrivacyPage } from "./QuorviPrivacyPage";

let root: HTMLElement;
const { documentElement } = document;
/**
 * Reads everything that a page may change in the document, to compare it before and after. The
 * tests check `ground` only for being restored, not for its value while a page is shown.
 */
const readFace = () => ({
  title: document.title,
  marker: documentElement.dataset.quorviPublicPage,
  ground: documentElement.style.getPropertyValue("--quorvi-boot-bg"),
  themeColor: document.querySelector('meta[name="theme-color"]')?.getAttribute("content"),
});

// Each test gets a new root, so a binding that is kept for an earlier root can't affect it.
beforeEach(() => {
  document.head.innerHTML = '<title>Quorvi</title><meta name="theme-color" content="#ffffff">';
  root = document.createElement("div");
  document.body.replaceChildren(root);
  // jsdom has no `matchMedia`. This one says yes to every query, including the one for reduced
  // motion, so `revealOnScroll` reveals all parts at once.
  vi.stubGlobal("matchMedia", () => ({ matches: true }));
});
afterEach(() => vi.unstubAllGlobals());

// `stays` tells whether the page's `main` is still in the root after unbinding. Only the privacy
// policy takes it away.
test.each([
  { page: "the home page", mount: mountQuorviLandingPage, marker: "landing", themeColor: "#07090d", stays: true },
  { page: "the privacy policy", mount: mountQuorviPrivacyPage, marker: "privacy", themeColor: "#07090d", stays: false },
  { page: "the beta programme", mount: mountQuorviBetaPage, marker: "beta", themeColor: "#05070a", stays: true },
])("$page gives the document its face, and its own back once", async ({ mount, marker, themeColor, stays }) => {
  const before = readFace();
  const unbind = await mount(root);
  expect(readFace()).toMatchObject({ marker, themeColor });
  unbind();
  expect(readFace()).toEqual(before);
  expect(root.querySelector("main") !== null).toBe(stays);
  // A title set after the first call shows whether the second one restores anything again.
  document.title = "Otro";
  unbind();
  expect(document.title).toBe("Otro");
});

test.each([mountQuorviLandingPage, mountQuorviBetaPage])("a page mounted twice stands there once", async (mount) => {
  const before = readFace();
  await mount(root);
  const main = root.querySelector("main");
  const unbind = await mount(root);
  // `toBe` compares identity: the second mount has to keep the existing element, not build an
  // equal one.
  expect(root.querySelector("main")).toBe(main);
  unbind();
  // Holds only if the first binding ended before the second one noted the earlier face. Otherwise
  // the page's own title and colour would be restored.
  expect(readFace()).toEqual(before);
});

test("a root without the page can't be bound, and stays as it is", () => {
  expect(() => bindLandingPage(root)).toThrow("Landing view unavailable");
  expect(() => bindBetaPage(root)).toThrow("Beta view unavailable");
  expect(documentElement.dataset.quorviPublicPage).toBeUndefined();
});

test("every jump on the home page has a place to land, and its last line the year", async () => {
  await mountQuorviLandingPage(root);
  const jumps = landing.matchAll(/href="(#[^"]+)"/g);
  // The pattern reads the raw markup, so it also finds links inside `template` elements, which a
  // query on the root passes over. The second argument of `expect` names the jump that failed.
  for (const [, target = ""] of jumps) expect(root.querySelector(target), target).not.toBeNull();
  expect(root.querySelector("footer small")?.textContent).toContain(`© ${new Date().getFullYear()} Quorvi.`);
  const hidden = root.querySelectorAll("[data-reveal]:not([data-revealed])");
  expect(hidden).toHaveLength(0);
});

test("the template's year is taken literally, and must have a place", () => {
  expect(renderLandingMarkup("{{QUORVI_YEAR}} {{QUORVI_YEAR}}", { year: 2026 })).toBe("2026 {{QUORVI_YEAR}}");
  expect(() => renderLandingMarkup("", { year: 2026 })).toThrow("Landing template unavailable");
  // An entity in the input is escaped like other text, so `&amp;` becomes `&amp;amp;`.
  expect(escapeLandingText(`<a href="x">'&amp;`)).toBe("&lt;a href=&quot;x&quot;&gt;&#39;&amp;amp;");
  expect(escapeLandingText(undefined)).toBe("");
});

test("an address that names a part of the page opens there", () => {
  const shown: string[] = [];
  // jsdom doesn't implement scrolling. A regular function is needed here, because `this` is the
  // element that is scrolled to.
  Element.prototype.scrollIntoView = function () {
    shown.push(this.id);
  };
  location.hash = "#eliminar-cuenta";
  // Not awaited on purpose of the check: the hash is cleared on the next line, so the page has to
  // read it and scroll before the call returns.
  mountQuorviPrivacyPage(root);
  location.hash = "";
  expect(shown).toEqual(["eliminar-cuenta"]);
});

const findMenu = () => root.querySelector(".quorvi-landing-nav__mobile");

test("the menu opens and closes by its button, and closes by Escape or when a section is chosen", async () => {
  await mountQuorviLandingPage(root);
  const button = root.querySelector<HTMLElement>(".quorvi-landing-nav__menu");
  button?.click();
  expect(findMenu()).not.toBeNull();
  expect(button?.getAttribute("aria-label")).toBe("Cerrar menú");
  button?.click();
  expect(findMenu()).toBeNull();
  button?.click();
  // With the focus on a link in the menu, Escape removes the focused element, and the button has
  // to receive the focus.
  findMenu()?.querySelector<HTMLElement>("a")?.focus();
  document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  expect(findMenu()).toBeNull();
  expect(document.activeElement).toBe(button);
  button?.click();
  findMenu()?.querySelector<HTMLElement>("a")?.click();
  expect(findMenu()).toBeNull();
  expect(button?.getAttribute("aria-expanded")).toBe("false");
});

// The first row meets all the conditions for swallowing a click, and each of the others breaks
// just one: the time, the place or the pointer.
test.each([
  { what: "right after the touch and near it", delayMs: 300, distance: 10, pointerId: 1, isSwallowed: true },
  { what: "too late", delayMs: 801, distance: 0, pointerId: 1, isSwallowed: false },
  { what: "somewhere else", delayMs: 100, distance: 25, pointerId: 1, isSwallowed: false },
  { what: "of another finger", delayMs: 100, distance: 0, pointerId: 2, isSwallowed: false },
])("a touch beside the menu closes it; a click $what is swallowed: $isSwallowed", async (click) => {
  await mountQuorviLandingPage(root);
  root.querySelector<HTMLElement>(".quorvi-landing-nav__menu")?.click();
  const heading = root.querySelector("h1");
  if (!heading) throw new Error("The page has no heading.");
  const reached = vi.fn();
  heading.addEventListener("click", reached);
  // Faked only after the mount has been awaited. The delays then pass without real waiting.
  vi.useFakeTimers();
  const touch = { bubbles: true, cancelable: true, pointerId: 1, clientX: 5, clientY: 5 };
  heading.dispatchEvent(new PointerEvent("pointerdown", touch));
  vi.advanceTimersByTime(click.delayMs);
  const { pointerId, distance } = click;
  // The click has to be a `PointerEvent`, since a `MouseEvent` carries no `pointerId`. Only x
  // moves: a distance of 10 puts it at 15, 5.
  heading.dispatchEvent(new PointerEvent("click", { ...touch, pointerId, clientX: 5 + distance }));
  vi.useRealTimers();
  expect(findMenu()).toBeNull();
  expect(reached).toHaveBeenCalledTimes(click.isSwallowed ? 0 : 1);
});
