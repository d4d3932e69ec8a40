import { type Fields, toFields } from "../core/rules/cloudValues";
import { asArray, cutText, toText } from "../core/rules/text";
import type { PremiumBreakpoint } from "./designSystem/recipes";
import { clampPremiumNumber, cleanPremiumText, clonePremiumJson, toPremiumId } from "./documentText";
import { readOnce } from "./readOnce";
import { type PremiumSectionSettings, readPremiumSectionSettings } from "./sectionSettings/sectionSettings";
import {
  getPremiumSavedSectionDefaultCategory,
  isPremiumPublicSectionType,
  isPremiumSectionType,
  type PremiumPublicSectionType,
  type PremiumSavedSectionCategory,
  type PremiumSectionType,
  premiumSavedSectionCategories,
  premiumSectionTypeLabels,
} from "./sectionTypes";

export const premiumSpacingScale = ["compact", "balanced", "airy"] as const;

/** What differs on one kind of screen. Missing values are the same as on the others. */
export interface PremiumBreakpointOverride {
  hidden?: boolean;
  spacing?: (typeof premiumSpacingScale)[number];
  columns?: number;
  maxWidth?: number;
}

export type PremiumSectionResponsive = Record<PremiumBreakpoint, PremiumBreakpointOverride>;

/** Refers to the saved section that a section was made from. */
export interface PremiumComponentRef {
  definitionId: string;
  /** The revision of the contents that the section last received. */
  revision: number;
  /** True when the section follows changes of the saved one. */
  synced: boolean;
  /** True when the section has been changed independently since. */
  detached: boolean;
}

interface SectionOf<Type extends PremiumSectionType> {
  id: string;
  type: Type;
  /** The owner's own name for the section; empty to use that of its type. */
  label: string;
  visible: boolean;
  /** A locked section can't be removed or copied. */
  locked: boolean;
  componentRef?: PremiumComponentRef;
  settings: PremiumSectionSettings<Type>;
  responsive: PremiumSectionResponsive;
}

/** A section. The same one can stand on several pages. */
export type PremiumBuilderSection<Type extends PremiumSectionType = PremiumSectionType> =
  Type extends PremiumSectionType ? SectionOf<Type> : never;

/** A section of a page's contents, between the header and the footer. */
export type PremiumPublicSection = PremiumBuilderSection<PremiumPublicSectionType>;

/** A section that the owner has saved for use on any page. Sections made from it follow its changes. */
export interface PremiumSavedSection {
  id: string;
  revision: number;
  type: PremiumPublicSectionType;
  label: string;
  description: string;
  category: PremiumSavedSectionCategory;
  favorite: boolean;
  settings: Fields;
  responsive: PremiumSectionResponsive;
  savedAt: string;
  updatedAt: string;
}

/** Normalizes a section. The configuration provides texts that the owner hasn't written yet. */
export const normalizePremiumBuilderSection = readOnce((stored, config: object = {}): PremiumBuilderSection => {
  const section = toFields(stored);
  const type = isPremiumSectionType(section.type) ? section.type : "textImage";
  const componentRef = normalizePremiumComponentRef(section.componentRef);
  const result: Omit<PremiumBuilderSection, "settings"> & { settings: unknown } = {
    id: toPremiumId(section.id || type, type),
    type,
    label: cleanPremiumText(section.label, 80),
    visible: section.visible !== false,
    locked: Boolean(section.locked),
    ...(componentRef && { componentRef }),
    settings: readPremiumSectionSettings(type, section.settings, config),
    responsive: normalizePremiumSectionResponsive(section.responsive),
  };
  return result as PremiumBuilderSection;
});

export const getPremiumSectionLabel = ({ label, type }: Pick<PremiumBuilderSection, "label" | "type">): string =>
  label || premiumSectionTypeLabels[type];

export function normalizePremiumSectionResponsive(stored: unknown): PremiumSectionResponsive {
  const { desktop, tablet, mobile } = toFields(stored);
  return {
    desktop: normalizePremiumBreakpointOverride(desktop),
    tablet: normalizePremiumBreakpointOverride(tablet),
    mobile: normalizePremiumBreakpointOverride(mobile),
  };
}

export function normalizePremiumBreakpointOverride(stored: unknown): PremiumBreakpointOverride {
  const override = toFields(stored);
  const spacing = premiumSpacingScale.find((id) => id === override.spacing);
  const columns = readOwnNumber(override.columns, 1, 4);
  const maxWidth = readOwnNumber(override.maxWidth, 320, 1_600);
  return {
    ...(typeof override.hidden === "boolean" && { hidden: override.hidden }),
    ...(spacing && { spacing }),
    ...(columns !== undefined && { columns }),
    ...(maxWidth !== undefined && { maxWidth }),
  };
}

/** Returns undefined for an emptied field, which `Number` would turn into 0. */
function readOwnNumber(value: unknown, min: number, max: number): number | undefined {
  const number = clampPremiumNumber(toText(value).trim() ? value : Number.NaN, min, max, Number.NaN);
  return Number.isNaN(number) ? undefined : number;
}

export function normalizePremiumComponentRef(stored: unknown): PremiumComponentRef | undefined {
  const ref = toFields(stored);
  const definitionId = toPremiumId(ref.definitionId || ref.componentId || ref.id, "");
  if (!definitionId) return undefined;
  const detached = ref.detached === true;
  return { definitionId, revision: readRevision(ref.revision), synced: !detached && ref.synced !== false, detached };
}

const readRevision = (value: unknown) => Math.round(clampPremiumNumber(value ?? 1, 1, 1_000_000, 1));

const MAX_SAVED_SECTIONS = 12;

/** Normalizes the saved sections, newest first. Of those with the same id, only the first is kept. */
export function normalizePremiumSavedSections(stored: unknown): PremiumSavedSection[] {
  const sections = new Map<string, PremiumSavedSection>();
  asArray(stored).forEach((record, position) => {
    const section = normalizePremiumSavedSection(record, position);
    if (section && !sections.has(section.id)) sections.set(section.id, section);
  });
  return [...sections.values()].slice(0, MAX_SAVED_SECTIONS);
}

const CATEGORY_IDS = premiumSavedSectionCategories.map(({ id }) => id);

/** Returns undefined for a header or a footer, since every page has them anyway. */
export const normalizePremiumSavedSection = readOnce((stored, position: number): PremiumSavedSection | undefined => {
  const saved = toFields(stored);
  const { type } = saved;
  if (!isPremiumPublicSectionType(type)) return undefined;
  const { label, settings, responsive } = normalizePremiumBuilderSection({
    type,
    label: saved.label || premiumSectionTypeLabels[type],
    settings: saved.settings,
    responsive: saved.responsive,
  });
  const savedAt = cutText(toText(saved.savedAt), 40);
  return {
    id: toPremiumId(saved.id || `${type}-component-${position + 1}`),
    revision: readRevision(saved.revision),
    type,
    label,
    description: cleanPremiumText(saved.description || "Componente guardado desde el builder.", 140),
    category: CATEGORY_IDS.find((id) => id === saved.category) ?? getPremiumSavedSectionDefaultCategory(type),
    favorite: Boolean(saved.favorite),
    settings: clonePremiumJson(settings),
    responsive,
    savedAt,
    updatedAt: cutText(toText(saved.updatedAt), 40) || savedAt,
  };
});
