/*
 * Turns stored motion settings into four complete presets and a policy for visitors who ask for
 * less motion, and turns a chosen preset into CSS transition values. Reading comes first: it
 * limits the times and drops unknown properties, so that resolving can use the presets without
 * checking them again. The defaults also define which preset names exist, both for the types and
 * for the reader that recipes use to store their choice.
 */
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { choiceOf, flagOf, type Reader, wholeOf } from "../settingReaders";

const EASINGS = ["linear", "ease", "ease-in", "ease-out", "ease-in-out"] as const;
const MOVING_PROPERTIES = ["opacity", "transform", "color", "background-color", "box-shadow", "border-color"] as const;

type MovingProperty = (typeof MOVING_PROPERTIES)[number];

export interface PremiumMotionPreset {
  /** In milliseconds, like the delay. */
  duration: number;
  delay: number;
  easing: (typeof EASINGS)[number];
  properties: MovingProperty[];
  /** True when the motion stays for visitors who ask for less, provided that the store keeps essential motion. */
  essential: boolean;
}

const defaultPresets = {
  none: { duration: 0, delay: 0, easing: "linear", properties: [], essential: true },
  subtle: {
    duration: 160,
    delay: 0,
    easing: "ease-out",
    properties: ["color", "background-color", "box-shadow", "transform"],
    essential: false,
  },
  entrance: { duration: 260, delay: 0, easing: "ease-out", properties: ["opacity", "transform"], essential: false },
  emphasis: { duration: 220, delay: 0, easing: "ease-in-out", properties: ["transform"], essential: false },
} satisfies Record<string, PremiumMotionPreset>;

export type PremiumMotionPresetId = keyof typeof defaultPresets;

/**
 * Object.keys promises no more than a list of strings, so the cast brings back the exact names.
 */
const presetIds = Object.keys(defaultPresets) as [PremiumMotionPresetId, ...PremiumMotionPresetId[]];
export const motionPresetOf = (fallback: PremiumMotionPresetId) => choiceOf(presetIds, fallback);

export function normalizePremiumMotionPreset(stored: unknown, defaults: PremiumMotionPreset): PremiumMotionPreset {
  const given = toFields(stored);
  // Without a list the defaults apply, but an empty list is kept and means that no property moves.
  const properties: unknown[] = Array.isArray(given.properties) ? given.properties : defaults.properties;
  // Each field falls back by itself. For "subtle", a stored duration of 2500 becomes 2000 while a
  // missing easing stays "ease-out". The Set removes repeated properties, so ["width", "opacity",
  // "opacity"] ends as ["opacity"].
  return {
    duration: wholeOf(0, 2_000, defaults.duration)(given.duration),
    delay: wholeOf(0, 1_000, defaults.delay)(given.delay),
    easing: choiceOf(EASINGS, defaults.easing)(given.easing),
    properties: [...new Set(properties)].filter(isMovingProperty),
    essential: flagOf(defaults.essential)(given.essential),
  };
}

const isMovingProperty = (property: unknown): property is MovingProperty =>
  MOVING_PROPERTIES.some((known) => known === property);

const readReducedMotion = choiceOf(["disable", "essential-only", "allow"], "essential-only");

export const readMotion: Reader<PremiumMotion> = (stored) => {
  const { reducedMotion, presets } = toFields(stored);
  const given: Fields = toFields(presets);
  // The presets are named one by one, so a stored preset with another name is left out.
  return {
    reducedMotion: readReducedMotion(reducedMotion),
    presets: {
      none: normalizePremiumMotionPreset(given.none, defaultPresets.none),
      subtle: normalizePremiumMotionPreset(given.subtle, defaultPresets.subtle),
      entrance: normalizePremiumMotionPreset(given.entrance, defaultPresets.entrance),
      emphasis: normalizePremiumMotionPreset(given.emphasis, defaultPresets.emphasis),
    },
  };
};

export interface PremiumMotion {
  /** What happens to motion when a visitor asks for less. */
  reducedMotion: ReturnType<typeof readReducedMotion>;
  presets: Record<PremiumMotionPresetId, PremiumMotionPreset>;
}

interface MotionOptions {
  /** True when the visitor asks for less motion. */
  reducedMotion?: boolean;
}

export function resolvePremiumMotionPreset(
  { motion }: { motion: PremiumMotion },
  id: PremiumMotionPresetId,
  { reducedMotion = false }: MotionOptions = {},
) {
  // The types rule out an unknown id, but stored or older data may still bring one, which then
  // gets "none".
  const wanted = motion.presets[id] ?? motion.presets.none;
  // The store's policy matters only once the visitor asks for less. Under "essential-only",
  // "subtle" is then replaced by the design's "none", while a preset marked as essential stays.
  const stays = motion.reducedMotion === "allow" || (motion.reducedMotion === "essential-only" && wanted.essential);
  const disabledByPreference = reducedMotion && !stays;
  const preset = disabledByPreference ? motion.presets.none : wanted;
  // The preset's own fields stay next to the CSS values, so callers get both the number 160 and
  // the text "160ms".
  return { ...preset, disabledByPreference, ...toTransition(preset) };
}

const toTransition = (preset: PremiumMotionPreset) => ({
  transitionProperty: preset.properties.join(", "),
  transitionDuration: `${preset.duration}ms`,
  transitionDelay: `${preset.delay}ms`,
  transitionTimingFunction: preset.easing,
});
