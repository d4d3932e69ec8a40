import { updateDoc } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { type Fields, isRecord, sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import { layChanges } from "../../store-settings/layChanges";

/** Sends only the changed fields, so that settings which other devices have changed meanwhile remain. */
const syncStoreSettings: OutboxHandler = async ({ storeId, payload }, session) => {
  const { settings, before } = payload;
  if (!isRecord(settings)) return refuse("store-settings-payload-invalid");
  const storeDoc = ownerDoc(session.ownerUid, "stores", storeId);
  const updatedAt = new Date().toISOString();
  await awaitCloudWrite(() => {
    if (!isRecord(before)) return updateDoc(storeDoc, { ...settings, updatedAt });
    // Several people may edit a list at the same time, such as the categories. The changes of all of them are joined.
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
