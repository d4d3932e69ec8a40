import { toAmount } from "../../core/rules/recordAmounts";
import { getShippingProviderCost } from "../../core/rules/saleFinance";
import { firstText, toLowerText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { describeFinance } from "./financeMovements";
import { getCustomerName, getSaleWalletReference, isOwnDeliveryRecord } from "./saleWallets";
import { createWalletLedger, readMovementDate, type WalletLedger, type WalletMovement } from "./walletMovements";

export const STORE_DELIVERY_WALLET_ID = "store_delivery_wallet";

interface OwnDeliveryRecords {
  /** Sales that count in the finances, paid orders included. */
  records: readonly FinanceSale[];
  finances: readonly FinanceRecord[];
}

export interface OwnDeliveryLedger extends WalletLedger {
  id: string;
  name: string;
}

/** What buyers paid for being brought their goods by the store itself, until somebody takes it out for the couriers. */
export function buildOwnDeliveryWalletLedger({ records, finances }: OwnDeliveryRecords): OwnDeliveryLedger {
  const deliveries = new Map<string, WalletMovement>();
  for (const record of records) {
    const movement = readDelivery(record);
    if (movement && !deliveries.has(movement.sourceKey)) deliveries.set(movement.sourceKey, movement);
  }
  const movements = [...deliveries.values(), ...finances.map(readFinance).filter((movement) => movement !== null)];
  return { id: STORE_DELIVERY_WALLET_ID, name: "Domicilios", ...createWalletLedger(movements, () => movements) };
}

const readDelivery = rememberPerRecord((record: FinanceSale): WalletMovement | null => {
  const recordKey = firstText(record.id, record.orderId, record.orderNumber);
  if (!recordKey || !isOwnDeliveryRecord(record)) return null;
  const key = `store-delivery:${recordKey}`;
  const reference = getSaleWalletReference(record);
  return {
    ...{ id: key, sourceKey: key, sourceType: "order_shipping", direction: "credit" },
    amount: getShippingProviderCost(record),
    date: readMovementDate(record.date, record.operationalDate, record.createdAt, record.updatedAt),
    ...{ title: "Domicilio propio", detail: reference, orderNumber: reference },
    ...{ customerName: getCustomerName(record), record, persisted: false },
  };
});

const readFinance = rememberPerRecord((finance: FinanceRecord): WalletMovement | null => {
  const scope = toLowerText(firstText(finance.financeScope, finance.scope, finance.type));
  const amount = Math.round(toAmount(finance.amount));
  if (scope !== STORE_DELIVERY_WALLET_ID || !amount) return null;
  const isCredit = (finance.direction || finance.financeDirection) === "credit";
  return {
    ...describeFinance(finance),
    sourceType: firstText(finance.deliveryWalletMovementType, finance.movementType) || "delivery_withdrawal",
    ...{ direction: isCredit ? "credit" : "debit", amount },
    title: isCredit ? "Ingreso manual" : "Retiro de domicilios",
  };
});
