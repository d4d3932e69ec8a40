import { enqueueOutboxOperation } from "../../local-first/outbox";
import { requestOutboxSync } from "../sync/outboxSync";
import { beginLocalChange } from "./localChange";
import { updateStoreInState } from "./record";

interface SettingsPlace {
  /** The open store, unless it can have changed since somebody chose. */
  storeId?: string;
  /** The settings at the time when the person began. Only what differs from them is sent to the cloud. */
  before?: object;
}

/** Holds on this device at once, and for the others as soon as there is a network. Rejects when the device can't keep it. */
export async function saveStoreSettings(settings: object, { before, ...place }: SettingsPlace = {}): Promise<void> {
  const { storeId, author } = { ...beginLocalChange(), ...place };
  const change = { storeId, entityType: "settings", operationType: "update", entityId: storeId } as const;
  await enqueueOutboxOperation({ ...change, ...author, payload: { settings, ...(before && { before }) } });
  updateStoreInState(storeId, (store) => ({ ...store, ...settings }));
  requestOutboxSync();
}
