import { getRelativeLuminance } from "../../core/rules/colours";
import { toText } from "../../core/rules/text";
import { normalizePremiumDesignSystem } from "./designSystem";

/** Texts with less contrast are hard to read for people with weak eyes, or in the sun. */
export const READABLE_FROM = 4.5;

/** Returns a contrast from 1 to 21 with two decimals, or null if one of the values isn't a colour with six digits. */
export function computePremiumContrastRatio(one: unknown, other: unknown): number | null {
  const [first, second] = [one, other].map(readLuminance);
  return first === undefined || second === undefined ? null : compareLuminances(first, second);
}

/** Returns the same, but treats an invalid colour as black. */
export const measurePremiumColorContrast = (one: unknown, other: unknown): number =>
  compareLuminances(readLuminance(one) ?? 0, readLuminance(other) ?? 0);

function compareLuminances(one: number, other: number): number {
  const ratio = (Math.max(one, other) + 0.05) / (Math.min(one, other) + 0.05);
  return Math.round(ratio * 100) / 100;
}

const SIX_DIGITS = /^#?[\da-f]{6}$/i;

function readLuminance(color: unknown): number | undefined {
  const text = toText(color);
  return SIX_DIGITS.test(text) ? getRelativeLuminance(text) : undefined;
}

/** Checks whether texts in the store's colours are readable. */
export function auditPremiumDesignContrast(design: unknown) {
  const { tokens, motion } = normalizePremiumDesignSystem(design);
  const { text, background, onPrimary, primary, onSecondary, secondary } = tokens.color;
  const checks = [
    check("body-text", text, background),
    check("primary-button", onPrimary, primary),
    check("secondary-button", onSecondary, secondary),
  ];
  return { passes: checks.every(({ passes }) => passes), checks, reducedMotionPolicy: motion.reducedMotion };
}

function check(id: string, foreground: string, background: string) {
  const ratio = computePremiumContrastRatio(foreground, background);
  const passes = ratio !== null && ratio >= READABLE_FROM;
  return { id, foreground, background, minimum: READABLE_FROM, ratio, passes };
}

/** From this luminance on, dark text is more readable on a colour than white text. */
const LIGHT_ABOVE = 0.46;

export function getPremiumReadableTextColor(color: unknown = "#000000"): "#111111" | "#ffffff" {
  return (readLuminance(toText(color).trim()) ?? 0) > LIGHT_ABOVE ? "#111111" : "#ffffff";
}
