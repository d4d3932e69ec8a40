import { enqueueOutboxOperation } from "../../local-first/outbox";
import { requestOutboxSync } from "../sync/outboxSync";
import { beginLocalChange } from "./localChange";
import { updateStoreInState } from "./record";

/** Holds on this device at once, and for the others as soon as there is a network. Rejects when the device can't keep it. */
export async function saveStoreSettings(settings: object): Promise<void> {
  const { storeId, author } = beginLocalChange();
  const change = { storeId, entityType: "settings", operationType: "update", entityId: storeId } as const;
  await enqueueOutboxOperation({ ...change, ...author, payload: { settings } });
  updateStoreInState(storeId, (store) => ({ ...store, ...settings }));
  requestOutboxSync();
}
