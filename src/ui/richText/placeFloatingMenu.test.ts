/*
 * Checks `placeFloatingMenu` with the real toolbar layouts in small windows, comparing the whole
 * result, so a place with both `top` and `bottom` set would fail.
 */
import { expect, test } from "vitest";
import { placeFloatingMenu, richTextPopoverLayout } from "./placeFloatingMenu";

const { color, font, size } = richTextPopoverLayout;
const phone = { windowWidth: 360, windowHeight: 740 };

// In the second case, 740 - 644 - 20 = 76 px are left below and 580 above. The menu wants 320, so
// it opens upwards, with `bottom` at 740 - 600 + 8 = 148. In the third, 200 px above beat 146
// below, and `left` is held at 360 - 224 - 12 = 124.
test.each([
  {
    name: "below its button",
    layout: color,
    space: { ...phone, button: { top: 100, right: 144, bottom: 144, left: 100 } },
    place: { left: 100, width: 224, maxHeight: 430, top: 152 },
  },
  {
    name: "above a button near the bottom edge",
    layout: size,
    space: { ...phone, button: { top: 600, right: 300, bottom: 644, left: 240 } },
    place: { left: 80, width: 220, maxHeight: 320, bottom: 148 },
  },
  {
    name: "where there is more room beside a keyboard",
    layout: color,
    space: { ...phone, windowHeight: 430, button: { top: 220, right: 324, bottom: 264, left: 280 } },
    place: { left: 124, width: 224, maxHeight: 200, bottom: 218 },
  },
  {
    name: "inside a window that is narrower",
    layout: font,
    space: { windowWidth: 250, windowHeight: 740, button: { top: 100, right: 244, bottom: 144, left: 200 } },
    place: { left: 12, width: 226, maxHeight: 330, top: 152 },
  },
])("opens $name", ({ layout, space, place }) => {
  expect(placeFloatingMenu(space, layout)).toEqual(place);
});
