import { updateDoc } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { type Fields, isRecord, sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import { layChanges } from "../../store-settings/layChanges";

/** Only the fields that somebody chose: what other devices set of the store meanwhile stays. */
const syncStoreSettings: OutboxHandler = async ({ storeId, payload }, session) => {
  const { settings, before } = payload;
  if (!isRecord(settings)) return refuse("store-settings-payload-invalid");
  const storeDoc = ownerDoc(session.ownerUid, "stores", storeId);
  const updatedAt = new Date().toISOString();
  await awaitCloudWrite(() => {
    if (!isRecord(before)) return updateDoc(storeDoc, { ...settings, updatedAt });
    // Lists that several people work on, such as the categories: each keeps what they did.
    return runCloudTransaction(storeDoc.firestore, async (transaction) => {
      const present: Fields = (await transaction.get(storeDoc)).data() ?? {};
      const held = Object.fromEntries(Object.keys(settings).map((name) => [name, present[name]]));
      const laid = layChanges<Fields>(settings, before, held);
      transaction.update(storeDoc, { ...sanitizeForCloudWrite(laid), updatedAt });
    });
  });
  session.noteCloudChange(["settings"], "outbox-store-settings");
  return {};
};

export const storeOutboxHandlers: OutboxHandlers = { "settings:update": syncStoreSettings };
