import { toFields } from "../../../core/rules/cloudValues";
import { normalizePremiumBuilderSection, type PremiumBuilderSection } from "../../../store-design/builderSection";
import { listSiteKitSections } from "./siteKitContents";
import { premiumSiteKits } from "./siteKits";
import { premiumStoreTemplates } from "./storeTemplates";

/** What an owner writes and shows in a section. All other settings are how it looks. */
export const premiumPreservedContentKeys = [
  "altText",
  "buttonLabel",
  "caption",
  "eyebrow",
  "formFields",
  "href",
  "imageAsset",
  "imageCrop",
  "imageFocalPoint",
  "imageUrl",
  "items",
  "label",
  "primaryCta",
  "questions",
  "secondaryCta",
  "subtitle",
  "text",
  "title",
] as const;

/** The section as a template has it, with what its owner had in it. Lists of products are called as the template says. */
export function keepPremiumSectionContent(
  section: PremiumBuilderSection,
  earlier: PremiumBuilderSection | undefined,
): PremiumBuilderSection {
  if (!earlier) return section;
  const isList = section.type === "featuredProducts" || section.type === "catalog";
  const written = toFields(earlier.settings);
  const kept = premiumPreservedContentKeys.filter(
    (key) => Object.hasOwn(written, key) && !(isList && key === "title") && !isBrought(earlier.id, key, written[key]),
  );
  const contents = Object.fromEntries(kept.map((key) => [key, written[key]]));
  return normalizePremiumBuilderSection({
    ...section,
    label: earlier.label || section.label,
    settings: { ...section.settings, ...contents },
  });
}

/** A new store has none of these: what stands there unchanged, an earlier template wrote, for another kind of shop. */
const BROUGHT_SECTIONS = ["announcement", "gallery", "testimonials", "newsletter"] as const;

const toKey = (sectionId: string, key: string, value: unknown) => JSON.stringify([sectionId, key, value]);

const broughtContents = new Set(
  [
    ...premiumSiteKits.flatMap(listSiteKitSections),
    ...premiumStoreTemplates.flatMap(({ sections }) =>
      BROUGHT_SECTIONS.flatMap((type) => (sections[type] ? { ...sections[type], id: type, type } : [])),
    ),
  ].flatMap((section) => {
    const { id, settings } = normalizePremiumBuilderSection(section);
    return Object.entries(settings).map(([key, value]) => toKey(id, key, value));
  }),
);

const isBrought = (sectionId: string, key: string, value: unknown) => broughtContents.has(toKey(sectionId, key, value));
