/*
 * Checks that a field's menu keeps the field's left edge and width, within a least width and the
 * window's margin.
 */
import { expect, test } from "vitest";
import type { MeasuredMenuSpace } from "./FloatingMenu";
import { placeUnderField } from "./placeUnderButton";

test.each([
  { what: "begins where a narrow field does", field: { left: 98, width: 176 }, menu: { width: 256, right: 446 } },
  { what: "is as wide as a wide field", field: { left: 98, width: 400 }, menu: { width: 400, right: 302 } },
  { what: "stays in the window", field: { left: 680, width: 100 }, menu: { width: 256, right: 12 } },
])("a field's menu $what", ({ field, menu }) => {
  const button = { ...field, top: 100, bottom: 144 } as DOMRect;
  // The width of 0 has no effect, as `placeUnderField` puts its own in: 98 + 256 = 354, so `right`
  // is 800 - 354 = 446.
  const space: MeasuredMenuSpace = { windowWidth: 800, windowHeight: 600, menuWidth: 0, menuHeight: 300, button };
  expect(placeUnderField(space)).toMatchObject({ ...menu, top: 148 });
});
