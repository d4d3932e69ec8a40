/*
 * Reads the stored look of buttons, cards and other elements, and works out the final style for
 * one element, screen and state. Reading limits each property but keeps references to shared
 * values as names, so recipes hold "$color.primary" and not a colour. Resolving then lays the
 * base, the state and the screen's override over each other, replaces the references with the
 * design's tokens, and adds the transition of the recipe's motion preset. It expects a design that
 * has already been read, because it doesn't check the values again.
 */
import { toFields } from "../../core/rules/cloudValues";
import { choiceOf, colorOf, fontFamilyOf, numberOf, type ReadBy, recordOf, shadowOf, wholeOf } from "../settingReaders";
import { motionPresetOf, type PremiumMotion, type PremiumMotionPresetId, resolvePremiumMotionPreset } from "./motion";
import { type PremiumDesignTokens, resolvePremiumTokenReference, tokenOr } from "./tokens";

/** The kinds of screen that a page is designed for. */
export const premiumBreakpoints = ["desktop", "tablet", "mobile"] as const;
export type PremiumBreakpoint = (typeof premiumBreakpoints)[number];

const INTERACTIONS = ["hover", "focus", "focusVisible", "active", "disabled"] as const;
export const premiumRecipeStates = ["base", ...INTERACTIONS] as const;
export type PremiumRecipeState = (typeof premiumRecipeStates)[number];

/**
 * The fallback is undefined and not a colour, so that readStyle can leave out an invalid one.
 */
const tokenOrColor = tokenOr(colorOf(undefined));
const tokenOrSpace = tokenOr(numberOf(0, 240, 0));

/** The properties of a recipe, in the order in which they are stored. Invalid colours and fonts are left out. */
const premiumRecipeStyleProperties = {
  backgroundColor: tokenOrColor,
  color: tokenOrColor,
  borderColor: tokenOrColor,
  outlineColor: tokenOrColor,
  borderWidth: numberOf(0, 16, 0),
  outlineWidth: numberOf(0, 12, 0),
  borderRadius: tokenOr(numberOf(0, 999, 0)),
  paddingBlock: tokenOrSpace,
  paddingInline: tokenOrSpace,
  gap: tokenOrSpace,
  opacity: numberOf(0, 1, 1),
  boxShadow: tokenOr(shadowOf("none")),
  fontFamily: tokenOr(fontFamilyOf(undefined)),
  fontSize: tokenOr(numberOf(8, 160, 16)),
  fontWeight: tokenOr(wholeOf(100, 900, 400)),
  lineHeight: tokenOr(numberOf(0.8, 2.5, 1.5)),
  letterSpacing: tokenOr(numberOf(-0.12, 0.4, 0)),
  textAlign: choiceOf(["left", "center", "right", "justify"]),
  textDecoration: choiceOf(["none", "underline", "line-through"]),
  transform: choiceOf(["none", "translateY(-2px)", "translateY(2px)", "scale(1.02)", "scale(0.98)"]),
  display: choiceOf(["block", "inline-block", "flex", "grid", "none"]),
  flexDirection: choiceOf(["row", "column"]),
  alignItems: choiceOf(["stretch", "flex-start", "center", "flex-end", "baseline"]),
  justifyContent: choiceOf(["flex-start", "center", "flex-end", "space-between", "space-around", "space-evenly"]),
};

/**
 * Each property is optional, since a style holds just what was given and was valid.
 */
export type PremiumRecipeStyle = Partial<ReadBy<typeof premiumRecipeStyleProperties>>;

function readStyle(stored: unknown): PremiumRecipeStyle {
  // Goes through the known properties and not the given ones, which drops names such as "onclick"
  // and fixes the order. A property that wasn't given is skipped before its reader runs; otherwise
  // the reader's fallback, such as an opacity of 1, would be written into each state and hide the
  // base. For example, { color: "red", borderWidth: 40 } becomes { borderWidth: 16 }.
  const given = toFields(stored);
  const named = Object.entries(premiumRecipeStyleProperties).filter(([name]) => Object.hasOwn(given, name));
  return Object.fromEntries(
    named.map(([name, read]) => [name, read(given[name])]).filter(([, value]) => value !== undefined),
  );
}

const readStates = recordOf({
  hover: readStyle,
  focus: readStyle,
  focusVisible: readStyle,
  active: readStyle,
  disabled: readStyle,
});
/**
 * Overrides get no defaults, so they hold only what the owner changed for that screen.
 */
const readOverride = recordOf({ base: readStyle, states: readStates });

interface RecipeDefaults {
  motionPreset: PremiumMotionPresetId;
  base: PremiumRecipeStyle;
  states: Partial<Record<(typeof INTERACTIONS)[number], PremiumRecipeStyle>>;
}

/**
 * Stands apart because productCard builds on it: a change here changes both.
 */
const card: RecipeDefaults = {
  motionPreset: "subtle",
  base: {
    backgroundColor: "$color.surface",
    color: "$color.text",
    borderColor: "$color.border",
    borderWidth: 1,
    borderRadius: "$radius.lg",
    boxShadow: "$shadow.sm",
  },
  states: { hover: { boxShadow: "$shadow.md", transform: "translateY(-2px)" } },
};

/**
 * The keys are the recipe names that exist, and "satisfies" keeps them exact for the type below. A
 * new recipe also needs its line in readRecipes, or it would be named but never read. The "$"
 * references must name existing tokens, because readStyle treats others as plain values.
 */
const premiumRecipeDefaults = {
  button: {
    motionPreset: "subtle",
    base: {
      backgroundColor: "$color.primary",
      color: "$color.onPrimary",
      borderColor: "$color.primary",
      borderWidth: 1,
      borderRadius: "$radius.md",
      paddingBlock: "$spacing.sm",
      paddingInline: "$spacing.md",
      fontFamily: "$typography.label.fontFamily",
      fontSize: "$typography.label.fontSize",
      fontWeight: "$typography.label.fontWeight",
      opacity: 1,
      transform: "none",
    },
    states: {
      hover: { transform: "translateY(-2px)" },
      focusVisible: { outlineColor: "$color.focus", outlineWidth: 3 },
      active: { transform: "scale(0.98)" },
      disabled: { opacity: 0.5 },
    },
  },
  card,
  input: {
    motionPreset: "subtle",
    base: {
      backgroundColor: "$color.surface",
      color: "$color.text",
      borderColor: "$color.border",
      borderWidth: 1,
      borderRadius: "$radius.md",
      paddingBlock: "$spacing.sm",
      paddingInline: "$spacing.md",
    },
    states: {
      focusVisible: { borderColor: "$color.focus", outlineColor: "$color.focus", outlineWidth: 2 },
      disabled: { opacity: 0.55 },
    },
  },
  link: {
    motionPreset: "subtle",
    base: { color: "$color.primary", textDecoration: "none" },
    states: {
      hover: { textDecoration: "underline" },
      focusVisible: { outlineColor: "$color.focus", outlineWidth: 2 },
    },
  },
  image: { motionPreset: "subtle", base: { borderRadius: "$radius.md", opacity: 1 }, states: {} },
  section: {
    motionPreset: "none",
    base: { backgroundColor: "$color.background", color: "$color.text", paddingBlock: "$spacing.2xl" },
    states: {},
  },
  container: { motionPreset: "none", base: { gap: "$spacing.lg" }, states: {} },
  productCard: {
    ...card,
    states: { ...card.states, focusVisible: { outlineColor: "$color.focus", outlineWidth: 3 } },
  },
} satisfies Record<string, RecipeDefaults>;

export type PremiumRecipeName = keyof typeof premiumRecipeDefaults;
export const premiumRecipeNames = Object.keys(premiumRecipeDefaults) as PremiumRecipeName[];

/**
 * Reads a recipe. A stored state replaces the default one as a whole, while the base is completed with the defaults.
 */
const recipeOf = (defaults: RecipeDefaults) => (stored: unknown) => {
  const given = toFields(stored);
  const responsive = toFields(given.responsive);
  // The stored fields are laid over the defaults before they are checked. An invalid stored colour
  // therefore removes the default one instead of bringing it back. The states are merged by state
  // and not by property: a stored hover of { opacity: 0.9 } loses the button's default lift, while
  // its "active" state keeps the default scale.
  return {
    motionPreset: motionPresetOf(defaults.motionPreset)(given.motionPreset),
    base: readStyle({ ...defaults.base, ...toFields(given.base) }),
    states: readStates({ ...defaults.states, ...toFields(given.states) }),
    responsive: { tablet: readOverride(responsive.tablet), mobile: readOverride(responsive.mobile) },
  };
};

export const readRecipes = recordOf({
  button: recipeOf(premiumRecipeDefaults.button),
  card: recipeOf(premiumRecipeDefaults.card),
  input: recipeOf(premiumRecipeDefaults.input),
  link: recipeOf(premiumRecipeDefaults.link),
  image: recipeOf(premiumRecipeDefaults.image),
  section: recipeOf(premiumRecipeDefaults.section),
  container: recipeOf(premiumRecipeDefaults.container),
  productCard: recipeOf(premiumRecipeDefaults.productCard),
});

export interface RecipeChoice {
  recipe: PremiumRecipeName;
  breakpoint?: PremiumBreakpoint;
  state?: PremiumRecipeState;
  /** True when the visitor asks for less motion. */
  reducedMotion?: boolean;
}

/** CSS properties with the names that scripts use, such as "backgroundColor". */
export type ResolvedStyle = Record<string, string | number>;

/**
 * Names just the parts that resolving needs. The full type comes from designSystem.ts, which
 * itself imports this file.
 */
interface StyledDesign {
  tokens: PremiumDesignTokens;
  recipes: ReturnType<typeof readRecipes>;
  motion: PremiumMotion;
}

/**
 * Returns the final style of a recipe, with the shared values filled in. The look for phones is based on that for
 * computers, not on that for tablets.
 */
export function resolvePremiumRecipeStyle(design: StyledDesign, choice: RecipeChoice): ResolvedStyle {
  const { breakpoint = "desktop", state = "base", reducedMotion = false } = choice;
  // A page may name a recipe that isn't there. It then gets the container's look, which by default
  // is only a gap.
  const recipe = design.recipes[choice.recipe] ?? design.recipes.container;
  // The desktop is the recipe itself, so there is no override to look up.
  const override = breakpoint === "desktop" ? undefined : recipe.responsive[breakpoint];
  // "base" isn't among the stored states and adds nothing. Without an override the result is
  // undefined, which a spread ignores.
  const pickState = (look?: { states: typeof recipe.states }) => (state === "base" ? {} : look?.states[state]);
  // Later parts win, so the order decides: base, state, the screen's base, the screen's state. A
  // transform in the tablet's base therefore also replaces the one that the recipe's hover state
  // sets, unless the tablet has a hover transform of its own.
  const style = { ...recipe.base, ...pickState(recipe), ...override?.base, ...pickState(override) };
  // References are replaced after the merge, so only those that won are looked up. "$spacing.2xl"
  // becomes the number 48 with the default tokens.
  const resolved = Object.entries(style).map(([name, value]) => [name, resolveToken(design, value)]);
  const motion = resolvePremiumMotionPreset(design, recipe.motionPreset, { reducedMotion });
  return {
    ...Object.fromEntries(resolved),
    transitionProperty: motion.transitionProperty,
    transitionDuration: motion.transitionDuration,
    transitionDelay: motion.transitionDelay,
    transitionTimingFunction: motion.transitionTimingFunction,
  };
}

/**
 * The value is its own fallback, so plain texts such as "center" come back as they are.
 */
const resolveToken = (design: StyledDesign, value: string | number) =>
  typeof value === "string" ? resolvePremiumTokenReference(design, value, value) : value;
