import type { StoreRow } from "../../core/rules/storeRow";
import { createCreditReader, listCustomerDebts } from "../../customers/credit/creditList";
import { findOrderForLayaway } from "../../customers/credit/layawayLinks";
import type { TransferAccount } from "../../customers/credit/layawayPayments";
import { createLocalPayments } from "../../customers/credit/localPayments";
import type { Credit, CreditPaymentShell, CreditRecord } from "../../customers/credit/paymentActions";
import { getTransferAccount, getUsualTransferAccount } from "../../pos/payment/paymentRouting";
import { isDeviceListShown } from "../loading/deviceLists";
import { setConfirmDialog, showNotification } from "../services/notices";
import { canReachCloud } from "../state/cloudSession";
import { type Collections, useCollections } from "../state/collections";
import { readCashier } from "../state/currentCashier";
import { useSession } from "../state/session";
import { getStoreRecords, getStoreSales } from "../state/storeRecords";
import { getActiveStoreId } from "../state/storeViews";
import { onCloudRecordsWritten } from "./cloudRecords";
import { beginLocalChange } from "./localChange";

export const { saveLocalLayawayPayment, saveLocalLayawayPaymentRemoval } = createLocalPayments({ beginLocalChange });

/** What the payments of store credit need of the application. */
export function getCreditPaymentShell(): CreditPaymentShell {
  const { selectedProfile, shiftId } = readCashier();
  return {
    receivedBy: selectedProfile?.name || "Admin",
    shiftId,
    transferAccount: readTransferAccount(),
    findCredit,
    listDebts,
    canReachCloud,
    onCloudRecordsWritten,
    onSaveLocalLayawayPayment: saveLocalLayawayPayment,
    onSaveLocalLayawayPaymentRemoval: saveLocalLayawayPaymentRemoval,
    showNotification,
    setConfirmDialog,
  };
}

export const readTransferAccount = (): TransferAccount =>
  findTransferAccount(useCollections.getState(), getActiveStoreId(useSession.getState()));

/** The account that the till uses for transfers. */
export function findTransferAccount({ finances, sales }: Pick<Collections, "finances" | "sales">, storeId: string) {
  const known = {
    storeFinances: getStoreRecords(finances, storeId),
    areFinancesKnown: isDeviceListShown("finances", storeId),
  };
  // Before the sales are read, it would look as if the store had never taken a transfer.
  if (!isDeviceListShown("sales", storeId)) return getTransferAccount(known, "", storeId);
  return getUsualTransferAccount({ ...known, storeSales: getStoreSales(sales, storeId) }, storeId);
}

function listDebts(credit: CreditRecord): CreditRecord[] {
  const { layaways, orders } = useCollections.getState();
  const ofStore = getStoreRecords(layaways, credit.storeId ?? "");
  const entries = createCreditReader().read({ layaways: ofStore, orders, activeCustomers: [] });
  return listCustomerDebts({ layaway: credit }, entries);
}

export function findCredit(shown: StoreRow): Credit {
  const { layaways, orders } = useCollections.getState();
  const layaway = layaways.find(({ id }) => id === shown.id) ?? shown;
  return { layaway, relatedOrder: findOrderForLayaway(layaway, orders, layaway.storeId) };
}
