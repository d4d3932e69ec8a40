import { type Fields, isRecord } from "../core/rules/cloudValues";

/**
 * The cloud refuses records whose values are nested deeper than this, which free layouts can be. A part that goes
 * deeper is stored as JSON text.
 */
const DEEPEST_LEVEL = 20;
/** The level of a section within the store's record: `premiumStoreConfig.builder.sections.hero`. */
const SECTION_LEVEL = 4;
const BLOCKS_LEVEL = 3;

interface PremiumDocument {
  sections: Record<string, object>;
  blocks: object;
}

export function packPremiumBuilder({ sections, blocks, ...document }: PremiumDocument): Fields {
  const packed = Object.entries(sections).map(([id, section]) => [id, packPart(section, SECTION_LEVEL)]);
  return { ...document, sections: Object.fromEntries(packed), blocks: packPart(blocks, BLOCKS_LEVEL) };
}

const packPart = (part: object, level: number): unknown =>
  level + countLevels(part) > DEEPEST_LEVEL ? JSON.stringify(part) : part;

function countLevels(value: unknown): number {
  if (typeof value !== "object" || value === null) return 0;
  return 1 + Math.max(0, ...Object.values(value).map(countLevels));
}

/** Returns a part of the document as it was before packing, or undefined when the text is invalid. */
export function unpackPremiumPart(stored: unknown): unknown {
  if (typeof stored !== "string") return stored;
  try {
    const part: unknown = JSON.parse(stored);
    return isRecord(part) ? part : undefined;
  } catch {
    return undefined;
  }
}
