/*
 * Checks how written colours become "#rrggbb" and which ink is readable on them. What can't be
 * read gives an empty text, and both ink functions then answer white.
 */
import { expect, test } from "vitest";
import { getContrastTextColor, getSwatchContrastColor, normalizeHexColor, parseHexColor } from "./colours";

// 300 is cut to 255, hence "ff", but a minus sign or a percentage doesn't fit the pattern at all.
test.each([
  ["#ABC", "#aabbcc"],
  [" 0F172A ", "#0f172a"],
  ["rgba(16, 185, 129, 0.4)", "#10b981"],
  ["rgb(300 0 20 / 0.4)", "#ff0014"],
  ["RGBA(0,0,0,50%)", "#000000"],
  ["rgb(300, -1, 20)", ""],
  ["rgb(10%, 0, 0)", ""],
  ["black", ""],
  ["#abcd", ""],
  ["#11223344", ""],
  [null, ""],
])("%j is the colour %j", (text, color) => {
  expect(normalizeHexColor(text)).toBe(color);
  // Nobody types more than the code itself.
  expect(parseHexColor(text)).toBe(/^rgb/i.test(text ?? "") ? "" : color);
});

test.each([
  ["#ffffff", "#111827"],
  ["#000000", "#ffffff"],
  ["none", "#ffffff"],
])("on %s one reads %s", (color, text) => {
  expect(getContrastTextColor(color)).toBe(text);
});

// The limit is 0.58 * 255 = 147.9: "#94a3b8" has a brightness of about 160.9, "#22c55e" about
// 136.5.
test.each([
  ["#ffffff", "#111827"],
  ["#94a3b8", "#111827"],
  ["#22c55e", "#ffffff"],
  ["nothing", "#ffffff"],
])("on the swatch %s one reads %s", (color, text) => {
  expect(getSwatchContrastColor(color)).toBe(text);
});
