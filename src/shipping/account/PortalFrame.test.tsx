/*
 * Drives the portal with a fake clock, a cleared localStorage and a simulated viewport, so that
 * the countdown, the count of visits and the keyboard's height are under each test's control.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { PortalFrame } from "./PortalFrame";

const show = prepareTestPage();
/**
 * A real EventTarget, so that a test can announce a new height with "resize". The tests share it,
 * hence beforeEach restores the height.
 */
const view = Object.assign(new EventTarget(), { height: 800, offsetTop: 0 });

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers();
  vi.stubGlobal("innerHeight", 800);
  vi.stubGlobal("visualViewport", Object.assign(view, { height: 800 }));
});

const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms));
const open = (walletAllowed = false) =>
  show(<PortalFrame address="/recoleccion" walletAllowed={walletAllowed} onContinueAccountCreated={() => {}} />);
const isNudged = () => findButton("Iniciar sesion").className.includes("bounce");
const readButtons = () => [...document.querySelectorAll("button")].map(({ textContent }) => textContent);

test("the first visit takes the time to read how to sign in, and the first three point at the button", () => {
  open();
  // Four of the five seconds pass, which leaves (1) on the disabled button.
  pass(4_000);
  expect(findButton("Entendido (1)").disabled).toBe(true);
  pass(1_000);
  click(findButton("Entendido"));
  expect(isNudged()).toBe(true);
  pass(1_000);
  expect(isNudged()).toBe(false);

  // Rendering null unmounts the portal, so each open counts as a new visit. Visits 2 and 3 still
  // nudge, visit 4 doesn't.
  const nudges = [2, 3, 4].map(() => {
    show(null);
    open();
    expect(document.querySelector('[role="alertdialog"]')).toBeNull();
    return isNudged();
  });
  expect(nudges).toEqual([true, true, false]);
});

test("a shortcut leads to its page, says what to do there, and leaves the store's money to who may see it", () => {
  localStorage.setItem("quorvi-99envios-portal-warning-seen", "1");
  open();
  const choose = (label: string) => {
    click(findButton("Mas accesos 99Envios"));
    // Read before the click, while the menu's entries are still on the page.
    const buttons = readButtons();
    click(findButton(label));
    return buttons;
  };
  expect(choose("Genera manifiesto")).not.toContain("Retirar");
  expect(find("iframe").getAttribute("src")).toBe("/dashboard99/envios-completos");
  expect(find('[role="status"]').textContent).toMatch(/^Para generar el manifiesto, baja en 99Envios/);
  // The portal stays mounted here, so the manifest's notice remains until the next shortcut, which
  // has none, clears it.
  open(true);
  expect(choose("Ver guias")).toEqual(expect.arrayContaining(["Ver saldo", "Retirar"]));
  expect(document.querySelector('[role="status"]')).toBeNull();
});

test("the portal keeps above a phone's keyboard, without its bar", () => {
  localStorage.setItem("quorvi-99envios-portal-warning-seen", "1");
  open();
  // Of the 800 px, 300 now belong to the keyboard.
  view.height = 500;
  view.dispatchEvent(new Event("resize"));
  pass(1_000);
  expect(readButtons()).toEqual([]);
  expect(find("[style]").style.maxHeight).toContain("500px");
});
