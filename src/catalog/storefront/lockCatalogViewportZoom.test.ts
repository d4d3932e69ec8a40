// @vitest-environment jsdom
import { expect, test } from "vitest";
import { lockCatalogViewportZoom } from "./lockCatalogViewportZoom";

// A cancelled pinch and an untouched key press show the two sides of the lock, and the last check
// shows that ending it gives the pinch back.
test("fingers don't zoom the page, and a computer's keys do", () => {
  document.head.innerHTML = '<meta name="viewport" content="width=device-width">';
  const unlock = lockCatalogViewportZoom();
  // dispatchEvent returns false once a listener has called preventDefault, which only works on
  // events made with cancelable set.
  const isLocked = (event: Event) => !document.dispatchEvent(event);
  const pinch = () => new WheelEvent("wheel", { ctrlKey: true, cancelable: true });
  expect(isLocked(pinch())).toBe(true);
  expect(isLocked(new KeyboardEvent("keydown", { key: "+", ctrlKey: true, cancelable: true }))).toBe(false);
  unlock();
  expect(isLocked(pinch())).toBe(false);
});
