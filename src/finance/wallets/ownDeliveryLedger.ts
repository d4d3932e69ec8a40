import { toAmount } from "../../core/rules/recordAmounts";
import { getShippingProviderCost } from "../../core/rules/saleFinance";
import { firstText, toLowerText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { mapInSlices, type SlicedWork, workAtOnce } from "../../core/runtime/slices";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { describeFinance } from "./financeMovements";
import { describeOpeningBalance } from "./openingBalances";
import { getCustomerName, getSaleWalletReference, isOwnDeliveryRecord } from "./saleWallets";
import { createWalletLedger, readMovementDate, type WalletLedger, type WalletMovement } from "./walletMovements";

const STORE_DELIVERY_WALLET_ID = "store_delivery_wallet";

interface OwnDeliveryRecords {
  /** Sales that count in the finances, including paid orders. */
  records: readonly FinanceSale[];
  finances: readonly FinanceRecord[];
}

interface OwnDeliveryLedger extends WalletLedger {
  id: string;
  name: string;
}

export function buildOwnDeliveryWalletLedger(records: OwnDeliveryRecords): OwnDeliveryLedger {
  return workAtOnce(readOwnDeliveryWallet(records));
}

/** The ledger of what buyers paid for deliveries by the store itself, less what was paid on to the couriers. */
export function* readOwnDeliveryWallet({ records, finances }: OwnDeliveryRecords): SlicedWork<OwnDeliveryLedger> {
  const deliveries = new Map<string, WalletMovement>();
  for (const movement of yield* mapInSlices(records, readDelivery)) {
    // A sale and its order may both be in the list.
    if (movement && !deliveries.has(movement.sourceKey)) deliveries.set(movement.sourceKey, movement);
  }
  const noted = yield* mapInSlices(finances, readFinance);
  const movements = [...deliveries.values(), ...noted.filter((movement) => movement !== null)];
  return { id: STORE_DELIVERY_WALLET_ID, name: "Domicilios", ...createWalletLedger(movements, () => movements) };
}

const readDelivery = rememberPerRecord((record: FinanceSale): WalletMovement | null => {
  const recordKey = firstText(record.id, record.orderId, record.orderNumber);
  if (!recordKey || !isOwnDeliveryRecord(record)) return null;
  const key = `store-delivery:${recordKey}`;
  const reference = getSaleWalletReference(record);
  const amount = getShippingProviderCost(record);
  return {
    id: key,
    sourceKey: key,
    sourceType: "order_shipping",
    direction: "credit",
    amount,
    settledShipping: amount,
    date: readMovementDate(record.date, record.operationalDate, record.createdAt, record.updatedAt),
    title: "Domicilio propio",
    detail: reference,
    orderNumber: reference,
    customerName: getCustomerName(record),
    record,
    persisted: false,
  };
});

const readFinance = rememberPerRecord((finance: FinanceRecord): WalletMovement | null => {
  const scope = toLowerText(firstText(finance.financeScope, finance.scope, finance.type));
  const amount = toAmount(finance.amount);
  if (scope !== STORE_DELIVERY_WALLET_ID || !amount) return null;
  const isCredit = (finance.direction || finance.financeDirection) === "credit";
  return {
    ...describeFinance(finance),
    sourceType: firstText(finance.deliveryWalletMovementType, finance.movementType) || "delivery_withdrawal",
    direction: isCredit ? "credit" : "debit",
    amount,
    title: isCredit ? "Ingreso manual" : "Retiro de domicilios",
    ...describeOpeningBalance(finance),
  };
});
