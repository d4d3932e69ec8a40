import { drawRandomCharacters } from "../../../core/rules/codes";
import { type ImportItemInput, normalizeImportItem } from "../importItem";
import type { BoxSize, ImportItem, ImportPackingPlan } from "../importRecord";
import { buildImportPackingPlan } from "../packingPlan";

/** A number, either as it was typed or as it was saved. */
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

/** A product of an import that is being edited. */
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
  /** False until somebody types the units per box. Until then they are computed from the quantity and the boxes. */
  areUnitsTyped: boolean;
  /** True while the photo is being read. The product can't be saved until that is done. */
  isPhotoAwaited?: boolean;
}

export const startItem = (
  draft: ItemDraft = { ...IMPORT_ITEM_DEFAULTS, id: `import-item-${Date.now()}-${drawRandomCharacters(6)}` },
): ItemEditing => ({ draft, areUnitsTyped: Boolean(draft.unitsPerBox) });

/** Opens a saved item. Its totals are emptied, so that they are computed from its units and boxes again. */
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

/** Returns why the product can't be saved, or an empty text when it can. */
export function findItemFault(draft: ItemDraft): string {
  if (!draft.name.trim()) return "Agrega nombre del producto.";
  return planBoxes(draft).error;
}

/** Puts the product in the place of its earlier version, or at the end when it is new. */
export function putItem(items: readonly ImportItem[], draft: ItemDraft): readonly ImportItem[] {
  const place = items.findIndex(({ id }) => id === draft.id);
  if (place < 0) return [...items, normalizeImportItem(draft, items.length)];
  return items.with(place, normalizeImportItem(draft, place));
}
