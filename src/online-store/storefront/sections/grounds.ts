import type { CSSProperties } from "react";
import { hexToRgb, rgbToHex } from "../../../core/rules/colours";
import type { PremiumPalette } from "../../../store-design/builderTheme";
import { computePremiumContrastRatio, READABLE_FROM } from "../../../store-design/designSystem/contrast";
import type { PremiumStorefrontTheme } from "../../../store-design/storefrontTheme";

/*
 * Keeps texts and buttons readable on any background: owners choose their colours freely, even when these can't be read on
 * each other.
 */

/** From this contrast on, a button can be told apart from its background. */
const LEAST_FOR_SHAPES = 1.6;

const getContrast = (one: string, other: string) => computePremiumContrastRatio(one, other) ?? 0;

/** Returns true when a button of one colour is visible on the other. */
export const canTellApart = (one: string, other: string) => getContrast(one, other) >= LEAST_FOR_SHAPES;

/** Returns the first of the wanted colours that is readable on this background, otherwise white or nearly black. */
export function pickReadable(ground: string, ...wanted: string[]): string {
  const readable = wanted.find((color) => getContrast(color, ground) >= READABLE_FROM);
  return readable ?? (getContrast("#ffffff", ground) > getContrast("#111111", ground) ? "#ffffff" : "#111111");
}

/** Returns the text colours for a background. `--section-mark` is for small texts and icons that stand out. */
export function writeOn(palette: PremiumPalette, ground: string): CSSProperties {
  const color = pickReadable(ground, palette.text);
  const mark = pickReadable(ground, palette.primary, palette.accent, color);
  return { color, "--section-mark": mark } as CSSProperties;
}

/** The darkest background of the store's light cards, so that what is readable on it is readable on each of them. */
export const LIGHT_CARD = "#f9fafb";

/**
 * Returns the colours for what the catalog writes on a product's card: the price of an offer and small texts. The
 * application's own are used if they are readable there, otherwise that of the other texts.
 */
export const writePrices = (palette: PremiumPalette, ground: string): CSSProperties =>
  ({
    ...writeTones(palette, ground),
    "--app-muted": pickReadable(ground, "#6b7280", "#a1a1aa", pickReadable(ground, palette.text)),
  }) as CSSProperties;

/** Returns the colours for offers, discounts and warnings. */
export function writeTones({ text }: PremiumPalette, ground: string): CSSProperties {
  const color = pickReadable(ground, text);
  return {
    "--tone-bad": pickReadable(ground, "#b91c1c", "#f87171", color),
    "--tone-good": pickReadable(ground, "#047857", "#34d399", color),
    "--tone-warn": pickReadable(ground, "#b45309", "#fbbf24", color),
  } as CSSProperties;
}

export const paintGround = (palette: PremiumPalette, ground: string): CSSProperties => ({
  backgroundColor: ground,
  ...writeOn(palette, ground),
});

/** Returns the store's second colour if it is dark enough, otherwise nearly black. */
export const darken = ({ secondary }: PremiumPalette): string =>
  getContrast(secondary, "#ffffff") >= 12 ? secondary : "#111111";

/** Mixes a colour with so much white that it is nearly white. */
export const makePale = (color: string): string => fade(color, 0.12, "#ffffff");

/** Returns a colour as it looks on a background when only this share of it covers that. */
export function fade(color: string, share: number, ground: string): string {
  const [over, under] = [hexToRgb(color), hexToRgb(ground)];
  const mix = (part: "red" | "green" | "blue") => under[part] + (over[part] - under[part]) * share;
  return rgbToHex({ red: mix("red"), green: mix("green"), blue: mix("blue") });
}

interface ButtonPlace {
  /** True for the button that most visitors should press. */
  isMain?: boolean;
  /** The colour behind the button, when it isn't that of the page. */
  ground?: string;
}

/**
 * Returns the look of the store's buttons. One that would be invisible on its background gets the colour of the texts
 * there.
 */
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
