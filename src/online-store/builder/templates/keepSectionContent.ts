import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { isSameValue } from "../../../core/rules/fingerprint";
import { normalizePremiumBuilderSection, type PremiumBuilderSection } from "../../../store-design/builderSection";
import { readPremiumSectionSettings } from "../../../store-design/sectionSettings/sectionSettings";
import { describeSiteKitPolicies, listSiteKitSections } from "./siteKitContents";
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

/** Those that show something. A picture is always its owner's: a template brings none. */
const PICTURE_KEYS = ["altText", "caption", "imageAsset", "imageCrop", "imageFocalPoint", "imageUrl"];

interface StoreTexts {
  name: string;
  description: string;
}

/**
 * The section as a template has it, with what its owner had in it. What a new section says by itself, nobody has written: it
 * gives way. Lists of products are called as the template says.
 */
export function keepPremiumSectionContent(
  section: PremiumBuilderSection,
  earlier: PremiumBuilderSection | undefined,
  store: StoreTexts,
): PremiumBuilderSection {
  if (!earlier) return section;
  const isList = section.type === "featuredProducts" || section.type === "catalog";
  const usual = readUsualContents(earlier, store);
  const written = toFields(earlier.settings);
  const isOwn = (key: string) => PICTURE_KEYS.includes(key) || !isSameValue(written[key], usual[key]);
  const kept = premiumPreservedContentKeys.filter(
    (key) => Object.hasOwn(written, key) && !(isList && key === "title") && isOwn(key),
  );
  return normalizePremiumBuilderSection({
    ...section,
    label: earlier.label || section.label,
    settings: { ...section.settings, ...pick(written, kept) },
  });
}

/** What an earlier template wrote, for another kind of shop, goes with it: the section says again what a new one says. */
export function forgetTemplateContent(section: PremiumBuilderSection, store: StoreTexts): PremiumBuilderSection {
  const { id, label, settings } = section;
  const brought = premiumPreservedContentKeys.filter(
    (key) => !PICTURE_KEYS.includes(key) && isBrought(id, key, toFields(settings)[key]),
  );
  const isLabelBrought = Boolean(label) && isBrought(id, "label", label);
  if (brought.length === 0 && !isLabelBrought) return section;
  return normalizePremiumBuilderSection({
    ...section,
    label: isLabelBrought ? "" : label,
    settings: { ...settings, ...pick(readUsualContents(section, store), brought) },
  });
}

/** The cover says what the owner says of their store: there it is written. Elsewhere it would only be said again. */
function readUsualContents({ type }: PremiumBuilderSection, { name, description }: StoreTexts): Fields {
  return toFields(readPremiumSectionSettings(type, {}, { brand: type === "hero" ? { name } : { name, description } }));
}

const pick = (settings: Fields, keys: readonly string[]) => Object.fromEntries(keys.map((key) => [key, settings[key]]));

const toKey = (sectionId: string, key: string, value: unknown) => JSON.stringify([sectionId, key, value]);

const broughtContents = new Set(
  [
    ...premiumSiteKits.flatMap((kit) => [...listSiteKitSections(kit), describeSiteKitPolicies(kit)]),
    ...premiumStoreTemplates.flatMap(({ sections }) =>
      Object.entries(sections).map(([type, section]) => ({ ...section, id: type, type })),
    ),
  ].flatMap((section) => {
    const { id, label, settings } = normalizePremiumBuilderSection(section);
    return Object.entries({ ...settings, label }).map(([key, value]) => toKey(id, key, value));
  }),
);

const isBrought = (sectionId: string, key: string, value: unknown) => broughtContents.has(toKey(sectionId, key, value));
