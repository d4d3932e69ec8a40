import { isInClosedBooks } from "../../src/core/rules/closedBooks";
import { isVoid } from "../../src/core/rules/orderState";
import { cardWallet } from "../../src/finance/wallets/paymentWallets";
import { isRecord } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import { addSaleOfOrder } from "../orderSale";
import { readNumber, readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import type { PurchaseCharges } from "../services/marketplace";
import { tellDevices } from "../storeChanges";

/**
 * Records the marketplace's figures for an order. Once the money is paid out, the order becomes a sale, unless the store has
 * closed its books since: they counted the order, and a sale would earn its money again.
 */
export function noteMarketplaceMoney(
  account: PlainDocuments,
  stored: PlainRecord & { id: string },
  charges: PurchaseCharges,
  now: string,
): { order: PlainRecord; sale?: PlainRecord } {
  const known = isRecord(stored.marketplace) ? stored.marketplace : {};
  const marketplace = { ...known, ...stateFigures(readNumber(stored, "total"), charges) };
  const order = { ...stored, marketplace, updatedAt: now };
  const store = account.get("stores", readText(stored, "storeId"));
  const isCounted = isInClosedBooks(stored, store?.financesClosedAt);
  const isSold = charges.isPaidOut && !readText(stored, "saleId") && !isVoid(stored) && !isCounted;
  const sale = isSold ? addSaleOfOrder(account, order, { wallet: cardWallet, date: stored.date, now }) : undefined;
  const link = sale && { saleId: sale.id };
  account.update("orders", stored.id, { marketplace, ...link, updatedAt: now });
  tellDevices(account, readText(stored, "storeId"), ["orders", "sales"], { now, reason: "marketplace-refresh" });
  return { order: { ...order, ...link }, ...(sale && { sale }) };
}

/** Describes what the buyer has paid, what the marketplace takes of it, and what it leaves. */
export function stateFigures(
  customerPaidAmount: number,
  { commission, shipping, withheldTaxes, isPaidOut }: PurchaseCharges,
): PlainRecord {
  const sellerNetProceeds = customerPaidAmount - commission - shipping - withheldTaxes;
  return {
    customerPaidAmount,
    platformCommission: commission,
    sellerShippingCost: shipping,
    taxWithholding: withheldTaxes,
    sellerNetProceeds,
    netReceivable: sellerNetProceeds,
    netReceivableSource: isPaidOut ? "payment-net-received" : "order-estimate",
  };
}
