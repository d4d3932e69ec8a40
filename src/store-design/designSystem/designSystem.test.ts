/*
 * Feeds partial and invalid designs to the reader and checks that a complete design with values in
 * range comes out. The later tests pass such designs on to the functions for recipe styles, motion
 * and page variables, while the contrast audit is given stored input directly. Nothing is mocked,
 * so a changed default in the tokens, recipes or presets shows up here as a different value.
 */
import { expect, test } from "vitest";
import { auditPremiumDesignContrast, computePremiumContrastRatio, getPremiumReadableTextColor } from "./contrast";
import { normalizePremiumDesignSystem } from "./designSystem";
import { resolvePremiumMotionPreset } from "./motion";
import { type PremiumRecipeName, resolvePremiumRecipeStyle } from "./recipes";
import { buildPremiumDesignTokenVariables } from "./tokenVariables";

const defaults = normalizePremiumDesignSystem(undefined);

// Each row gives one part of a design and names just the fields that matter. The ranges of the
// breakpoints don't overlap: a desktop of 900 rises to 1024 and a tablet of 1100 falls to 1023, so
// the tablet stays below. A null desktop ends at the minimum, not at the default of 1280. The
// object whose valueOf and toString aren't functions would make a plain Number() throw, yet it
// must give the default.
test.each([
  { part: "breakpoints", given: { desktop: 900, tablet: 1_100 }, read: { desktop: 1_024, tablet: 1_023, mobile: 0 } },
  { part: "breakpoints", given: { desktop: null }, read: { desktop: 1_024, tablet: 768 } },
  { part: "breakpoints", given: { desktop: "1279.6", mobile: 300 }, read: { desktop: 1_280, mobile: 0 } },
  { part: "breakpoints", given: { desktop: { valueOf: 1, toString: 1 } }, read: { desktop: 1_280 } },
  {
    part: "tokens",
    given: { color: { text: "#12345", accent: "red" } },
    read: { color: { text: "#12345", accent: "#16a34a" } },
  },
  { part: "tokens", given: { color: { text: "RGBA(1, 2, 3, 0.5)" } }, read: { color: { text: "RGBA(1, 2, 3, 0.5)" } } },
  { part: "tokens", given: { color: { text: "hsl(10deg, 5%, 5%)" } }, read: { color: { text: "#111827" } } },
  { part: "tokens", given: { shadow: { none: "0 0 1px URL(a)" } }, read: { shadow: { none: "none" } } },
  {
    part: "tokens",
    given: { typography: { body: { fontFamily: "Célula", fontSize: 4 } } },
    read: { typography: { body: { fontFamily: "system-ui, sans-serif", fontSize: 8, lineHeight: 1.6 } } },
  },
  {
    part: "motion",
    given: { presets: { subtle: { duration: 2_500, properties: ["width", "opacity", "opacity"] }, bounce: {} } },
    read: { presets: { subtle: { duration: 2_000, properties: ["opacity"], easing: "ease-out" } } },
  },
])("reads $part of $given as $read", ({ part, given, read }) => {
  const design = normalizePremiumDesignSystem({ [part]: given });
  expect(design).toMatchObject({ [part]: read });
  // Reading a design that has already been read must change nothing, or a store would drift with
  // each save. The clone is a new object, so the comparison is by value.
  expect(normalizePremiumDesignSystem(structuredClone(design))).toEqual(design);
  // The unknown "bounce" is dropped, and presets that weren't given are still there.
  expect(Object.keys(design.motion.presets)).toEqual(["none", "subtle", "entrance", "emphasis"]);
});

test("a recipe completes its base, and takes a given state as it is", () => {
  const button = { base: { color: "red", borderWidth: 40, onclick: "x" }, states: { hover: { opacity: 0.9 } } };
  const { recipes } = normalizePremiumDesignSystem({ recipes: { button } });
  expect(recipes.button.base).toMatchObject({ backgroundColor: "$color.primary", borderWidth: 16 });
  // The invalid "red" has already taken the place of the default colour when the style is read, so
  // no colour is left at all.
  expect(recipes.button.base).not.toHaveProperty("color");
  expect(recipes.button.base).not.toHaveProperty("onclick");
  expect(recipes.button.states.hover).toEqual({ opacity: 0.9 });
  expect(recipes.button.states.active).toEqual({ transform: "scale(0.98)" });
});

test("a phone's look starts from the computer's, with the shared values put in", () => {
  // The tablet's font size is there to show that it doesn't reach the phone, which keeps 14 from
  // the label typography. The gap of 48 is the value of "$spacing.2xl".
  const responsive = { tablet: { base: { fontSize: 30 } }, mobile: { states: { hover: { gap: "$spacing.2xl" } } } };
  const design = normalizePremiumDesignSystem({ recipes: { button: { responsive } } });
  const choice = { recipe: "button", state: "hover" } as const;
  const phone = resolvePremiumRecipeStyle(design, { ...choice, breakpoint: "mobile" });
  expect(phone).toMatchObject({ fontSize: 14, gap: 48, backgroundColor: "#111827", transform: "translateY(-2px)" });
  expect(resolvePremiumRecipeStyle(design, { ...choice, breakpoint: "tablet" }).fontSize).toBe(30);
  // An older page may refer to a recipe that no longer exists.
  expect(resolvePremiumRecipeStyle(design, { recipe: "banner" as PremiumRecipeName })).toEqual({
    gap: 24,
    transitionProperty: "",
    transitionDuration: "0ms",
    transitionDelay: "0ms",
    transitionTimingFunction: "linear",
  });
});

// "subtle" isn't essential, so only "allow" keeps it. Under "disable" even "none", which is
// essential, counts as switched off.
test.each([
  { policy: "essential-only", preset: "subtle", duration: "0ms", isOff: true },
  { policy: "allow", preset: "subtle", duration: "160ms", isOff: false },
  { policy: "disable", preset: "none", duration: "0ms", isOff: true },
] as const)(
  "who asks for less motion gets $duration of $preset under $policy",
  ({ policy, preset, duration, isOff }) => {
    const design = normalizePremiumDesignSystem({ motion: { reducedMotion: policy } });
    const motion = resolvePremiumMotionPreset(design, preset, { reducedMotion: true });
    expect(motion).toMatchObject({ transitionDuration: duration, disabledByPreference: isOff });
    // Without the visitor's wish the policy has no effect.
    expect(resolvePremiumMotionPreset(design, "subtle").transitionDuration).toBe("160ms");
  },
);

test("the page's styles get every shared value", () => {
  const variables = buildPremiumDesignTokenVariables(defaults);
  // 15 colours, 9 spacings, 6 radii, 4 shadows, and 7 text styles with 5 properties each make 69.
  // A new token changes this number.
  expect(Object.keys(variables)).toHaveLength(69);
  expect(variables).toMatchObject({
    "--premium-spacing-2xl": "48px",
    "--premium-radius-pill": "999px",
    "--premium-color-surfaceMuted": "#f8fafc",
    "--premium-typography-body-fontSize": "16",
  });
});

test("contrast is reckoned from light, and fails for what can't be reckoned", () => {
  const audit = auditPremiumDesignContrast([]);
  expect(audit).toMatchObject({ passes: true, reducedMotionPolicy: "essential-only" });
  // An empty list holds no colours, so these are the ratios of the defaults.
  expect(audit.checks.map(({ ratio }) => ratio)).toEqual([17.74, 17.74, 10.35]);
  expect(auditPremiumDesignContrast({ tokens: { color: { text: "#777777" } } }).checks[0]).toMatchObject({
    ratio: 4.48,
  });
  // 4.48 is just below the 4.5 that a check needs, and one failed check fails the whole audit.
  expect(auditPremiumDesignContrast({ tokens: { color: { text: "#777777" } } }).passes).toBe(false);
  expect(computePremiumContrastRatio("#767676", "#ffffff")).toBe(4.54);
  expect(computePremiumContrastRatio("#fff", "#000000")).toBeNull();
  // The two greys lie just on either side of the luminance limit of 0.46. Spaces around a colour
  // are ignored, and one with three digits counts as black, which gets white text.
  expect(["#b4b4b4", " b5b5b5 ", "#fff", ""].map(getPremiumReadableTextColor)).toEqual([
    "#ffffff",
    "#111111",
    "#ffffff",
    "#ffffff",
  ]);
});
