/*
 * Gives the inbox its deletion actions and the state of their windows. Deleting one order goes
 * straight to `deleteInboxOrder`, which gets `close` to shut the inbox; deleting all is guarded by
 * `isDeletingAll` until it has ended. The deleted orders are read from storage at each render.
 */
import { useState } from "react";
import type { StoreRow } from "../../../core/rules/storeRow";
import { usePosShell, usePosStores } from "../../state/PosSaleProvider";
import { loadDeletedCatalogOrders } from "../../storage/deletedCatalogOrders";
import { useStoredListChanges } from "../../storage/useStoredListChanges";
import { deleteAllInboxOrders, deleteInboxOrder, listDeletableOrders } from "./deleteInboxOrders";
import { countCancelledBuyers } from "./inboxDeletion";

type InboxDeletionWindow = "" | "delete-all" | "deleted";

interface Inbox {
  /** The rows that the inbox shows. */
  rows: readonly StoreRow[];
  close: () => void;
}

/** What the inbox offers to turn down, one by one or all at once, and what was. `InboxDeletionDialogs` shows the rest. */
export function useInboxDeletion({ rows, close }: Inbox) {
  const stores = usePosStores();
  const settings = usePosShell((shell) => shell.settings);
  const [openWindow, setOpenWindow] = useState<InboxDeletionWindow>("");
  const [isDeletingAll, setIsDeletingAll] = useState(false);
  useStoredListChanges();

  const deleteAll = async () => {
    // While a deletion runs, or with no rows, a further press does nothing.
    if (isDeletingAll || rows.length === 0) return;
    setIsDeletingAll(true);
    try {
      await deleteAllInboxOrders(stores, rows);
    } finally {
      // Runs after a failure as well, so the window can't stay blocked; the error still reaches
      // the caller.
      setOpenWindow("");
      setIsDeletingAll(false);
    }
  };
  return {
    openWindow,
    setOpenWindow,
    isDeletingAll,
    deleteAll,
    // Counts among the rows that may be deleted with these settings, which can be fewer than are
    // shown.
    countCancelledBuyers: () => countCancelledBuyers(listDeletableOrders(rows, settings)),
    deleteOrder: (order: StoreRow) => deleteInboxOrder(stores, order, close),
    deletedOrders: loadDeletedCatalogOrders(settings.activeStoreId),
  };
}

export type InboxDeletion = ReturnType<typeof useInboxDeletion>;
