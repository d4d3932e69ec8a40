import { type Fields, isRecord } from "../core/rules/cloudValues";

/**
 * The cloud refuses a record whose values are nested deeper than this, and boxes within boxes are: a section that goes
 * deeper lies in the store's record as its text.
 */
const DEEPEST_LEVEL = 20;
/** As in `premiumStoreConfig.builder.sections.hero`. */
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

/** A part of the document as it was before it was packed. Nothing for a text that holds none. */
export function unpackPremiumPart(stored: unknown): unknown {
  if (typeof stored !== "string") return stored;
  try {
    const part: unknown = JSON.parse(stored);
    return isRecord(part) ? part : undefined;
  } catch {
    return undefined;
  }
}
