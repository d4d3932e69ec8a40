/*
 * Plays one touch on a slider that starts at 20: the finger lands, the value goes to 50, the
 * finger moves, the value goes to 80, and the touch ends or is cancelled.
 */
import { act, useState } from "react";
import { expect, test } from "vitest";
import { TouchSafeRangeInput } from "./TouchSafeRangeInput";
import { find, prepareTestPage } from "./testing/testPage";

const show = prepareTestPage();

function Slider() {
  const [value, setValue] = useState(20);
  return (
    <>
      <TouchSafeRangeInput value={value} onChangeValue={setValue} min={0} max={100} />
      <output>{value}</output>
    </>
  );
}

// The cancelled touch stays at its starting point, so there the 20 comes back through the cancel
// alone, not through a vertical move.
test.each([
  { way: "across", to: { x: 60, y: 14 }, end: "touchend", left: "80" },
  { way: "down", to: { x: 12, y: 60 }, end: "touchend", left: "20" },
  { way: "down, until the browser scrolls,", to: { x: 10, y: 10 }, end: "touchcancel", left: "20" },
])("a finger that goes $way leaves the slider at $left", ({ to, end, left }) => {
  show(<Slider />);
  const slider = find<HTMLInputElement>("input");
  const touch = (type: string, ...fingers: { x: number; y: number }[]) => {
    const touches = fingers.map(({ x, y }) => ({ clientX: x, clientY: y }));
    act(() => void slider.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { touches })));
  };
  const slideTo = (value: string) =>
    act(() => {
      // Plain assignment would go through React's value tracking on the element, and the input
      // event would then cause no onChange.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(slider, value);
      slider.dispatchEvent(new Event("input", { bubbles: true }));
    });
  touch("touchstart", { x: 10, y: 10 });
  slideTo("50");
  touch("touchmove", to);
  slideTo("80");
  touch(end);
  expect([slider.value, find("output").textContent]).toEqual([left, left]);
});
