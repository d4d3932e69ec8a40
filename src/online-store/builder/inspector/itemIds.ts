export interface ListedItem {
  id: string;
}

/** Returns a free id that continues the numbering of the list: "faq-4" after three questions. */
export function nextPremiumItemId(items: readonly Partial<ListedItem>[], prefix: string): string {
  const taken = new Set(items.map(({ id }) => id).filter(Boolean));
  let number = taken.size + 1;
  while (taken.has(`${prefix}-${number}`)) number++;
  return `${prefix}-${number}`;
}

/** Moves an entry of a section's list. Returns undefined when nothing changes. */
export function moveItem<Item extends ListedItem>(items: readonly Item[], id: string, offset: -1 | 1) {
  const from = items.findIndex((item) => item.id === id);
  const item = items[from];
  return item && items[from + offset] ? items.toSpliced(from, 1).toSpliced(from + offset, 0, item) : undefined;
}

export const changeItem = <Item extends ListedItem>(items: readonly Item[], id: string, changes: Partial<Item>) =>
  items.map((item) => (item.id === id ? { ...item, ...changes } : item));
