import { toLowerText } from "./text";

/** As "#rrggbb", from the forms in which colours were typed or stored; empty for anything else. */
export function normalizeHexColor(value: unknown): string {
  const text = toLowerText(value).trim();
  const digits = /^#?([\da-f]{3}|[\da-f]{6})$/.exec(text)?.[1];
  if (digits) return `#${digits.length === 3 ? digits.replace(/./g, "$&$&") : digits}`;
  const parts = /^rgba?\(\s*(\d{1,3})\s*,\s*(\d{1,3})\s*,\s*(\d{1,3})\s*(,[^)]*)?\)$/
    .exec(text)
    ?.slice(1, 4)
    .map(Number);
  if (!parts || parts.some((part) => part > 255)) return "";
  return `#${parts.map((part) => part.toString(16).padStart(2, "0")).join("")}`;
}

/** From 0 for black to 255 for white, as the eye weighs the parts. */
export function getColorBrightness(hexColor: string): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((start) =>
    Number.parseInt(hexColor.slice(start, start + 2), 16),
  );
  return (299 * red + 587 * green + 114 * blue) / 1_000;
}

const LIGHT_FROM = 150;

/** What can be read on this colour. */
export function getContrastTextColor(value: unknown): string {
  const color = normalizeHexColor(value);
  return color && getColorBrightness(color) >= LIGHT_FROM ? "#111827" : "#ffffff";
}
