export interface ListedItem {
  id: string;
}

/** Counts from the number of ids that the list has, past those that are taken: "faq-4" after three questions. */
export function nextPremiumItemId(items: readonly Partial<ListedItem>[], prefix: string): string {
  const taken = new Set(items.map(({ id }) => id).filter(Boolean));
  let number = taken.size + 1;
  while (taken.has(`${prefix}-${number}`)) number++;
  return `${prefix}-${number}`;
}

/** What becomes of a section's list. Undefined where there is nothing to change. */
export function moveItem<Item extends ListedItem>(items: readonly Item[], id: string, offset: -1 | 1) {
  const from = items.findIndex((item) => item.id === id);
  const item = items[from];
  return item && items[from + offset] ? items.toSpliced(from, 1).toSpliced(from + offset, 0, item) : undefined;
}

export const changeItem = <Item extends ListedItem>(items: readonly Item[], id: string, changes: Partial<Item>) =>
  items.map((item) => (item.id === id ? { ...item, ...changes } : item));
