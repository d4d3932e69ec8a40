import { DELETIONS_AT_ONCE } from "../../core/backend/writeNow";
import { dropClosedOrderMoney } from "../../core/rules/closedBooks";
import { mergeFinanceSalesAndPaidOrders } from "../../core/rules/financeRecords";
import { isOrderPaid, isVoid } from "../../core/rules/orderState";
import { toCollectionRef } from "../../core/rules/storeCollections";
import { toText } from "../../core/rules/text";
import { isRestoredCopy } from "../../local-first/recordStamps";
import type { FinanceExportSource } from "../exports/financeExportSource";
import type { FinanceShell } from "../panel/financePanel";
import { stampFinanceRecord } from "../panel/operations/panelRecord";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { isOrderAdvance } from "../records/orderAdvances";
import { buildCashOnDeliveryWalletLedger } from "../wallets/cashOnDeliveryLedger";
import { isWalletConfiguration } from "../wallets/configuredWallets";
import { buildOpeningBalance, isOfUnsettledWallet } from "../wallets/openingBalances";
import { buildOwnDeliveryWalletLedger } from "../wallets/ownDeliveryLedger";
import { describeMoney, type ExportedYear } from "./exportedYear";
import { hadArrivedBy, isClosedSale, listTurnSales } from "./turnSales";

const toFinanceRef = toCollectionRef("finances");

type Settings = FinanceShell["settings"];
type Records = Pick<FinanceExportSource, "sales" | "orders" | "finances">;

/** What of the workbook goes, and what the new year begins with in its place. */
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
  // What a backup has brought is on this device alone.
  const movements = finances.filter((finance) => isOfUnsettledWallet(finance) && !isRestoredCopy(finance));
  const settled = groupSettled(movements, exportedAt, settings);
  return {
    records: [...sales.map(describe("sales")), ...finances.map(describe("finances"))],
    openings: [
      ...listOpenings(source, left, exportedAt, settings),
      ...settled.flatMap(({ counterparts }) => counterparts),
    ],
    settledGroups: settled.map((group) => [...group.movements, ...group.counterparts].map(toFinanceRef)),
    turnSales: listTurnSales(sales),
  } satisfies Partial<ExportedYear>;
}

/**
 * What is still open goes on in the next year: a sale to be collected at a buyer's door, which isn't in the workbook yet,
 * and what was paid in advance for work that isn't sold. The store's accounts stay too.
 */
function createOpenFilter(orders: readonly FinanceSale[]) {
  const openOrderIds = new Set(orders.filter((order) => !isOrderPaid(order) && !isVoid(order)).map(({ id }) => id));
  return (finance: FinanceRecord) =>
    isWalletConfiguration(finance) || (isOrderAdvance(finance) && openOrderIds.has(toText(finance.orderId)));
}

/** What carriers hold and couriers are owed was worked out from records that go. The balance stays as it is. */
function listOpenings(source: Records, left: Records, exportedAt: string, settings: Settings): FinanceRecord[] {
  const { financesClosedAt } = settings;
  // Where the last close broke off, some of its sales are still there: its openings have what they left.
  const sales = source.sales.filter((sale) => !hadArrivedBy(sale, financesClosedAt));
  const before = buildUnsettledWallets(countOrders({ ...source, sales }, financesClosedAt), settings);
  const after = buildUnsettledWallets(countOrders(left, exportedAt), settings);
  return buildDifference(before, after, settings, getMomentAfter(exportedAt, 1));
}

/**
 * A shop may pay its couriers thousands of times a year: more than the cloud deletes in the step that notes the openings. So
 * each group has counterparts, which take it out of the balances until they are deleted with it.
 */
function groupSettled(finances: readonly FinanceRecord[], exportedAt: string, settings: Settings) {
  const groups: { movements: readonly FinanceRecord[]; counterparts: readonly FinanceRecord[] }[] = [];
  const nothing = buildUnsettledWallets({ sales: [], orders: [], finances: [] }, settings);
  // Each has a counterpart for either balance.
  const size = DELETIONS_AT_ONCE - 2;
  for (let start = 0; start < finances.length; start += size) {
    const movements = finances.slice(start, start + size);
    const moved = buildUnsettledWallets({ sales: [], orders: [], finances: movements }, settings);
    // Their ids come from their moments, of which the openings have the first.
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

/** What carriers hold, and couriers are owed: somebody has to settle both. */
export function buildUnsettledWallets(
  { sales, orders, finances }: { [Name in keyof Records]: readonly Records[Name][number][] },
  { cashOnDeliveryAutoDiscount99Envios: autoDiscount99Envios }: Settings,
) {
  return {
    deliveryWallet: buildOwnDeliveryWalletLedger({ records: sales, finances }),
    cashOnDeliveryWallet: buildCashOnDeliveryWalletLedger({ orders, finances, autoDiscount99Envios }),
  };
}
