import { toAmount } from "../../core/rules/recordAmounts";
import { toText } from "../../core/rules/text";
import { createTally } from "../../core/runtime/followedList";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { mapInSlices, type SlicedWork, workAtOnce } from "../../core/runtime/slices";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { dropSoldAdvances, isOrderAdvance } from "../records/orderAdvances";
import { listPaymentWallets } from "./configuredWallets";
import { createGuideDebits } from "./envios99Charges";
import { buildAdvanceMovements, buildFinanceWalletMovement } from "./financeMovements";
import type { PaymentAccount } from "./paymentWallets";
import { buildSaleWalletMovements, listSaleShares } from "./saleWallets";
import { createWalletLedger, type WalletChange, type WalletLedger, type WalletMovement } from "./walletMovements";

/** An account with everything that went through it. */
export interface PaymentWalletLedger extends PaymentAccount, WalletLedger {}

interface WalletRecords {
  /** Sales that count in the finances, including paid orders. */
  sales: readonly FinanceSale[];
  /** The store's orders, which know the guides that were bought for them. */
  shippingRecords: readonly FinanceSale[];
  finances: readonly FinanceRecord[];
  countryCode: string;
  /** When true, 99Envios deducts the price of guides from what it collects, so that no account pays for them. */
  autoDiscount99Envios?: boolean;
}

/** Calculates all accounts at once, for callers that can wait. */
export function buildPaymentWalletLedgers(records: WalletRecords): PaymentWalletLedger[] {
  return workAtOnce(createPaymentWalletReader()(records));
}

/**
 * Keeps the accounts up to date: after a new sale only that one is counted, and the list of movements is made only when
 * somebody opens it. Money paid to a deleted account is in none until the account is set up again.
 */
export function createPaymentWalletReader() {
  const followSales = createTally({ begin: () => new Map<string, number>(), count: countSale });
  const followGuides = createGuideDebits();
  return function* read({
    sales,
    shippingRecords,
    finances,
    countryCode,
    autoDiscount99Envios = false,
  }: WalletRecords): SlicedWork<PaymentWalletLedger[]> {
    const paidIn = yield* followSales(sales);
    const guides = autoDiscount99Envios ? [] : yield* followGuides(sales, shippingRecords);
    const noted = yield* mapInSlices(finances, readFinance);
    const advances = listAdvances({ sales, shippingRecords, finances });
    const accounts = listPaymentWallets(finances, countryCode);
    const others = groupByWallet([...accounts.map(readOpeningBalance), ...guides, ...noted, ...advances]);
    return accounts.map((account) => {
      const movements = others.get(account.id) ?? [];
      const ofSales: WalletChange = { direction: "credit", amount: paidIn.get(account.id) ?? 0 };
      const listMovements = () => [...movements, ...listSaleMovements(sales, account.id)];
      return { ...account, ...createWalletLedger([ofSales, ...movements], listMovements) };
    });
  };
}

function countSale(paidIn: Map<string, number>, sale: FinanceSale, sign: 1 | -1): void {
  for (const { walletId, amount } of listSaleShares(sale)) {
    paidIn.set(walletId, (paidIn.get(walletId) ?? 0) + sign * amount);
  }
}

function groupByWallet(movements: readonly (WalletMovement | null)[]): Map<string, WalletMovement[]> {
  const groups = new Map<string, WalletMovement[]>();
  for (const movement of movements) {
    if (!movement?.walletId) continue;
    const group = groups.get(movement.walletId) ?? [];
    group.push(movement);
    groups.set(movement.walletId, group);
  }
  return groups;
}

const readFinance = rememberPerRecord(buildFinanceWalletMovement);

/** Advances lie in the account that the order is paid to. Once the order is fully paid, they are part of its money. */
function listAdvances({
  sales,
  shippingRecords,
  finances,
}: Pick<WalletRecords, "sales" | "shippingRecords" | "finances">): WalletMovement[] {
  const advances = finances.filter((finance) => isOrderAdvance(finance) && toAmount(finance.amount) > 0);
  if (!advances.length) return [];
  // What is collected at the buyer's door lies with the carrier, not in an account.
  const isInAccount = (sale: FinanceSale) => listSaleShares(sale).length > 0;
  const open = dropSoldAdvances(advances, sales.filter(isInAccount));
  const openIds = new Set(open.map(({ orderId }) => orderId));
  const orders = new Map(shippingRecords.filter(({ id }) => openIds.has(id)).map((order) => [order.id, order]));
  return open.flatMap((finance) => buildAdvanceMovements(finance, orders.get(toText(finance.orderId))));
}

function listSaleMovements(sales: readonly FinanceSale[], walletId: string): WalletMovement[] {
  const isOfAccount = (share: { walletId?: string }) => share.walletId === walletId;
  return sales
    .filter((sale) => listSaleShares(sale).some(isOfAccount))
    .flatMap((sale) => buildSaleWalletMovements(sale).filter(isOfAccount));
}

function readOpeningBalance({ id, openingBalance, updatedAt }: PaymentAccount): WalletMovement | null {
  if (!openingBalance) return null;
  return {
    id: `opening:${id}`,
    sourceKey: `opening:${id}`,
    sourceType: "opening_balance",
    walletId: id,
    direction: "credit",
    amount: openingBalance,
    persisted: false,
    date: updatedAt || new Date(0).toISOString(),
    title: "Saldo inicial",
    detail: "Saldo configurado",
  };
}
