import type { ImportItem } from "../importRecord";
import { buildReceptionDraft } from "../reception/receptionDraft";
import type { ImportDraft, ImportPanel } from "./importPanel";
import { changeItem, editItem, findItemFault, type ItemDraft, putItem, startItem } from "./itemDraft";

/**
 * Opens a product of the import, or a new one when none is given. Restores what was typed in it when the page closed.
 */
export function openImportItemEditor({ store }: ImportPanel, item?: ImportItem): void {
  store.setState(({ draft, keptItem }) => {
    const isKept = keptItem && (item ? item.id === keptItem.id : isNewItem(draft, keptItem));
    const itemEditing = isKept ? startItem(keptItem) : item ? editItem(item) : startItem();
    return { itemEditing, keptItem: isKept ? null : keptItem };
  });
}

export const isNewItem = ({ items }: ImportDraft, { id }: ItemDraft) => !items.some((item) => item.id === id);

export const closeImportItemEditor = ({ store }: ImportPanel) => store.setState({ itemEditing: null });

export function changeImportItem({ store }: ImportPanel, change: Partial<ItemDraft>): void {
  store.setState(({ itemEditing }) => ({ itemEditing: itemEditing && changeItem(itemEditing, change) }));
}

export function saveImportItem(panel: ImportPanel): void {
  const { store, getShell } = panel;
  const { itemEditing } = store.getState();
  if (!itemEditing) return;
  const fault = findItemFault(itemEditing.draft);
  if (fault) getShell().showNotification(fault, "error");
  else {
    changeItems(panel, (items) => putItem(items, itemEditing.draft));
    store.setState({ itemEditing: null });
  }
}

export function removeImportItem(panel: ImportPanel, removedId: string): void {
  changeItems(panel, (items) => items.filter(({ id }) => id !== removedId));
}

/**
 * Changes the products of the import, and starts the count of received goods again, since it was made for the earlier
 * products.
 */
function changeItems(
  { store, getShell }: ImportPanel,
  change: (items: readonly ImportItem[]) => readonly ImportItem[],
): void {
  store.setState((state) => {
    const draft = { ...state.draft, items: change(state.draft.items) };
    const arriving = { ...draft, receipts: state.receipts };
    return { draft, receipt: buildReceptionDraft(arriving, getShell().activeInventory) };
  });
}
