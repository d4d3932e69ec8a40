import { type Fields, isRecord, sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { dropRecordStamps } from "../../local-first/recordStamps";
import type { ImportItem, ImportRecord } from "./importRecord";
import { indexItems, isSameItem } from "./joinEdits";
import { type ImportRecordInput, normalizeImportRecord } from "./normalizeImport";

/**
 * An import as it was before an edit. It is kept beside the edited one, so that both can be joined with what others have
 * changed meanwhile. An import can hold hundreds of items: those that the edit left alone are only named.
 */
export interface EarlierImport extends Omit<ImportRecordInput, "items"> {
  items: readonly (ImportItem | string)[];
}

export function describeEarlierImport(earlier: ImportRecord, edited: { items: readonly ImportItem[] }): EarlierImport {
  const { items, totals, inventoryTransfer, ...fields } = earlier;
  const editedItems = indexItems(edited.items);
  const changedItems = items.map((item) => (isSameItem(item, editedItems.get(item.id)) ? item.id : item));
  return toCloudImportRecord({ ...fields, items: changedItems }) as EarlierImport & Fields;
}

export function readEarlierImport(
  { items, ...fields }: EarlierImport,
  edited: { items: readonly ImportItem[] },
): ImportRecord {
  const editedItems = indexItems(edited.items);
  const whole = items.flatMap((item) => (typeof item === "string" ? (editedItems.get(item) ?? []) : item));
  return normalizeImportRecord({ ...fields, items: whole });
}

/**
 * Removes photos that are stored inside the import as data URLs, because they would exceed the size of a cloud
 * document. They stay on the device.
 */
export function toCloudImportRecord(given: object): Fields {
  const { key, ...importRecord } = dropRecordStamps(given) as Fields;
  const items = asArray(importRecord.items).map((item) =>
    isRecord(item) && toText(item.imageAsset).startsWith("data:image/") ? { ...item, imageAsset: "" } : item,
  );
  return sanitizeForCloudWrite({ ...importRecord, items, syncMode: "cloud" });
}
