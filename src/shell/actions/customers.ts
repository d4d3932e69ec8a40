import { createCustomerActions } from "../../customers/customerActions";
import { useCollections } from "../state/collections";
import { requestOutboxSync } from "../sync/outboxSync";
import { beginLocalChange } from "./localChange";

export const { saveCustomerLocalFirst } = createCustomerActions({
  beginLocalChange,
  getCustomers: () => useCollections.getState().customers,
  sendNow: requestOutboxSync,
});
