import type { CSSProperties } from "react";
import { hexToRgb, rgbToHex } from "../../../core/rules/colours";
import type { PremiumPalette } from "../../../store-design/builderTheme";
import { computePremiumContrastRatio, READABLE_FROM } from "../../../store-design/designSystem/contrast";
import type { PremiumStorefrontTheme } from "../../../store-design/storefrontTheme";

/** Owners choose their colours freely, also those that can't be read on each other. What stands on a colour asks here. */
/** From here on a button can be told from what it lies on. */
const LEAST_FOR_SHAPES = 1.6;

const getContrast = (one: string, other: string) => computePremiumContrastRatio(one, other) ?? 0;

/** A button of one colour is seen on the other. */
export const canTellApart = (one: string, other: string) => getContrast(one, other) >= LEAST_FOR_SHAPES;

/** The first of the wanted colours that can be read there, else white or nearly black. */
export function pickReadable(ground: string, ...wanted: string[]): string {
  const readable = wanted.find((color) => getContrast(color, ground) >= READABLE_FROM);
  return readable ?? (getContrast("#ffffff", ground) > getContrast("#111111", ground) ? "#ffffff" : "#111111");
}

/** What is written on a ground. `--section-mark` is for small words and icons that stand out. */
export function writeOn(palette: PremiumPalette, ground: string): CSSProperties {
  const color = pickReadable(ground, palette.text);
  const mark = pickReadable(ground, palette.primary, palette.accent, color);
  return { color, "--section-mark": mark } as CSSProperties;
}

export const paintGround = (palette: PremiumPalette, ground: string): CSSProperties => ({
  backgroundColor: ground,
  ...writeOn(palette, ground),
});

/** Nearly black, with a little of the store's second colour. */
export const darken = ({ secondary }: PremiumPalette): string =>
  getContrast(secondary, "#ffffff") >= 12 ? secondary : "#111111";

/** Nearly white, with a little of a colour. */
export function makePale(color: string): string {
  const { red, green, blue } = hexToRgb(color);
  const fade = (part: number) => 255 - (255 - part) * 0.12;
  return rgbToHex({ red: fade(red), green: fade(green), blue: fade(blue) });
}

interface ButtonPlace {
  /** The one that most visitors should press. */
  isMain?: boolean;
  /** Where it isn't the page's own. */
  ground?: string;
}

/** The store's buttons. One that would vanish on its ground is painted as what is written there. */
export function describeButton(theme: PremiumStorefrontTheme, { isMain = false, ground }: ButtonPlace = {}) {
  const { palette, buttonStyleObject, primaryButtonStyleObject } = theme;
  const written = pickReadable(ground ?? palette.background);
  if (isMain) {
    const { backgroundColor } = primaryButtonStyleObject;
    const stands = canTellApart(backgroundColor, ground ?? palette.background);
    const inverted = { ...buttonStyleObject, backgroundColor: written, color: pickReadable(written) };
    const style: CSSProperties = stands || theme.buttonStyle === "outline" ? primaryButtonStyleObject : inverted;
    return { className: theme.buttonPrimaryClassName, style };
  }
  if (!ground) return { className: theme.buttonSecondaryClassName, style: buttonStyleObject as CSSProperties };
  return { className: "border border-current/40", style: buttonStyleObject as CSSProperties };
}
