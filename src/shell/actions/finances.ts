import { createFinanceActions } from "../../finance/financeActions";
import type { FinanceRecord } from "../../finance/records/financeRecord";
import { forgetDeletedRecords } from "../../local-first/forgetRecords";
import { isCloudSessionReady } from "../state/cloudSession";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { requestOutboxSync } from "../sync/outboxSync";
import { deleteRecordWithUndo } from "./deleteRecordWithUndo";
import { beginLocalChange } from "./localChange";
import { removeRecordFromState } from "./record";
import { saveStoreSettings } from "./saveStoreSettings";

export const { persistFinanceLocalFirst } = createFinanceActions({ beginLocalChange, sendNow: requestOutboxSync });

/**
 * Removes finance records from the device that the cloud no longer has, or never had, and takes them out of its totals.
 */
export async function removeLocalFinances(given: string | readonly string[]): Promise<void> {
  const storeId = getActiveStoreId(useSession.getState());
  const ids = [...new Set([given].flat().map((id) => id.trim()))].filter(Boolean);
  if (!storeId || !ids.length) return;
  for (const id of ids) removeRecordFromState("finances", id, { storeId });
  await forgetDeletedRecords(
    storeId,
    ids.map((id) => ({ collectionName: "finances", id })),
  ).catch((error) => console.warn("Finance records stay in the device's copy:", error));
}

/** Gone at once, and to be had back for some seconds. Before the cloud knows this device, the deletion waits for it. */
export async function deleteFinanceMovement(record: FinanceRecord): Promise<true> {
  const id = record.id.trim();
  if (!id) throw new Error("finance-withdrawal-id-required");
  const kind = record.financeScope === "cash_on_delivery_wallet" ? "Movimiento" : "Retiro";
  const texts = { deleted: `${kind} borrado`, restored: `${kind} restaurado` };
  await deleteRecordWithUndo("finances", id, record, isCloudSessionReady() ? undefined : texts);
  return true;
}

/** Whether 99Envios takes the price of other guides out of what it collects at buyers' doors. */
export async function setCashOnDeliveryAutoDiscount(isEnabled = true): Promise<boolean> {
  if (!getActiveStoreId(useSession.getState())) throw new Error("store-required");
  await saveStoreSettings({ cashOnDeliveryWalletAutoDiscount99Envios: isEnabled });
  return isEnabled;
}
