import {
  type PremiumSectionSettings,
  readPremiumSectionSettings,
} from "../../../store-design/sectionSettings/sectionSettings";

type HeadedType = "categories" | "testimonials" | "policies" | "contact";

/**
 * What stands above a section that the store's own contents fill: the owner's words, or ours where they have written none.
 * What a new section comes with is nobody's words.
 */
export function chooseWords<Type extends HeadedType>(
  type: Type,
  settings: PremiumSectionSettings<Type> | undefined,
  ours: { eyebrow: string; title: string },
) {
  const usual = readPremiumSectionSettings(type, {});
  const title = settings && settings.title !== usual.title ? settings.title : undefined;
  const text = settings && settings.text !== usual.text ? settings.text : "";
  return {
    ...(title === undefined ? ours : { eyebrow: "", title }),
    text,
    /** They are shown also while the store has nothing to say below them. */
    areTyped: Boolean(title || text),
  };
}
