import { toAmount } from "../../core/rules/recordAmounts";
import { toText } from "../../core/rules/text";
import { createTally } from "../../core/runtime/followedList";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { mapInSlices, type SlicedWork, workAtOnce } from "../../core/runtime/slices";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { dropSoldAdvances, isOrderAdvance } from "../records/orderAdvances";
import { listPaymentWallets } from "./configuredWallets";
import { createGuideDebits } from "./envios99Charges";
import { buildAdvanceMovement, buildFinanceWalletMovement } from "./financeMovements";
import type { PaymentAccount } from "./paymentWallets";
import { buildSaleWalletMovements, listSaleShares } from "./saleWallets";
import { createWalletLedger, type WalletChange, type WalletLedger, type WalletMovement } from "./walletMovements";

/** An account of the store with all that went through it. */
export interface PaymentWalletLedger extends PaymentAccount, WalletLedger {}

interface WalletRecords {
  /** Those that count in the finances, paid orders included. */
  sales: readonly FinanceSale[];
  /** The store's orders: they know the guides that were bought for them. */
  shippingRecords: readonly FinanceSale[];
  finances: readonly FinanceRecord[];
  countryCode: string;
  /** 99Envios takes the guides out of what it collects for the store: no account pays them too. */
  autoDiscount99Envios?: boolean;
}

/** All accounts at once, for whoever has time to wait for them. */
export function buildPaymentWalletLedgers(records: WalletRecords): PaymentWalletLedger[] {
  return workAtOnce(createPaymentWalletReader()(records));
}

/**
 * Keeps up with the accounts: after another sale only that one is counted, and movements are made for who opens an account's
 * history. Money that was paid to an account which no longer exists is in none, until it is set up again.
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

/** An advance lies where the order's money goes, and is part of that once all of it is there. */
function listAdvances({
  sales,
  shippingRecords,
  finances,
}: Pick<WalletRecords, "sales" | "shippingRecords" | "finances">): WalletMovement[] {
  const advances = finances.filter((finance) => isOrderAdvance(finance) && toAmount(finance.amount) > 0);
  if (!advances.length) return [];
  // The rest of an order that is paid at the door is with the carrier.
  const isInAccount = (sale: FinanceSale) => listSaleShares(sale).length > 0;
  const open = dropSoldAdvances(advances, sales.filter(isInAccount));
  const openIds = new Set(open.map(({ orderId }) => orderId));
  const orders = new Map(shippingRecords.filter(({ id }) => openIds.has(id)).map((order) => [order.id, order]));
  return open.map((finance) => buildAdvanceMovement(finance, orders.get(toText(finance.orderId))));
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
