import { DELETIONS_AT_ONCE } from "../../core/backend/writeNow";
import { dropClosedOrderMoney } from "../../core/rules/closedBooks";
import { mergeFinanceSalesAndPaidOrders } from "../../core/rules/financeRecords";
import { toCollectionRef } from "../../core/rules/storeCollections";
import { isRestoredCopy } from "../../local-first/recordStamps";
import type { FinanceExportSource } from "../exports/financeExportSource";
import type { FinanceShell } from "../panel/financePanel";
import { stampFinanceRecord } from "../panel/operations/panelRecord";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { buildCashOnDeliveryWalletLedger } from "../wallets/cashOnDeliveryLedger";
import { isWalletConfiguration } from "../wallets/configuredWallets";
import { buildOpeningBalance, isOfUnsettledWallet } from "../wallets/openingBalances";
import { buildOwnDeliveryWalletLedger } from "../wallets/ownDeliveryLedger";
import { describeMoney, type ExportedYear } from "./exportedYear";
import { createAdvanceFilter } from "./openAdvances";
import { hadArrivedBy, isClosedSale, listTurnMoney, listTurnSales } from "./turnSales";

const toFinanceRef = toCollectionRef("finances");

type Settings = FinanceShell["settings"];
type Records = Pick<FinanceExportSource, "sales" | "orders" | "finances">;

/** Decides which of the workbook's records are deleted, and which balances the new year begins with. */
export function endYear(source: FinanceExportSource, exportedAt: string, settings: Settings) {
  const isOpen = createOpenFilter(source.orders);
  const sales = source.sales.filter(isClosedSale);
  const finances = source.finances.filter((finance) => !isOpen(finance));
  const left: Records = {
    orders: source.orders,
    sales: source.sales.filter((sale) => !isClosedSale(sale)),
    finances: source.finances.filter(isOpen),
  };
  const describe = (collectionName: string) => (record: FinanceSale | FinanceRecord) => {
    return { collectionName, id: record.id, money: describeMoney(record) };
  };
  // Restored backup copies exist on this device alone.
  const movements = finances.filter((finance) => isOfUnsettledWallet(finance) && !isRestoredCopy(finance));
  const settled = groupSettled(movements, exportedAt, settings);
  return {
    records: [...sales.map(describe("sales")), ...finances.map(describe("finances"))],
    openings: [
      ...listOpenings(source, left, exportedAt, settings),
      ...settled.flatMap(({ counterparts }) => counterparts),
    ],
    settledGroups: settled.map((group) => [...group.movements, ...group.counterparts].map(toFinanceRef)),
    turnSales: [...listTurnSales(sales), ...listTurnMoney(finances)],
  } satisfies Partial<ExportedYear>;
}

/** Keeps what is still open for the next year: advances for work that isn't sold yet, and the settings of accounts. */
function createOpenFilter(orders: readonly FinanceSale[]) {
  const isOpenAdvance = createAdvanceFilter(orders);
  return (finance: FinanceRecord) => isWalletConfiguration(finance) || isOpenAdvance(finance);
}

/**
 * The balances of carriers and couriers are calculated from records that are about to be deleted. These opening
 * balances keep them as they are.
 */
function listOpenings(source: Records, left: Records, exportedAt: string, settings: Settings): FinanceRecord[] {
  const { financesClosedAt } = settings;
  // After an interrupted closing some of its sales are still there, although its opening balances already include them.
  const sales = source.sales.filter((sale) => !hadArrivedBy(sale, financesClosedAt));
  const before = buildUnsettledWallets(countOrders({ ...source, sales }, financesClosedAt), settings);
  const after = buildUnsettledWallets(countOrders(left, exportedAt), settings);
  return buildDifference(before, after, settings, getMomentAfter(exportedAt, 1));
}

/**
 * A shop can pay its couriers thousands of times a year, which is more than the cloud deletes in one step. So the
 * payments are deleted in groups, and each group has counterparts that cancel it out until both are deleted together.
 */
function groupSettled(finances: readonly FinanceRecord[], exportedAt: string, settings: Settings) {
  const groups: { movements: readonly FinanceRecord[]; counterparts: readonly FinanceRecord[] }[] = [];
  const nothing = buildUnsettledWallets({ sales: [], orders: [], finances: [] }, settings);
  // Leaves room for the two counterparts of each group.
  const size = DELETIONS_AT_ONCE - 2;
  for (let start = 0; start < finances.length; start += size) {
    const movements = finances.slice(start, start + size);
    const moved = buildUnsettledWallets({ sales: [], orders: [], finances: movements }, settings);
    // The ids are made from the dates. The first millisecond belongs to the opening balances.
    const date = getMomentAfter(exportedAt, groups.length + 2);
    groups.push({ movements, counterparts: buildDifference(nothing, moved, settings, date) });
  }
  return groups;
}

const getMomentAfter = (time: string, milliseconds: number) => new Date(Date.parse(time) + milliseconds).toISOString();

type UnsettledWallets = ReturnType<typeof buildUnsettledWallets>;

function buildDifference(
  before: UnsettledWallets,
  after: UnsettledWallets,
  settings: Settings,
  date: string,
): FinanceRecord[] {
  const stamp = { ...stampFinanceRecord(settings), date };
  const collected = before.cashOnDeliveryWallet.balance - after.cashOnDeliveryWallet.balance;
  const forCouriers = before.deliveryWallet.balance - after.deliveryWallet.balance;
  return [
    ...buildOpeningBalance("cash_on_delivery_wallet", collected, stamp),
    ...buildOpeningBalance("store_delivery_wallet", forCouriers, stamp),
  ];
}

function countOrders({ sales, finances, ...records }: Records, closedAt: string) {
  const orders = dropClosedOrderMoney(records.orders, closedAt);
  return { orders, sales: mergeFinanceSalesAndPaidOrders(sales, orders), finances };
}

/** The balances of carriers and couriers, which have to be settled with others. */
export function buildUnsettledWallets(
  { sales, orders, finances }: { [Name in keyof Records]: readonly Records[Name][number][] },
  { cashOnDeliveryAutoDiscount99Envios: autoDiscount99Envios }: Settings,
) {
  return {
    deliveryWallet: buildOwnDeliveryWalletLedger({ records: sales, finances }),
    cashOnDeliveryWallet: buildCashOnDeliveryWalletLedger({ orders, finances, autoDiscount99Envios }),
  };
}
