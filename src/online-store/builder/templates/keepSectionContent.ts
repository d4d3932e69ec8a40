import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { isSameValue } from "../../../core/rules/fingerprint";
import { normalizePremiumBuilderSection, type PremiumBuilderSection } from "../../../store-design/builderSection";
import { readPremiumSectionSettings } from "../../../store-design/sectionSettings/sectionSettings";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { describeSiteKitPolicies, listSiteKitSections } from "./siteKitContents";
import { premiumSiteKits } from "./siteKits";
import { premiumStoreTemplates } from "./storeTemplates";

/** The settings that hold the owner's contents. All others concern the look. */
const premiumPreservedContentKeys = [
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

/** The settings of a picture. They are always the owner's, since templates bring no pictures. */
const PICTURE_KEYS = ["altText", "caption", "imageAsset", "imageCrop", "imageFocalPoint", "imageUrl"];

/**
 * Returns the template's section with the owner's contents. The default texts of a new section aren't the owner's, so
 * the template replaces them. It also decides the titles of product lists.
 */
export function keepPremiumSectionContent(
  section: PremiumBuilderSection,
  earlier: PremiumBuilderSection | undefined,
  config: PremiumStoreConfig,
): PremiumBuilderSection {
  if (!earlier) return section;
  const isList = section.type === "featuredProducts" || section.type === "catalog";
  const usual = readUsualContents(earlier, config);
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

/** Replaces texts of an earlier template, which was for another kind of shop, by the default texts of a new section. */
export function forgetTemplateContent(
  section: PremiumBuilderSection,
  config: PremiumStoreConfig,
): PremiumBuilderSection {
  const { id, label, settings } = section;
  const brought = premiumPreservedContentKeys.filter(
    (key) => !PICTURE_KEYS.includes(key) && isBrought(id, key, toFields(settings)[key]),
  );
  const isLabelBrought = Boolean(label) && isBrought(id, "label", label);
  if (brought.length === 0 && !isLabelBrought) return section;
  return normalizePremiumBuilderSection({
    ...section,
    label: isLabelBrought ? "" : label,
    settings: { ...settings, ...pick(readUsualContents(section, config), brought) },
  });
}

/** Returns whether the owner has written or shown something in the section that a new store doesn't have. */
export function hasOwnContent(section: PremiumBuilderSection, config: PremiumStoreConfig): boolean {
  const usual = readUsualContents(section, config);
  const written = toFields(section.settings);
  return premiumPreservedContentKeys.some((key) => written[key] && !isSameValue(written[key], usual[key]));
}

/**
 * Returns the default contents of a section. The cover's are read without the store's description: a cover that has it
 * was written by the owner.
 */
function readUsualContents({ type }: PremiumBuilderSection, config: PremiumStoreConfig): Fields {
  const said = type === "hero" ? { brand: { ...config.brand, description: "" } } : config;
  return toFields(readPremiumSectionSettings(type, {}, said));
}

const pick = (settings: Fields, keys: readonly string[]) => Object.fromEntries(keys.map((key) => [key, settings[key]]));

/** Default texts of stores that were designed earlier. New stores have others. */
const FORMER_BENEFITS = [
  { title: "Compra segura", text: "Pedido directo con la tienda." },
  { title: "Productos reales", text: "Inventario conectado a Quorvi." },
  { title: "Atencion rapida", text: "Contacto por WhatsApp o formulario." },
  { title: "Tienda confiable", text: "Experiencia premium publicada." },
];

const toKey = (sectionId: string, key: string, value: unknown) => JSON.stringify([sectionId, key, value]);

const broughtContents = new Set(
  [
    { id: "benefits", type: "benefits", settings: { items: FORMER_BENEFITS } },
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
