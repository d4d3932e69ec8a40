/*
 * Checks that `writeSizesInPixels` replaces both browser notations of a font size, the word and
 * the number, with pixels.
 */
import { expect, test } from "vitest";
import { writeSizesInPixels } from "./textCommands";

// "xx-large" is at place 4 of the words, and 6 - 2 is 4 too, so both become 28px. Size 1 gives
// place -1: it only loses its attribute.
test.each([
  ["Chromium", '<span style="font-size: xx-large">Pan</span>', '<span style="font-size: 28px;">Pan</span>'],
  ["Firefox", '<font size="6">Pan</font>', '<font style="font-size: 28px;">Pan</font>'],
  ["another page", '<font size="1">Pan</font>', "<font>Pan</font>"],
])("a size as %s writes it becomes one that is stored", (_, written, kept) => {
  const area = document.createElement("div");
  area.innerHTML = written;
  writeSizesInPixels(area);
  expect(area.innerHTML).toBe(kept);
});
