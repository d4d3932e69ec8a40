import { toFields } from "../../core/rules/cloudValues";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { recordOf, wholeOf } from "../settingReaders";
import { readMotion } from "./motion";
import { readRecipes } from "./recipes";
import { normalizePremiumDesignTokens } from "./tokens";

const readDesignSystem = recordOf({
  version: () => 1 as const,
  /** The least width of each kind of screen. */
  breakpoints: recordOf({
    desktop: wholeOf(1_024, 1_920, 1_280),
    tablet: wholeOf(600, 1_023, 768),
    mobile: () => 0 as const,
  }),
  tokens: normalizePremiumDesignTokens,
  recipes: readRecipes,
  motion: readMotion,
});

/** The design system of an online store: its shared values, the look of its elements, and their motion. */
export type PremiumDesignSystem = ReturnType<typeof readDesignSystem>;

const readRemembered = rememberPerRecord(readDesignSystem);

export function normalizePremiumDesignSystem(stored: unknown): PremiumDesignSystem {
  return readRemembered(toFields(stored));
}
