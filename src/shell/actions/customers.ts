import { createCustomerActions } from "../../customers/customerActions";
import { useCollections } from "../state/collections";
import { requestOutboxSync } from "../sync/outboxSync";
import { beginLocalChange } from "./localChange";

export const { saveCustomerLocalFirst, saveCustomersLocalFirst } = createCustomerActions({
  beginLocalChange,
  getCustomers: () => useCollections.getState().customers,
  sendNow: requestOutboxSync,
});
