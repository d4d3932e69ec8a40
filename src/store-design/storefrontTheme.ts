/*
 * Turns the theme that an owner has chosen into class names and inline styles. Any input is
 * normalized first, so the tables can then be read by key without checks. The classes carry
 * widths, spacings, borders and shadows, while the owner's colors, fonts and corners, which can't
 * be known in advance, go into style objects and CSS variables.
 */
import { rememberPerRecord } from "../core/runtime/rememberPerRecord";
import { normalizePremiumBuilderTheme, type PremiumBuilderTheme } from "./builderTheme";
import { computePremiumContrastRatio, getPremiumReadableTextColor } from "./designSystem/contrast";
import { premiumFontStacks } from "./designSystem/fontStacks";

/** The classes and styles for the look that the owner has chosen. The pages and the editor use them. */
export type PremiumStorefrontTheme = ReturnType<typeof resolveTheme>;

/**
 * Accepts partial or missing themes; with no argument the result is the default look.
 */
export function resolvePremiumStorefrontTheme(theme: unknown = {}): PremiumStorefrontTheme {
  return resolveTheme(normalizePremiumBuilderTheme(theme));
}

/**
 * Each width appears as a class and as a value for `--premium-section-width`, so the two must be
 * changed together.
 */
const FULL = { className: "max-w-none lg:px-10", width: "100%" };
const WIDE = { className: "max-w-[80rem]", width: "80rem" };
const WIDTHS = { contained: { className: "max-w-[72rem]", width: "72rem" }, wide: WIDE, full: FULL };
/**
 * The choices are one step wider here: `contained` gives 80rem instead of 72rem, and `wide` gives
 * 90rem instead of 80rem.
 */
const PICTURE_WIDTHS = { contained: WIDE, wide: { className: "max-w-[90rem]", width: "90rem" }, full: FULL };
/**
 * From here on the spacings grow: on wider screens `balanced` is `md:py-8`, then `md:py-12`, then
 * `md:py-16`. Tailwind only creates classes that it finds written out in the source, so they can't
 * be assembled from numbers.
 */
const DENSE = { compact: "py-4 md:py-5", balanced: "py-6 md:py-8", airy: "py-8 md:py-12" };
const EVEN = { compact: "py-6 md:py-8", balanced: "py-8 md:py-12", airy: "py-12 md:py-16" };
const QUIET = { compact: "py-8 md:py-12", balanced: "py-10 md:py-16", airy: "py-14 md:py-24" };

/**
 * The widths and spacings that the owner can choose have other values in each style: some are dense, others leave much
 * space.
 */
const SECTIONS = {
  standard: { widths: WIDTHS, paddings: EVEN },
  "modern-commerce": { widths: WIDTHS, paddings: DENSE },
  "fashion-commerce": { widths: PICTURE_WIDTHS, paddings: QUIET },
  "immersive-commerce": { widths: WIDTHS, paddings: QUIET },
  "structured-commerce": { widths: WIDTHS, paddings: DENSE },
  "institutional-commerce": { widths: WIDTHS, paddings: EVEN },
  "studio-scheduling": { widths: WIDTHS, paddings: QUIET },
};

/**
 * These set only the border and background. The corners come from `cardStyleObject` and the shadow
 * is added separately.
 */
const CARDS = {
  soft: "border border-gray-100 bg-gray-50",
  elevated: "border border-gray-100 bg-white",
  minimal: "border border-transparent bg-white",
  editorial: "border border-gray-200 bg-[#fbfbf8]",
};
const SHADOWS = { none: "shadow-none", soft: "shadow-sm shadow-black/5", deep: "shadow-xl shadow-black/10" };
/** The shadow of raised cards when the store's shadows are soft, so that they still look raised. */
const RAISED = "shadow-lg shadow-black/5";

/**
 * Returns the classes of a card. This is separate from the theme, since a section can have other cards than its store.
 */
export function getPremiumCardClassName(
  cardStyle: PremiumBuilderTheme["cardStyle"],
  shadowStyle: PremiumBuilderTheme["shadowStyle"],
): string {
  // Only the soft shadow is replaced. Raised cards keep `shadow-none` or the deep shadow if the
  // store chose one of those.
  const isRaised = cardStyle === "elevated" && shadowStyle === "soft";
  return `${CARDS[cardStyle]} ${isRaised ? RAISED : SHADOWS[shadowStyle]}`;
}

/**
 * The colors are missing because they depend on the owner's palette and come from
 * `paintPrimaryButton`. Each style needs the `border` class, or the border color set there would
 * have no effect.
 */
const PRIMARY_BUTTONS = {
  rounded: "border shadow-sm",
  pill: "border shadow-sm",
  solid: "border shadow-none",
  outline: "border shadow-none",
};
/**
 * These colors are fixed, except that an outlined button sets no text color and takes the one
 * around it.
 */
const SECONDARY_BUTTONS = {
  rounded: "border border-gray-300 bg-white text-gray-950 shadow-none",
  pill: "border border-gray-300 bg-white text-gray-950 shadow-none",
  solid: "border border-gray-950 bg-gray-950 text-white shadow-none",
  outline: "border border-gray-300 bg-transparent shadow-none",
};

/**
 * The result may depend only on the theme and the constants here, since anything else that changed
 * would not be noticed in a remembered result.
 */
const resolveTheme = rememberPerRecord((theme: PremiumBuilderTheme) => {
  const { palette, storefrontStyle, productDetailMode, radius } = theme;
  const { buttonStyle, cardStyle, spacingScale, sectionWidth, shadowStyle } = theme;
  const fonts = premiumFontStacks[theme.typography];
  // A pill ignores the chosen radius. Buttons otherwise use it as it is, while cards below never
  // get less than 8px: a radius of 4 gives 4px and 8px.
  const corners = { borderRadius: buttonStyle === "pill" ? "999px" : `${radius}px` };
  return {
    palette,
    storefrontStyle,
    productDetailMode,
    radius,
    buttonStyle,
    cardStyle,
    spacingScale,
    sectionWidth,
    shadowStyle,
    typographyClassName: "premium-builder-typography font-sans",
    sectionWidthClassName: SECTIONS[storefrontStyle].widths[sectionWidth].className,
    sectionPaddingClassName: SECTIONS[storefrontStyle].paddings[spacingScale],
    cardClassName: getPremiumCardClassName(cardStyle, shadowStyle),
    buttonPrimaryClassName: PRIMARY_BUTTONS[buttonStyle],
    buttonSecondaryClassName: SECONDARY_BUTTONS[buttonStyle],
    rootStyle: {
      "--premium-primary": palette.primary,
      "--premium-secondary": palette.secondary,
      "--premium-accent": palette.accent,
      "--premium-background": palette.background,
      "--premium-text": palette.text,
      "--premium-radius": `${radius}px`,
      "--premium-section-width": SECTIONS[storefrontStyle].widths[sectionWidth].width,
      "--premium-font-body": fonts.body,
      "--premium-font-heading": fonts.heading ?? fonts.body,
      "--premium-heading-letter-spacing": "0",
      backgroundColor: palette.background,
      color: palette.text,
      fontFamily: fonts.body,
    },
    cardStyleObject: { borderRadius: `${Math.max(8, radius)}px` },
    buttonStyleObject: corners,
    primaryButtonStyleObject: { ...corners, ...paintPrimaryButton(buttonStyle, palette.primary) },
  };
});

/** Buttons need less contrast, since their texts are short and bold. */
const LEAST_FOR_BUTTONS = 3;

/**
 * Returns only colors, which are merged with the corners into the style of the primary button.
 */
function paintPrimaryButton(buttonStyle: PremiumBuilderTheme["buttonStyle"], primary: string) {
  if (buttonStyle === "outline") {
    // The background is white here, so the primary color has to be readable on white. A contrast
    // that can't be computed counts as 0 and leads to dark text. The border keeps the primary
    // color in both cases.
    const isReadable = (computePremiumContrastRatio(primary, "#ffffff") ?? 0) >= LEAST_FOR_BUTTONS;
    return { backgroundColor: "#ffffff", borderColor: primary, color: isReadable ? primary : "#111111" };
  }
  // The border is transparent rather than absent, so filled buttons are as large as outlined ones.
  return { backgroundColor: primary, borderColor: "transparent", color: getPremiumReadableTextColor(primary) };
}
