import type { ImportItem, ImportRecord } from "../importRecord";
import type { ImportDraft } from "./importPanel";

/**
 * An import that another device has saved while it is being edited here: what nobody has touched here is as it is there now.
 * Whatever is edited here is another object than it was in the import that was `opened`.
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

/** A product is one thing: who edited it here last, or there, did so with all of it in sight. */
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
