import { createInventoryActions } from "../../inventory/sync/queueProductSync";
import { requestOutboxSync } from "../sync/outboxSync";
import { beginLocalChange } from "./localChange";

export const { queueInventoryProductSync, queueComponentStockIntake } = createInventoryActions({
  beginLocalChange,
  sendNow: requestOutboxSync,
});
