import { type Fields, isRecord, toFields } from "../core/rules/cloudValues";
import { normalizeHexColor } from "../core/rules/colours";
import { normalizePremiumDesignSystem } from "./designSystem/designSystem";
import { clampPremiumNumber, cleanPremiumText } from "./documentText";
import { readOnce } from "./readOnce";
import { pickListed } from "./storedValues";

/** The seven styles of an online store. Each draws the header, the covers, the products and the footer differently. */
export const premiumStorefrontStyles = [
  "standard",
  "modern-commerce",
  "fashion-commerce",
  "immersive-commerce",
  "structured-commerce",
  "institutional-commerce",
  "studio-scheduling",
] as const;
export type PremiumStorefrontStyle = (typeof premiumStorefrontStyles)[number];

/** Groups of fonts that devices already have. */
export const premiumTypographyIds = [
  "system",
  "modern",
  "geometric",
  "humanist",
  "classic",
  "editorial",
  "display",
  "mono",
] as const;
export type PremiumTypographyId = (typeof premiumTypographyIds)[number];

export type PremiumPalette = ReturnType<typeof normalizePremiumPalette>;
export type PremiumBuilderTheme = ReturnType<typeof readTheme>;

/** Normalizes the theme. What the owner hasn't chosen for the pages is taken from the store's brand. */
export const normalizePremiumBuilderTheme = readOnce(readTheme);

function readTheme(stored: unknown, config: object = {}) {
  const theme = toFields(stored);
  const brand = toFields(toFields(config).brand);
  const palette = normalizePremiumPalette(theme.palette, config);
  const choose = <Value extends string>(name: string, values: readonly [Value, ...Value[]]): Value =>
    pickListed(values, theme[name] || brand[name]);
  return {
    name: cleanPremiumText(theme.name || "Quorvi premium", 80),
    typography: choose("typography", premiumTypographyIds),
    storefrontStyle: pickListed(premiumStorefrontStyles, theme.storefrontStyle),
    productDetailMode: pickListed(["modal", "page"], theme.productDetailMode),
    palette,
    radius: clampPremiumNumber(theme.radius, 0, 32, 20),
    buttonStyle: choose("buttonStyle", ["rounded", "solid", "outline", "pill"]),
    cardStyle: choose("cardStyle", ["soft", "elevated", "minimal", "editorial"]),
    spacingScale: pickListed(["balanced", "compact", "airy"], theme.spacingScale),
    sectionWidth: choose("sectionWidth", ["contained", "wide", "full"]),
    shadowStyle: choose("shadowStyle", ["soft", "none", "deep"]),
    designSystem: readDesignSystem(theme, palette),
  };
}

/**
 * Reads the design system. Its colours are always those of the palette. The published catalog has the system under
 * other names.
 */
function readDesignSystem({ designSystem, visualSystem }: Fields, palette: PremiumPalette) {
  const published = toFields(visualSystem);
  const stored = isRecord(designSystem) ? designSystem : { ...published, tokens: published.values };
  const system = normalizePremiumDesignSystem(stored);
  return { ...system, tokens: { ...system.tokens, color: { ...system.tokens.color, ...palette } } };
}

/** Returns the theme as it is written into public files. These may not contain the key "tokens", so it is renamed. */
export function toPortableBuilderTheme({ designSystem, ...look }: PremiumBuilderTheme) {
  const { tokens: values, ...system } = designSystem;
  return { ...look, visualSystem: { ...system, values } };
}

export function normalizePremiumPalette(stored: unknown, config: object = {}) {
  const palette = toFields(stored);
  const brand = toFields(toFields(config).brand);
  const colors = toFields(brand.colors);
  const readColor = (fallback: string, ...candidates: unknown[]) =>
    normalizeHexColor(candidates.find((color) => color)) || fallback;
  return {
    primary: readColor("#000000", palette.primary, brand.primaryColor, colors.primary),
    secondary: readColor("#111827", palette.secondary, brand.secondaryColor, colors.secondary),
    accent: readColor("#16a34a", palette.accent, brand.accentColor, colors.accent),
    background: readColor("#ffffff", palette.background, colors.background),
    text: readColor("#111827", palette.text),
  };
}
