import { toText } from "./text";

export const DARK_INK = "#111827";
const LIGHT_INK = "#ffffff";

/** Each part from 0 to 255. */
export interface Rgb {
  red: number;
  green: number;
  blue: number;
}

/** The hue from 0 to 360, the other two from 0 to 100. */
interface Hsv {
  hue: number;
  saturation: number;
  value: number;
}

/** As "#rrggbb", from the code that somebody types: three or six digits, with or without its sign. */
export function parseHexColor(text: unknown): string {
  const digits = /^#?([\da-f]{3}|[\da-f]{6})$/i.exec(toText(text).trim())?.[1]?.toLowerCase() ?? "";
  return digits && `#${digits.length === 3 ? digits.replace(/./g, "$&$&") : digits}`;
}

/** Red, green and blue, then perhaps how opaque it is. */
const RGB_FORM = /^rgba?\(\s*(\d{1,3})[\s,]+(\d{1,3})[\s,]+(\d{1,3})(?:[\s,/]+[\d.]+%?)?\s*\)$/i;

/** As "#rrggbb", also from the forms in which browsers write colours; empty for anything else. */
export function normalizeHexColor(value: unknown): string {
  const [, red, green, blue] = RGB_FORM.exec(toText(value).trim()) ?? [];
  if (!blue) return parseHexColor(value);
  return rgbToHex({ red: Number(red), green: Number(green), blue: Number(blue) });
}

/** Anything that isn't a colour counts as dark ink. */
export function hexToRgb(color: unknown): Rgb {
  const number = Number.parseInt((normalizeHexColor(color) || DARK_INK).slice(1), 16);
  return { red: number >> 16, green: (number >> 8) & 255, blue: number & 255 };
}

export function rgbToHex({ red, green, blue }: Rgb): string {
  const parts = [red, green, blue].map((part) => Math.round(Math.min(255, Math.max(0, part || 0))));
  return `#${parts.map((part) => part.toString(16).padStart(2, "0")).join("")}`;
}

export function rgbToHsv({ red, green, blue }: Rgb): Hsv {
  const max = Math.max(red, green, blue);
  const range = max - Math.min(red, green, blue);
  const sixths = () => {
    if (max === red) return (green - blue) / range + 6;
    return max === green ? (blue - red) / range + 2 : (red - green) / range + 4;
  };
  return {
    hue: range && Math.round((sixths() % 6) * 60),
    saturation: max && Math.round((range / max) * 100),
    value: Math.round((max / 255) * 100),
  };
}

export function hsvToRgb({ hue, saturation, value }: Hsv): Rgb {
  const channel = (turn: number) => {
    const position = (turn + hue / 60) % 6;
    const distance = Math.max(0, Math.min(position, 4 - position, 1));
    return Math.round(255 * (value / 100) * (1 - (saturation / 100) * distance));
  };
  return { red: channel(5), green: channel(3), blue: channel(1) };
}

/** From 0 for black to 1 for white, as light: what the contrast between two colours is reckoned from. */
export function getRelativeLuminance(color: unknown): number {
  const { red, green, blue } = hexToRgb(color);
  const toLight = (part: number) => {
    const share = part / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  };
  return 0.2126 * toLight(red) + 0.7152 * toLight(green) + 0.0722 * toLight(blue);
}

/** From 0 for black to 255 for white, as the eye weighs the parts. */
export function getColorBrightness(color: unknown): number {
  const { red, green, blue } = hexToRgb(color);
  return (299 * red + 587 * green + 114 * blue) / 1_000;
}

const LIGHT_FROM = 150;

/** What can be read on a store's colour. */
export function getContrastTextColor(value: unknown): string {
  const color = normalizeHexColor(value);
  return color && getColorBrightness(color) >= LIGHT_FROM ? DARK_INK : LIGHT_INK;
}

const LIGHT_SWATCH_ABOVE = 0.58 * 255;

/** What can be read on one of the colours to choose from. */
export function getSwatchContrastColor(color: unknown): string {
  return getColorBrightness(color) > LIGHT_SWATCH_ABOVE ? DARK_INK : LIGHT_INK;
}
