import { isInClosedBooks } from "../../src/core/rules/closedBooks";
import { isVoid } from "../../src/core/rules/orderState";
import { cardWallet } from "../../src/finance/wallets/paymentWallets";
import { isRecord } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import { addSaleOfOrder } from "../orderSale";
import { readNumber, readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { tellDevices } from "../storeChanges";

/**
 * Records the marketplace's figures for an order. Once the money is paid out, the order becomes a sale, unless the store has
 * closed its books since: they counted the order, and a sale would earn its money again.
 */
export function noteMarketplaceMoney(
  account: PlainDocuments,
  stored: PlainRecord & { id: string },
  { isPaidOut, now }: { isPaidOut: boolean; now: string },
): { order: PlainRecord; sale?: PlainRecord } {
  const known = isRecord(stored.marketplace) ? stored.marketplace : {};
  const marketplace = { ...known, ...stateFigures(readNumber(stored, "total"), isPaidOut) };
  const order = { ...stored, marketplace, updatedAt: now };
  const store = account.get("stores", readText(stored, "storeId"));
  const isCounted = isInClosedBooks(stored, store?.financesClosedAt);
  const isSold = isPaidOut && !readText(stored, "saleId") && !isVoid(stored) && !isCounted;
  const sale = isSold ? addSaleOfOrder(account, order, { wallet: cardWallet, date: stored.date, now }) : undefined;
  const link = sale && { saleId: sale.id };
  account.update("orders", stored.id, { marketplace, ...link, updatedAt: now });
  tellDevices(account, readText(stored, "storeId"), ["orders", "sales"], { now, reason: "marketplace-refresh" });
  return { order: { ...order, ...link }, ...(sale && { sale }) };
}

const COMMISSION_PERCENT = 14;
const WITHHOLDING_PERCENT = 1.5;
/** The highest share of what the buyer paid that shipping may cost the seller. */
const MOST_SHIPPING_PERCENT = 15;
const SELLER_SHIPPING_COST = 6_000;

/**
 * Calculates the order's figures. Taxes are withheld when the money is paid out, so an estimate doesn't include them.
 */
export function stateFigures(customerPaidAmount: number, isPaidOut: boolean): PlainRecord {
  const takePercent = (percent: number) => Math.round((customerPaidAmount * percent) / 100);
  const platformCommission = takePercent(COMMISSION_PERCENT);
  const taxWithholding = isPaidOut ? takePercent(WITHHOLDING_PERCENT) : 0;
  const sellerShippingCost = Math.min(SELLER_SHIPPING_COST, takePercent(MOST_SHIPPING_PERCENT));
  const sellerNetProceeds = customerPaidAmount - platformCommission - sellerShippingCost - taxWithholding;
  return {
    customerPaidAmount,
    platformCommission,
    sellerShippingCost,
    taxWithholding,
    sellerNetProceeds,
    netReceivable: sellerNetProceeds,
    netReceivableSource: isPaidOut ? "payment-net-received" : "order-estimate",
  };
}
