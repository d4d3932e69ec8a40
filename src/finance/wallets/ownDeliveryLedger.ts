import { toAmount } from "../../core/rules/recordAmounts";
import { getShippingProviderCost } from "../../core/rules/saleFinance";
import { firstText, toLowerText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { mapInSlices, type SlicedWork, workAtOnce } from "../../core/runtime/slices";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { isDeletedTurnSale } from "../yearClose/turnSales";
import { describeFinance } from "./financeMovements";
import { describeOpeningBalance } from "./openingBalances";
import { getCustomerName, getSaleWalletReference, isOwnDeliveryRecord } from "./saleWallets";
import { createWalletLedger, readMovementDate, type WalletLedger, type WalletMovement } from "./walletMovements";

const STORE_DELIVERY_WALLET_ID = "store_delivery_wallet";

interface OwnDeliveryRecords {
  /** Sales that count in the finances, including paid orders. */
  records: readonly FinanceSale[];
  finances: readonly FinanceRecord[];
  /** When the store's books were last closed. */
  closedAt?: string;
}

interface OwnDeliveryLedger extends WalletLedger {
  id: string;
  name: string;
}

export function buildOwnDeliveryWalletLedger(records: OwnDeliveryRecords): OwnDeliveryLedger {
  return workAtOnce(readOwnDeliveryWallet(records));
}

/** The ledger of what buyers paid for deliveries by the store itself, less what was paid on to the couriers. */
export function* readOwnDeliveryWallet({
  records,
  finances,
  closedAt = "",
}: OwnDeliveryRecords): SlicedWork<OwnDeliveryLedger> {
  const deliveries = new Map<string, WalletMovement>();
  for (const movement of yield* mapInSlices(records, readDelivery)) {
    // A sale and its order may both be in the list.
    if (!movement || deliveries.has(movement.sourceKey)) continue;
    deliveries.set(movement.sourceKey, isCarriedOver(movement, closedAt) ? carryOver(movement) : movement);
  }
  const noted = yield* mapInSlices(finances, readFinance);
  const movements = [...deliveries.values(), ...noted.filter((movement) => movement !== null)];
  return { id: STORE_DELIVERY_WALLET_ID, name: "Domicilios", ...createWalletLedger(movements, () => movements) };
}

/** Whether the opening balance has it already: until a close that broke off is finished, some of its sales are still there. */
const isCarriedOver = ({ record }: WalletMovement, closedAt: string): boolean =>
  record !== undefined && record.financeSourceType !== "paid_order" && isDeletedTurnSale({ closedAt }, record);

const carryOver = (movement: WalletMovement): WalletMovement => ({
  ...movement,
  amount: 0,
  carriedOver: -movement.amount,
});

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
