import { hasSameContent } from "../../core/rules/fingerprint";
import { normalizeImportItem } from "./importItem";
import type { ImportCosts, ImportItem, Typed } from "./importRecord";
import type { ImportRecordInput } from "./normalizeImport";

interface ImportVersion extends ImportRecordInput {
  costs: Typed<ImportCosts>;
  items: readonly ImportItem[];
}

/**
 * Joins the edits of an import with another version of it: fields that `edited` has as they were in `opened` take their
 * values from `other`.
 */
export function joinEdits<Version extends ImportVersion>(
  edited: Version,
  opened: Partial<ImportVersion>,
  other: Version,
): Version {
  return {
    ...keepEdits<ImportVersion>(edited, opened, other),
    costs: keepEdits(edited.costs, opened.costs, other.costs),
    items: joinItems(edited.items, opened.items, other.items),
  } as Version;
}

function keepEdits<Part extends object>(edited: Part, opened: Partial<Part> = {}, other: Part): Part {
  const edits = Object.entries(edited).filter(([field, value]) => !hasSameContent(value, opened[field as keyof Part]));
  return { ...other, ...Object.fromEntries(edits) };
}

/**
 * Joins the items. Each counts as a whole: an edited one stays as it is, and any other takes the other version. Fields
 * of the two are never mixed.
 */
function joinItems(
  edited: readonly ImportItem[],
  opened: readonly ImportItem[] = [],
  other: readonly ImportItem[],
): readonly ImportItem[] {
  const openedById = indexItems(opened);
  const otherById = indexItems(other);
  const knownIds = new Set([...openedById.keys(), ...indexItems(edited).keys()]);
  return [
    ...edited.flatMap((item) => (isSameItem(item, openedById.get(item.id)) ? (otherById.get(item.id) ?? []) : item)),
    ...other.filter(({ id }) => !knownIds.has(id)),
  ];
}

export const indexItems = (items: readonly ImportItem[]) => new Map(items.map((item) => [item.id, item]));

/** What an item costs once it has arrived also depends on the rest of the import, so it isn't compared. */
export const isSameItem = (one: ImportItem, other: ImportItem | undefined) =>
  other !== undefined && hasSameContent(normalizeImportItem(one), normalizeImportItem(other));
