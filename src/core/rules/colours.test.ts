import { expect, test } from "vitest";
import { getContrastTextColor, normalizeHexColor } from "./colours";

test.each([
  ["#ABC", "#aabbcc"],
  [" 0F172A ", "#0f172a"],
  ["rgba(16, 185, 129, 0.4)", "#10b981"],
  ["rgb(16, 300, 129)", ""],
  ["black", ""],
  ["#abcd", ""],
  [null, ""],
])("%j is the colour %j", (text, color) => {
  expect(normalizeHexColor(text)).toBe(color);
});

test.each([
  ["#ffffff", "#111827"],
  ["#000000", "#ffffff"],
  ["none", "#ffffff"],
])("on %s one reads %s", (color, text) => {
  expect(getContrastTextColor(color)).toBe(text);
});
