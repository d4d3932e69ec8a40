import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { type Fields, isRecord, sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { isChangeTaken, noteTakenChange, toNotedChange } from "../../local-first/sync/changeNotes";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import { layChanges } from "../../store-settings/layChanges";

/** Sends only the changed fields, so that settings which other devices have changed meanwhile remain. */
const syncStoreSettings: OutboxHandler = async (operation, session) => {
  const { storeId, payload } = operation;
  const { settings, before } = payload;
  if (!isRecord(settings)) return refuse("store-settings-payload-invalid");
  const change = toNotedChange(session, operation, storeId);
  const storeDoc = ownerDoc(session.ownerUid, "stores", storeId);
  const updatedAt = new Date().toISOString();
  const write = () =>
    runCloudTransaction(storeDoc.firestore, async (transaction) => {
      if (await isChangeTaken(transaction, change)) return;
      const present: Fields = (await transaction.get(storeDoc)).data() ?? {};
      const held = Object.fromEntries(Object.keys(settings).map((name) => [name, present[name]]));
      // Several people may edit a list at the same time, such as the categories. The changes of all of them are joined.
      const laid = isRecord(before) ? layChanges<Fields>(settings, before, held) : settings;
      noteTakenChange(transaction, change);
      transaction.update(storeDoc, { ...sanitizeForCloudWrite(laid), updatedAt });
    });
  await awaitCloudWrite(write);
  session.noteCloudChange(["settings"], "outbox-store-settings");
  return {};
};

export const storeOutboxHandlers: OutboxHandlers = { "settings:update": syncStoreSettings };
