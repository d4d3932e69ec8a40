/*
 * Checks where the actions menu opens and how high it may grow, in windows with much or little
 * room around the button.
 */
import { expect, test } from "vitest";
import { placeActionsMenu } from "./actionsMenuPosition";

const phone = { windowWidth: 360, windowHeight: 640, menuHeight: 600 };
const button = { top: 10, right: 348, bottom: 54 };

// With the button's bottom at 544, 640 - 544 - 12 leaves 84 below but 488 above, so the menu opens
// upwards. Its top would be 500 - 488 - 8 = 4, which the margin raises to 12.
test.each([
  { name: "below its button", space: phone, button, place: { top: 62, left: 92, maxHeight: 500 } },
  {
    name: "inside a narrow window",
    space: phone,
    button: { ...button, right: 60 },
    place: { top: 62, left: 12, maxHeight: 500 },
  },
  {
    name: "above, where there is more room",
    space: phone,
    button: { top: 500, right: 348, bottom: 544 },
    place: { top: 12, left: 92, maxHeight: 488 },
  },
  {
    name: "right above its button with a single entry, too",
    space: { ...phone, menuHeight: 54 },
    button: { top: 500, right: 348, bottom: 544 },
    place: { top: 438, left: 92, maxHeight: 488 },
  },
  {
    name: "below on a window that is short everywhere",
    space: { ...phone, windowWidth: 640, windowHeight: 200 },
    button,
    place: { top: 62, left: 92, maxHeight: 160 },
  },
])("opens $name", ({ space, button, place }) => {
  expect(placeActionsMenu({ ...space, button })).toEqual(place);
});
