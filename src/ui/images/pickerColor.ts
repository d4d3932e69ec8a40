import { getColorBrightness, normalizeHexColor } from "../../core/rules/colours";

export const DEFAULT_PICKER_COLOR = "#111827";

export const colorPickerPresets = [
  ..."#111827 #ffffff #f9a8d4 #fda4af #fdba74 #fde68a #bef264 #86efac".split(" "),
  ..."#99f6e4 #93c5fd #c4b5fd #d8b4fe #e5e7eb #cbd5e1 #fecdd3 #fed7aa".split(" "),
  ..."#fef3c7 #d9f99d #bbf7d0 #bae6fd #bfdbfe #ddd6fe #f5d0fe #fbcfe8".split(" "),
];

/** A colour with its place on the mixer. A grey has none of its own: it keeps the one from which it was mixed. */
export interface PickerColor {
  /** Also what isn't a colour yet, while it is typed. */
  hex: string;
  /** 0 to 360. */
  hue: number;
  /** 0 to 100, like the brightness. */
  saturation: number;
  brightness: number;
}

export function readPickerColor(value: unknown): PickerColor {
  const hex = normalizeHexColor(value) || DEFAULT_PICKER_COLOR;
  return { hex, ...rgbToHsv(hexToRgb(hex)) };
}

export function mixPickerColor(hue: number, saturation: number, brightness: number): PickerColor {
  return { hex: rgbToHex(hsvToRgb(hue, saturation, brightness)), hue, saturation, brightness };
}

/** Red, green and blue, each from 0 to 255. */
export type Rgb = readonly [red: number, green: number, blue: number];

export function hexToRgb(value: unknown): Rgb {
  const number = Number.parseInt((normalizeHexColor(value) || DEFAULT_PICKER_COLOR).slice(1), 16);
  return [number >> 16, (number >> 8) & 255, number & 255];
}

export function rgbToHex(rgb: Rgb): string {
  const parts = rgb.map((part) => Math.round(Math.min(255, Math.max(0, part || 0))));
  return `#${parts.map((part) => part.toString(16).padStart(2, "0")).join("")}`;
}

function rgbToHsv([red, green, blue]: Rgb): Omit<PickerColor, "hex"> {
  const max = Math.max(red, green, blue);
  const range = max - Math.min(red, green, blue);
  const sixths = () => {
    if (max === red) return (green - blue) / range + 6;
    return max === green ? (blue - red) / range + 2 : (red - green) / range + 4;
  };
  return {
    hue: range && Math.round((sixths() % 6) * 60),
    saturation: max && Math.round((range / max) * 100),
    brightness: Math.round((max / 255) * 100),
  };
}

function hsvToRgb(hue: number, saturation: number, brightness: number): Rgb {
  const channel = (turn: number) => {
    const position = (turn + hue / 60) % 6;
    const distance = Math.max(0, Math.min(position, 4 - position, 1));
    return Math.round(255 * (brightness / 100) * (1 - (saturation / 100) * distance));
  };
  return [channel(5), channel(3), channel(1)];
}

const LIGHT_ABOVE = 0.58 * 255;

/** What can be read on a swatch. */
export function getPickerContrastColor(value: unknown): string {
  return getColorBrightness(normalizeHexColor(value) || DEFAULT_PICKER_COLOR) > LIGHT_ABOVE ? "#111827" : "#ffffff";
}
