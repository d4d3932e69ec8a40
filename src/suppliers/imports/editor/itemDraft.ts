import { drawRandomCharacters } from "../../../core/rules/codes";
import { type ImportItemInput, normalizeImportItem } from "../importItem";
import type { BoxSize, ImportItem, ImportPackingPlan } from "../importRecord";
import { buildImportPackingPlan } from "../packingPlan";

/** A number as its field holds it. */
type Entry = string | number;

const TEXTS = {
  imageAsset: "",
  name: "",
  description: "",
  technicalSpecs: "",
  notes: "",
  supplierName: "",
  factoryAddress: "",
  factoryContact: "",
  supplierLink: "",
  supplierSku: "",
};

const NUMBERS = {
  unitPriceUsd: "",
  boxes: "",
  unitsPerBox: "",
  boxWeightKg: "",
  internalChinaFreightUsd: "",
  productSpecificCostsCop: "",
  salePriceCop: "",
  manualAllocationPercent: "",
};

const NO_SIZE = { length: "", width: "", height: "" };

export const IMPORT_ITEM_DEFAULTS: Omit<ItemDraft, "id"> = {
  ...TEXTS,
  ...NUMBERS,
  quantity: "1",
  boxDimensionsCm: NO_SIZE,
  partialBox: { weightKg: "", dimensionsCm: NO_SIZE },
};

export type ItemTextField = keyof typeof TEXTS;
export type ItemNumberField = keyof typeof NUMBERS | "quantity";
export type TypedBoxSize = Record<keyof BoxSize, Entry>;

/** A product of an import under somebody's hands. */
export type ItemDraft = Omit<
  ImportItemInput,
  ItemTextField | ItemNumberField | "id" | "boxDimensionsCm" | "partialBox"
> &
  Record<ItemTextField, string> &
  Record<ItemNumberField, Entry> & {
    id: string;
    boxDimensionsCm: TypedBoxSize;
    partialBox: { weightKg: Entry; dimensionsCm: TypedBoxSize };
  };

export interface ItemEditing {
  draft: ItemDraft;
  /** Until somebody says how many units a box holds, that follows from the others. */
  areUnitsTyped: boolean;
  /** It takes a phone a moment, in which the product can't be saved without it. */
  isPhotoAwaited?: boolean;
}

export const startItem = (
  draft: ItemDraft = { ...IMPORT_ITEM_DEFAULTS, id: `import-item-${Date.now()}-${drawRandomCharacters(6)}` },
): ItemEditing => ({ draft, areUnitsTyped: Boolean(draft.unitsPerBox) });

/** Its totals follow from its units again. */
export function editItem(item: ImportItem): ItemEditing {
  const { suggestedUnitsPerBox } = buildImportPackingPlan({ quantity: item.quantity, boxes: item.boxes });
  return {
    draft: { ...item, totalPriceUsd: "", totalWeightKg: "", totalCbm: "" },
    areUnitsTyped: item.unitsPerBox !== suggestedUnitsPerBox,
  };
}

export function changeItem(editing: ItemEditing, change: Partial<ItemDraft>): ItemEditing {
  const draft = { ...editing.draft, ...change };
  if (editing.areUnitsTyped || change.unitsPerBox !== undefined) return { ...editing, draft, areUnitsTyped: true };
  const { active, suggestedUnitsPerBox } = buildImportPackingPlan({ quantity: draft.quantity, boxes: draft.boxes });
  return { ...editing, draft: { ...draft, unitsPerBox: active ? suggestedUnitsPerBox : "" } };
}

export const planBoxes = ({
  quantity,
  boxes,
  unitsPerBox,
}: Pick<ItemDraft, "quantity" | "boxes" | "unitsPerBox">): ImportPackingPlan =>
  buildImportPackingPlan({ quantity, boxes, unitsPerBox });

/** Why it can't be kept, or empty. */
export function findItemFault(draft: ItemDraft): string {
  if (!draft.name.trim()) return "Agrega nombre del producto.";
  return planBoxes(draft).error;
}

/** In the place of the one that was edited, or as the last. */
export function putItem(items: readonly ImportItem[], draft: ItemDraft): readonly ImportItem[] {
  const place = items.findIndex(({ id }) => id === draft.id);
  if (place < 0) return [...items, normalizeImportItem(draft, items.length)];
  return items.with(place, normalizeImportItem(draft, place));
}
