/*
 * Routes waiting inventory operations to the functions that send them. The table tells operations
 * apart by strings such as product:update, and syncProductUpdate then branches once more on the
 * kind in the payload.
 */
import type { OutboxHandler, OutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { STOCK_COUNT_CORRECTION, syncStockCorrection } from "../counts/correctStock";
import { syncNewCategory } from "./categorySync";
import { syncComponentStockIntake } from "./componentStockIntake";
import { syncInventoryMedia } from "./inventoryMediaSync";
import { syncInventoryProduct } from "./inventoryProductSync";

/** Chooses the handler for an update of a product, since there are several kinds of them. */
const syncProductUpdate: OutboxHandler = (operation, session) => {
  switch (operation.payload.kind) {
    case "inventory-media-sync":
      return syncInventoryMedia(operation, session);
    case STOCK_COUNT_CORRECTION:
      return syncStockCorrection(operation, session);
    case "component-stock-intake":
      return syncComponentStockIntake(operation, session);
    // Any other kind ends here, even a missing one. syncInventoryProduct refuses it as an invalid
    // payload unless it is inventory-product-sync.
    default:
      return syncInventoryProduct(operation, session);
  }
};

export const inventoryOutboxHandlers: OutboxHandlers = {
  "category:create": syncNewCategory,
  "product:update": syncProductUpdate,
};
