import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { listPaymentWallets } from "./configuredWallets";
import { listEnvios99WalletDebits } from "./envios99Charges";
import { buildFinanceWalletMovement } from "./financeMovements";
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
}

/**
 * Money that was paid to an account which no longer exists is in none, until it is set up again. Of 50,000 sales only what
 * each has moved is added up here; their movements are made for who opens an account's history.
 */
export function buildPaymentWalletLedgers(records: WalletRecords): PaymentWalletLedger[] {
  const { sales, shippingRecords, finances, countryCode } = records;
  const accounts = listPaymentWallets(finances, countryCode);
  const books = new Map(accounts.map((account) => [account.id, listOpeningBalance(account)]));
  const changes = new Map<string, WalletChange[]>(accounts.map(({ id }) => [id, [...(books.get(id) ?? [])]]));
  for (const sale of sales) {
    for (const share of listSaleShares(sale)) changes.get(share.walletId)?.push(share);
  }
  for (const movement of [...listEnvios99WalletDebits(sales, shippingRecords), ...finances.map(readFinance)]) {
    const walletId = movement?.walletId ?? "";
    if (!movement) continue;
    books.get(walletId)?.push(movement);
    changes.get(walletId)?.push(movement);
  }
  return accounts.map((account) => {
    const listMovements = () => [...(books.get(account.id) ?? []), ...listSaleMovements(sales, account.id)];
    return { ...account, ...createWalletLedger(changes.get(account.id) ?? [], listMovements) };
  });
}

const readFinance = rememberPerRecord(buildFinanceWalletMovement);

function listSaleMovements(sales: readonly FinanceSale[], walletId: string): WalletMovement[] {
  const isOfAccount = (share: { walletId?: string }) => share.walletId === walletId;
  return sales
    .filter((sale) => listSaleShares(sale).some(isOfAccount))
    .flatMap((sale) => buildSaleWalletMovements(sale).filter(isOfAccount));
}

function listOpeningBalance({ id, openingBalance, updatedAt }: PaymentAccount): WalletMovement[] {
  if (!openingBalance) return [];
  return [
    {
      ...{ id: `opening:${id}`, sourceKey: `opening:${id}`, sourceType: "opening_balance", walletId: id },
      ...{ direction: "credit", amount: openingBalance, persisted: false },
      ...{ date: updatedAt || new Date(0).toISOString(), title: "Saldo inicial", detail: "Saldo configurado" },
    },
  ];
}
