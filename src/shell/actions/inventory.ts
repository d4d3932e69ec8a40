/*
 * Gives the inventory's factories what they need from the shell: who makes a change, how to send
 * it, and where stores and notices live. The actions for products, stock and categories share one
 * `shell` object, so they note and send changes in the same way.
 */
import { asArray } from "../../core/rules/text";
import { createStockCorrector } from "../../inventory/counts/correctStock";
import { createCategoryMaker } from "../../inventory/sync/createCategory";
import { createInventoryActions } from "../../inventory/sync/queueProductSync";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { requestOutboxSync } from "../sync/outboxSync";
import { beginLocalChange } from "./localChange";
import { updateStoreInState } from "./record";

const shell = { beginLocalChange, sendNow: requestOutboxSync };

export const { queueInventoryProductSync, queueComponentStockIntake, queueInventoryMediaSync } =
  createInventoryActions(shell);
export const correctStock = createStockCorrector(shell);

export const createCategory = createCategoryMaker({
  ...shell,
  // Looks the store up at each call, because the list of stores changes while the application
  // runs.
  findStore: (storeId) => useCollections.getState().stores.find(({ id }) => id === storeId),
  onCategoryCreated: (storeId, category) =>
    updateStoreInState(storeId, (store) => ({
      ...store,
      catalogCategories: [...asArray(store.catalogCategories), category],
    })),
  showNotification,
});
