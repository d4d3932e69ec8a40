/*
 * Merges sales, manual movements and the movements of wallets into one list of debits and credits
 * sorted by date. Each source has its own function that brings its records into the shape of
 * LedgerRow. Only wallet rows carry a balance, and it is worked out in time order across the
 * wallets before the three lists are joined. The final sort therefore only moves finished rows and
 * doesn't change a balance.
 */
import { toAmount, withoutDust } from "../../../core/rules/recordAmounts";
import { getSaleItemsCost, getSaleNetRevenue } from "../../../core/rules/saleFinance";
import { firstText, toValidDate } from "../../../core/rules/text";
import type { FinanceRecord, FinanceSale } from "../../records/financeRecord";
import type { WalletLedger, WalletMovement } from "../../wallets/walletMovements";
import type { SheetRow } from "../worksheet";
import { sortByDate } from "./capitalProfitSheet";
import {
  formatSheetDate,
  getFinanceAccount,
  getFinanceNote,
  getFinanceReference,
  getMovementName,
  getRecordDate,
  getSaleCustomer,
  getSaleReference,
  isManualIncome,
} from "./cells";
import { type ExportedWallets, getMovementReference } from "./walletSheets";

interface LedgerRow extends SheetRow {
  Fecha: string;
  Cuenta: string;
  Origen: string;
  Referencia: string;
  Descripcion: string;
  Debito: number;
  Credito: number;
  /** Only the movements of accounts have a running balance. */
  Saldo: number | "";
  MetodoPago: string;
}

interface LedgerSource extends ExportedWallets {
  sales: readonly FinanceSale[];
  /** Finance records, except those of accounts. */
  movements: readonly FinanceRecord[];
}

/** Everything that happened to the store's money, by time. */
export function buildFinanceLedgerRows({ sales, movements, ...wallets }: LedgerSource): SheetRow[] {
  // What is left after taking out sales and movements are the wallets. Rows with the same Fecha
  // keep the order they have here, since sorting is stable, so wallet movements of the same second
  // stay in the order of their balances.
  const rows = [...sales.flatMap(listSaleRows), ...movements.map(describeMovement), ...listWalletRows(wallets)];
  return rows.length ? sortByDate(rows) : [{ Estado: "Sin movimientos contables para exportar" }];
}

function listSaleRows(sale: FinanceSale): LedgerRow[] {
  // A sale gives up to two rows, and an amount of zero gives none. With a revenue of 50000 and a
  // cost of 30000 it has a credit of 50000 and a debit of 30000.
  const [revenue, cost] = [getSaleNetRevenue(sale), getSaleItemsCost(sale)];
  const describe = (account: string, text: string, debit: number, credit: number): LedgerRow => ({
    Fecha: getRecordDate(sale),
    Cuenta: account,
    Origen: "Venta",
    Referencia: getSaleReference(sale),
    Descripcion: text,
    Debito: debit,
    Credito: credit,
    Saldo: "",
    MetodoPago: firstText(sale.paymentMethod) || "-",
  });
  const rows: LedgerRow[] = [];
  if (revenue) rows.push(describe("Ingresos propios", getSaleCustomer(sale), 0, revenue));
  if (cost) rows.push(describe("Costo de ventas / capital", "Capital consumido por venta", cost, 0));
  return rows;
}

/**
 * Money coming in is a credit and money going out a debit; the other side is 0.
 */
function describeMovement(finance: FinanceRecord): LedgerRow {
  const amount = toAmount(finance.amount);
  const isIncome = isManualIncome(finance);
  return {
    Fecha: getRecordDate(finance),
    Cuenta: getFinanceAccount(finance),
    Origen: getMovementName(finance),
    Referencia: getFinanceReference(finance),
    Descripcion: getFinanceNote(finance),
    Debito: isIncome ? 0 : amount,
    Credito: isIncome ? amount : 0,
    Saldo: "",
    MetodoPago: "-",
  };
}

/**
 * A wallet's movement together with what its row needs to know about the wallet, as the lists of
 * all wallets are mixed before the rows are made.
 */
interface AccountMovement {
  account: string;
  name: string;
  method: string;
  movement: WalletMovement;
  time: number;
}

function listWalletRows({ paymentWallets, cashOnDeliveryWallet, deliveryWallet }: ExportedWallets): LedgerRow[] {
  // A wallet that isn't there adds no movements.
  const list = (ledger: WalletLedger | undefined, account: string, name: string, method = "-"): AccountMovement[] =>
    (ledger?.movements() ?? []).map((movement) => {
      return { account, name, method, movement, time: toValidDate(movement.date).getTime() };
    });
  const movements = [
    ...paymentWallets.flatMap((wallet) =>
      list(wallet, `Saldo financiero - ${wallet.name}`, wallet.name, wallet.method || "-"),
    ),
    ...list(cashOnDeliveryWallet, "Saldo contra entrega", "Contra entrega"),
    ...list(deliveryWallet, "Domicilios propios", "Domicilios"),
  ].sort((one, other) => one.time - other.time);

  // One running balance for each account label, starting at 0. The movements must already be in
  // time order: a credit of 100 and then a debit of 30 give balances of 100 and 70. The cleaned
  // balance is stored, so the next movement builds on the same number that the row shows.
  const balances = new Map<string, number>();
  return movements.map(({ account, name, method, movement }) => {
    const { direction, amount, title, detail } = movement;
    const balance = withoutDust((balances.get(account) ?? 0) + (direction === "debit" ? -amount : amount));
    balances.set(account, balance);
    return {
      Fecha: formatSheetDate(movement.date),
      Cuenta: account,
      Origen: movement.sourceType || "Movimiento",
      Referencia: getMovementReference(movement),
      Descripcion: [title || name, detail].filter(Boolean).join(" - "),
      Debito: direction === "debit" ? amount : 0,
      Credito: direction === "credit" ? amount : 0,
      Saldo: balance,
      MetodoPago: method,
    };
  });
}
