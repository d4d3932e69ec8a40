/** The elements of a list are found by their markup, whoever draws them. */
export function selectReorderItem(listId: string, id?: string): string {
  const list = selectByValue("data-quorvi-reorder-list", listId);
  return id === undefined ? list : list + selectByValue("data-quorvi-reorder-item", id);
}

export function selectReorderScroll(listId: string): string {
  return selectByValue("data-quorvi-reorder-scroll", listId);
}

export function findReorderItems(listId: string): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>(selectReorderItem(listId))];
}

export function readItemId(item: HTMLElement): string {
  return item.dataset.quorviReorderItem ?? "";
}

export function selectByValue(attribute: string, value: string): string {
  return `[${attribute}="${escapeAttributeValue(value)}"]`;
}

/** Escapes a value that stands between double quotes in a selector. */
function escapeAttributeValue(value: string): string {
  return value.replace(/["\\]/g, "\\$&");
}
