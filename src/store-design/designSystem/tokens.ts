/*
 * Holds the default colours, spacings, radii, shadows and text styles of a store, and reads stored
 * ones so that a complete set always comes out. Other settings can refer to a token by a name such
 * as "$spacing.md". Such a reference is first checked against the default tokens, which have the
 * same names as any store's, and is looked up in the store's own tokens only when a style is
 * resolved.
 */
import {
  colorOf,
  fontFamilyOf,
  numberOf,
  type Reader,
  readersOf,
  recordOf,
  shadowOf,
  wholeOf,
} from "../settingReaders";

/** The font of texts for which the owner has chosen none. */
export const USUAL_FONT_FAMILY = "system-ui, sans-serif";

/**
 * The defaults apply property by property. A body style with a font size of 4 gets the minimum of
 * 8, and still takes its default line height of 1.6.
 */
const typeStyleOf = (defaults: { size: number; weight: number; line: number; letter: number }) =>
  recordOf({
    fontFamily: fontFamilyOf(USUAL_FONT_FAMILY),
    fontSize: numberOf(8, 160, defaults.size),
    fontWeight: wholeOf(100, 900, defaults.weight),
    lineHeight: numberOf(0.8, 2.5, defaults.line),
    letterSpacing: numberOf(-0.12, 0.4, defaults.letter),
  });

/** The values that the whole store shares. Styles refer to them by name, and so change with them. */
const tokenReaders = {
  color: readersOf(
    {
      background: "#ffffff",
      surface: "#ffffff",
      surfaceMuted: "#f8fafc",
      text: "#111827",
      textMuted: "#64748b",
      primary: "#111827",
      onPrimary: "#ffffff",
      secondary: "#334155",
      onSecondary: "#ffffff",
      accent: "#16a34a",
      border: "#e2e8f0",
      focus: "#2563eb",
      success: "#15803d",
      warning: "#b45309",
      danger: "#b91c1c",
    },
    colorOf<string>,
  ),
  spacing: readersOf(
    { none: 0, "2xs": 2, xs: 4, sm: 8, md: 16, lg: 24, xl: 32, "2xl": 48, "3xl": 72 },
    (pixels: number) => numberOf(0, 240, pixels),
  ),
  radius: readersOf({ none: 0, sm: 6, md: 12, lg: 20, xl: 32, pill: 999 }, (pixels: number) =>
    numberOf(0, 999, pixels),
  ),
  shadow: readersOf(
    {
      none: "none",
      sm: "0 1px 2px rgba(15, 23, 42, 0.08)",
      md: "0 10px 30px rgba(15, 23, 42, 0.10)",
      lg: "0 24px 64px rgba(15, 23, 42, 0.16)",
    },
    shadowOf<string>,
  ),
  typography: readersOf(
    {
      caption: { size: 12, weight: 500, line: 1.4, letter: 0.02 },
      body: { size: 16, weight: 400, line: 1.6, letter: 0 },
      label: { size: 14, weight: 600, line: 1.3, letter: 0.01 },
      headingSm: { size: 24, weight: 700, line: 1.2, letter: -0.01 },
      headingMd: { size: 36, weight: 750, line: 1.12, letter: -0.02 },
      headingLg: { size: 52, weight: 800, line: 1.05, letter: -0.03 },
      display: { size: 72, weight: 800, line: 1, letter: -0.04 },
    },
    typeStyleOf,
  ),
};

export const normalizePremiumDesignTokens = recordOf({
  color: recordOf(tokenReaders.color),
  spacing: recordOf(tokenReaders.spacing),
  radius: recordOf(tokenReaders.radius),
  shadow: recordOf(tokenReaders.shadow),
  typography: recordOf(tokenReaders.typography),
});

export type PremiumDesignTokens = ReturnType<typeof normalizePremiumDesignTokens>;

/**
 * Read once when the module loads, and used as the list of token names that exist. Its values
 * don't matter for that.
 */
const defaultTokens = normalizePremiumDesignTokens(undefined);

/** Matches references such as "$color.primary" or "$typography.label.fontSize". */
const REFERENCE = /^\$(?:(?:color|spacing|radius|shadow)\.[a-z\d]+|typography\.[a-z]+\.[a-z]+)$/i;

export function isPremiumTokenReference(value: unknown): value is string {
  // The pattern checks the form and the lookup checks the name: "$color.unknown" has the right
  // form but is no token. The pattern ignores case and the lookup doesn't, so "$Color.primary" is
  // refused too.
  return typeof value === "string" && REFERENCE.test(value) && findToken(defaultTokens, value) !== undefined;
}

export function resolvePremiumTokenReference(
  { tokens }: { tokens: PremiumDesignTokens },
  reference: string,
  fallback: string | number = "",
): string | number {
  // Zero is a real value here: "$spacing.none" gives 0, which "??" keeps and "||" would replace
  // with the fallback.
  return (isPremiumTokenReference(reference) ? findToken(tokens, reference) : undefined) ?? fallback;
}

function findToken(tokens: PremiumDesignTokens, reference: string): string | number | undefined {
  let found: unknown = tokens;
  for (const name of reference.slice(1).split(".")) {
    // Only own properties count, so a name such as "constructor" doesn't find what each object
    // inherits.
    if (typeof found !== "object" || found === null || !Object.hasOwn(found, name)) return undefined;
    found = (found as Record<string, unknown>)[name];
  }
  // A path that ends at a group, such as "$typography.body", has no single value and counts as not
  // found.
  return typeof found === "string" || typeof found === "number" ? found : undefined;
}

/** Reads either a style's own value or the name of a shared one. */
export function tokenOr<Value>(read: Reader<Value>): Reader<Value | string> {
  // Keeps the reference itself and not its value, so that the style follows when the owner changes
  // the token.
  return (stored) => (isPremiumTokenReference(stored) ? stored : read(stored));
}
