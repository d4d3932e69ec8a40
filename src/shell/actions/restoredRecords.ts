import type { StoreRow } from "../../core/rules/storeRow";
import { sendRestoredCredit } from "../../customers/credit/restoredCredit";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { sendRestoredProduct } from "../../inventory/sync/restoredProduct";
import { isMissingInCloud } from "../../local-first/recordStamps";
import { settleOutbox } from "../sync/outboxSync";
import { findCredit } from "./creditPayments";
import { beginLocalChange } from "./localChange";

/*
 * What came back from a backup has to be in the cloud before it is changed there. Without a network it waits here, and so does
 * whoever wants to change it.
 */

export async function onCreditNeededInCloud(layaway: StoreRow): Promise<void> {
  if (!isMissingInCloud(layaway)) return;
  const { storeId, author } = beginLocalChange();
  await sendRestoredCredit(findCredit(layaway), storeId, author);
  await settleOutbox(storeId);
}

export async function onProductNeededInCloud(product: InventoryProduct): Promise<void> {
  if (!isMissingInCloud(product)) return;
  const { storeId, author } = beginLocalChange();
  await sendRestoredProduct(product, storeId, author);
  await settleOutbox(storeId);
}
