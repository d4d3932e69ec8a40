import { createCustomOrderActions } from "../../orders/customOrders/saveCustomOrder";
import { requestOutboxSync } from "../sync/outboxSync";
import { beginLocalChange } from "./localChange";

export const { saveCustomOrderLocalFirst } = createCustomOrderActions({
  beginLocalChange,
  sendNow: requestOutboxSync,
});
