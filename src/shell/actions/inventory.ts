import { createStockCorrector } from "../../inventory/counts/correctStock";
import { createInventoryActions } from "../../inventory/sync/queueProductSync";
import { requestOutboxSync } from "../sync/outboxSync";
import { beginLocalChange } from "./localChange";

const shell = { beginLocalChange, sendNow: requestOutboxSync };

export const { queueInventoryProductSync, queueComponentStockIntake, queueInventoryMediaSync } =
  createInventoryActions(shell);
export const correctStock = createStockCorrector(shell);
