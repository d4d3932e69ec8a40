import { expect, test } from "vitest";
import { placeListsMenu } from "./listsMenuPlacement";

test.each([
  { where: "at the right of a counter", window: 1_440, button: [860, 960], sideMenu: 288, left: 672, width: 288 },
  { where: "near the side menu", window: 1_024, button: [310, 410], sideMenu: 288, left: 310, width: 288 },
  { where: "on a phone", window: 360, button: [240, 348], sideMenu: 0, left: 60, width: 288 },
  { where: "on a very narrow phone", window: 230, button: [120, 218], sideMenu: 0, left: 12, width: 220 },
])("$where the menu opens under its button", ({ window, button: [left = 0, right = 0], sideMenu, ...place }) => {
  const { where: _, ...expected } = place;
  const menu = placeListsMenu({
    windowWidth: window,
    windowHeight: 800,
    button: { left, right, bottom: 56 },
    sideMenuRight: sideMenu,
  });
  expect(menu).toEqual({ ...expected, top: 64 });
});
