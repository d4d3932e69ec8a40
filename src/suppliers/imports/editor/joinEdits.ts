import type { ImportItem, ImportRecord } from "../importRecord";
import type { ImportDraft } from "./importPanel";

/**
 * Joins the edits made here with a newer version that another device has saved: fields that nobody has touched here
 * take their newer values. A field or an item counts as edited when it isn't the same value or object as in `opened`.
 */
export function joinEdits(draft: ImportDraft, opened: ImportRecord, newest: ImportRecord): ImportDraft {
  return {
    ...keepEdits<ImportDraft>(draft, opened, newest),
    costs: keepEdits(draft.costs, opened.costs, newest.costs),
    items: joinItems(draft.items, opened.items, newest.items),
  };
}

function keepEdits<Part extends object>(edited: Part, opened: Part, newest: Part): Part {
  const edits = Object.entries(edited).filter(([field, value]) => value !== opened[field as keyof Part]);
  return { ...newest, ...Object.fromEntries(edits) };
}

/**
 * Joins the items. Each counts as a whole: one edited here stays as it is, and one that wasn't takes its newest
 * version. Fields of the two versions are never mixed.
 */
function joinItems(
  edited: readonly ImportItem[],
  opened: readonly ImportItem[],
  newest: readonly ImportItem[],
): readonly ImportItem[] {
  const openedIds = new Set(opened.map(({ id }) => id));
  const untouched = new Set(opened);
  const newestById = new Map(newest.map((item) => [item.id, item]));
  return [
    ...edited.flatMap((item) => (untouched.has(item) ? (newestById.get(item.id) ?? []) : item)),
    ...newest.filter(({ id }) => !openedIds.has(id)),
  ];
}
