/*
 * Checks, on a faked clock, that a text which changes during a press reaches the page only after a
 * full second without another press, and that after such a rest it shows at once.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../controls/testing/testPage";
import { useBetweenPresses } from "./useBetweenPresses";

const show = prepareTestPage();
const Strip = ({ text }: { text: string }) => useBetweenPresses(text);
const readPage = () => document.body.textContent;
const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms));

test("nothing moves while somebody presses, nor between two presses", () => {
  vi.useFakeTimers();
  show(<Strip text="" />);
  window.dispatchEvent(new Event("pointerdown"));
  show(<Strip text="Conexión lenta" />);
  pass(5_000);
  window.dispatchEvent(new Event("pointerup"));
  pass(900);
  // This press begins 900 ms into the rest and starts it anew: 900 ms after its end the old text
  // still stands, and 100 ms more bring the new one.
  window.dispatchEvent(new Event("pointerdown"));
  window.dispatchEvent(new Event("pointerup"));
  pass(900);
  expect(readPage()).toBe("");
  // No press can begin between the end of the rest and the change.
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", false);
  vi.advanceTimersByTime(100);
  expect(readPage()).toBe("Conexión lenta");
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  show(<Strip text="Sin conexion" />);
  expect(readPage()).toBe("Sin conexion");
});
