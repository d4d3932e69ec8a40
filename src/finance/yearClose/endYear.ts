import { dropClosedOrderMoney } from "../../core/rules/closedBooks";
import { mergeFinanceSalesAndPaidOrders } from "../../core/rules/financeRecords";
import { isOrderPaid, isVoid } from "../../core/rules/orderState";
import { toText } from "../../core/rules/text";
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
  return {
    records: [...sales.map(describe("sales")), ...finances.map(describe("finances"))],
    openings: listOpenings(source, left, exportedAt, settings),
    settledIds: finances.filter(isOfUnsettledWallet).map(({ id }) => id),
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
  const firstMoment = new Date(Date.parse(exportedAt) + 1).toISOString();
  const stamp = { ...stampFinanceRecord(settings), date: firstMoment };
  const { cashOnDeliveryWallet, deliveryWallet } = before;
  return [
    ...buildOpeningBalance(
      "cash_on_delivery_wallet",
      cashOnDeliveryWallet.balance - after.cashOnDeliveryWallet.balance,
      stamp,
    ),
    ...buildOpeningBalance("store_delivery_wallet", deliveryWallet.balance - after.deliveryWallet.balance, stamp),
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
