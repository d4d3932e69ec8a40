import { DARK_INK, hexToRgb, hsvToRgb, normalizeHexColor, rgbToHex, rgbToHsv } from "../../core/rules/colours";

export const colorPickerPresets = [
  ..."#111827 #ffffff #f9a8d4 #fda4af #fdba74 #fde68a #bef264 #86efac".split(" "),
  ..."#99f6e4 #93c5fd #c4b5fd #d8b4fe #e5e7eb #cbd5e1 #fecdd3 #fed7aa".split(" "),
  ..."#fef3c7 #d9f99d #bbf7d0 #bae6fd #bfdbfe #ddd6fe #f5d0fe #fbcfe8".split(" "),
];

/** A colour with its place on the mixer. A grey has none of its own: it keeps the one from which it was mixed. */
export interface PickerColor {
  /** The typed code, which may not be a colour yet. */
  hex: string;
  /** 0 to 360. */
  hue: number;
  /** 0 to 100, like the brightness. */
  saturation: number;
  brightness: number;
}

export function readPickerColor(value: unknown): PickerColor {
  const hex = normalizeHexColor(value) || DARK_INK;
  const { value: brightness, ...place } = rgbToHsv(hexToRgb(hex));
  return { hex, ...place, brightness };
}

export function mixPickerColor(hue: number, saturation: number, brightness: number): PickerColor {
  return { hex: rgbToHex(hsvToRgb({ hue, saturation, value: brightness })), hue, saturation, brightness };
}
