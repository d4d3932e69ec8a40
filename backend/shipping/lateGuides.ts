import { isInClosedBooks } from "../../src/core/rules/closedBooks";
import { getShippingProviderCost } from "../../src/core/rules/saleFinance";
import { buildOpeningBalance } from "../../src/finance/wallets/openingBalances";
import { getShippingChargeAmount } from "../../src/shipping/shippingCharges";
import type { Draft } from "../draft";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { tellDevices } from "../storeChanges";
import type { GuideRequest } from "./guideStates";

const CARRIER = "cash_on_delivery_wallet";

/**
 * Records what 99Envios deducts for a guide whose order lies in closed books, since such an order doesn't count any more. A
 * guide that turned out to be missing gives its price back.
 *
 * The closed year has already paid for the shipping as the order had it then, so that part only corrects the balance that was
 * carried over. The rest lowers this year's profit. Stores whose own accounts pay for guides are asked to record them.
 */
export function noteLateGuide(
  draft: Draft,
  account: PlainDocuments,
  { order, quote, isGone = false }: { order: PlainRecord; quote: GuideRequest["quote"]; isGone?: boolean },
): void {
  const storeId = readText(order, "storeId");
  const store = account.get("stores", storeId);
  const isDeducted = store?.cashOnDeliveryWalletAutoDiscount99Envios !== false;
  if (!isDeducted || !isInClosedBooks(order, store?.financesClosedAt)) return;

  const { now } = draft;
  const sign = isGone ? 1 : -1;
  const deducted = getShippingProviderCost(order);
  const rest = sign * ((getShippingChargeAmount(quote) || deducted) - deducted);
  const direction = rest > 0 ? "credit" : "debit";
  const financeDirection = rest > 0 ? "income" : "outflow";
  const change = { amount: Math.abs(rest), direction, financeDirection };
  const movements = [
    ...buildOpeningBalance(CARRIER, sign * deducted, { storeId, date: now, profileId: "", profileName: "" }),
    ...(rest
      ? [
          { ...change, type: CARRIER, financeScope: CARRIER, cashOnDeliveryMovementType: "late_guide" },
          { ...change, type: "expense", category: "late_guide" },
        ]
      : []),
  ];
  const note = `Guía ${isGone ? "anulada " : ""}del pedido ${readText(order, "orderNumber")}, del año cerrado`;
  const common = { storeId, note, orderNumber: order.orderNumber, date: now, createdAt: now, updatedAt: now };
  for (const movement of movements) {
    const id = draft.newId();
    account.set("finances", id, { ...movement, ...common, id });
  }
  tellDevices(account, storeId, ["finances"], { now, reason: "shipping-guide" });
}
