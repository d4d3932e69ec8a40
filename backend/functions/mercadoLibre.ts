import { isVoid } from "../../src/core/rules/orderState";
import { isAdministratorProfile } from "../../src/core/rules/permissions";
import { cardWallet } from "../../src/finance/wallets/paymentWallets";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import type { FunctionGroup } from "../functionCall";
import { addSaleOfOrder } from "../orderSale";
import { readNumber, readText } from "../plainData";
import { storeAccessRefused } from "../plainDocuments";
import { tellDevices } from "../storeChanges";

export const mercadoLibreFunctions: FunctionGroup = {
  /**
   * Writes what the marketplace says of an order's money. None can be reached from here: the first answer estimates what it
   * pays out, and the next one knows it. With its money the order becomes a sale.
   */
  mercadoLibreRefreshOrder(request, call) {
    const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
    if (!call.actsForStore(place, [isAdministratorProfile])) throw storeAccessRefused();
    const account = call.accountDocuments(place.ownerUid);
    const orderId = readText(request, "orderId");
    const stored = orderId ? account.get("orders", orderId) : undefined;
    const known = isRecord(stored?.marketplace) ? stored.marketplace : {};
    if (!stored || stored.storeId !== place.storeId || known.provider !== "mercadolibre") {
      throw new ServiceError("NOT_FOUND", "Este pedido no existe en Mercado Libre.");
    }
    const now = call.now;
    const isPaidOut = readText(known, "netReceivableSource") !== "";
    const marketplace = { ...known, ...stateFigures(readNumber(stored, "total"), isPaidOut) };
    const order = { ...stored, id: orderId, marketplace, updatedAt: now };
    const isSold = isPaidOut && !readText(stored, "saleId") && !isVoid(stored);
    const sale = isSold ? addSaleOfOrder(account, order, { wallet: cardWallet, date: stored.date, now }) : undefined;
    const link = sale && { saleId: sale.id };
    account.update("orders", orderId, { marketplace, ...link, updatedAt: now });
    tellDevices(account, place.storeId, ["orders", "sales"], { now, reason: "marketplace-refresh" });
    return { ok: true, order: { ...order, ...link }, ...(sale && { sale }) };
  },
};

const COMMISSION_PERCENT = 14;
const WITHHOLDING_PERCENT = 1.5;
const SELLER_SHIPPING_COST = 6_000;

/** Taxes are withheld when the money is paid out: no estimate has them. */
function stateFigures(customerPaidAmount: number, isPaidOut: boolean): PlainRecord {
  const takePercent = (percent: number) => Math.round((customerPaidAmount * percent) / 100);
  const platformCommission = takePercent(COMMISSION_PERCENT);
  const taxWithholding = isPaidOut ? takePercent(WITHHOLDING_PERCENT) : 0;
  return {
    customerPaidAmount,
    platformCommission,
    sellerShippingCost: SELLER_SHIPPING_COST,
    taxWithholding,
    sellerNetProceeds: customerPaidAmount - platformCommission - SELLER_SHIPPING_COST - taxWithholding,
    netReceivableSource: isPaidOut ? "payment-net-received" : "order-estimate",
  };
}
