import { updateDoc } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { isRecord } from "../../core/rules/cloudValues";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";

/** Only the fields that somebody chose: what other devices set of the store meanwhile stays. */
const syncStoreSettings: OutboxHandler = async ({ storeId, payload }, session) => {
  const { settings } = payload;
  if (!isRecord(settings)) return refuse("store-settings-payload-invalid");
  const change = { ...settings, updatedAt: new Date().toISOString() };
  await awaitCloudWrite(() => updateDoc(ownerDoc(session.ownerUid, "stores", storeId), change));
  session.noteCloudChange(["settings"], "outbox-store-settings");
  return {};
};

export const storeOutboxHandlers: OutboxHandlers = { "settings:update": syncStoreSettings };
