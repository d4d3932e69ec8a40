import {
  type PremiumSectionSettings,
  readPremiumSectionSettings,
} from "../../../store-design/sectionSettings/sectionSettings";

type HeadedType = "categories" | "testimonials" | "policies" | "contact";

/**
 * Returns the heading of a section that shows the store's own data: the owner's texts, or ours when they have written
 * none. The default texts of a new section don't count as the owner's.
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
    /** True when the owner has written something, which is shown even while the store has no data for the section. */
    areTyped: Boolean(title || text),
  };
}
