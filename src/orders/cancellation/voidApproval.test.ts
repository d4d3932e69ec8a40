import { expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import type { StoreRow } from "../../core/rules/storeRow";
import type { OrderSourceType } from "../../core/rules/transactionLinks";
import { OrderRow } from "../list/orderRow";
import { isDeletionAsked, needsApprovalToVoid } from "./voidApproval";

vi.useFakeTimers({ now: new Date(2026, 4, 10, 12) });
const at = (minutesBefore: number) => new Date(Date.now() - minutesBefore * 60_000).toISOString();
const cashSale = (id: string, minutesBefore: number, fields = {}): StoreRow => ({
  id,
  storeId: "store",
  sellerId: "luis",
  date: at(minutesBefore),
  total: 5_000,
  paymentMethod: "Efectivo",
  ...fields,
});
const order = (fields: object): StoreRow => ({ id: "o1", storeId: "store", saleId: "old", date: at(60), ...fields });
const credit = (fields: object) =>
  order({ saleId: "", paymentMethod: "Fiado", status: "paid", layawayRemainingBalance: 0, ...fields });
const luis: TeamProfile = { id: "luis", name: "Luis", role: "sales", storeId: "store" };
const allSales = [cashSale("new", 2), cashSale("old", 60), cashSale("of-ana", 1, { sellerId: "ana" })];

/** Luis looks after the orders, and may not void them. */
function look(sourceType: OrderSourceType, record: StoreRow, rights = { canVoidSales: false }) {
  const { entry } = new OrderRow(sourceType, record);
  const settings = {
    activeStoreId: "store",
    shippingOwnerUid: "owner",
    isOnline: true,
    cloudSyncEnabled: true,
    cashierMode: false,
    sellerMode: false,
    selectedProfile: luis,
  };
  const data = { activeInventory: [], allSales, orders: [], layaways: [], storeFinances: [], shifts: [] };
  return { asks: needsApprovalToVoid(entry, { data, settings }, rights), isSaid: isDeletionAsked(entry, rights) };
}

test.each<{ what: string; row: [OrderSourceType, StoreRow]; asks: boolean; isSaid?: boolean }>([
  { what: "an earlier cash sale", row: ["sale", cashSale("old", 60)], asks: true },
  { what: "the one that they have just made", row: ["sale", cashSale("new", 2)], asks: false },
  { what: "one that a colleague has just made", row: ["sale", cashSale("of-ana", 1)], asks: true, isSaid: false },
  { what: "an order that was paid and handed over", row: ["order", order({ status: "delivered" })], asks: true },
  { what: "one that still has to be sent", row: ["order", order({ status: "pending_shipping" })], asks: false },
  {
    what: "work that was paid in parts and handed over",
    row: ["order", order({ saleId: "", status: "delivered", madeToOrderDownPayment: { enabled: true } })],
    asks: true,
    isSaid: false,
  },
  { what: "store credit", row: ["layaway", cashSale("credit", 60)], asks: false },
  {
    what: "store credit on which something was paid",
    row: ["order", credit({ status: "con_saldo", layawayRemainingBalance: 9 })],
    asks: false,
  },
  { what: "store credit that is paid off", row: ["order", credit({})], asks: true, isSaid: false },
  {
    what: "such credit that no order shows",
    row: ["layaway", cashSale("credit", 60, { status: "paid" })],
    asks: true,
    isSaid: false,
  },
  {
    what: "paid credit whose goods still have to be sent",
    row: ["order", credit({ shipping: { enabled: true } })],
    asks: false,
  },
])("who only manages orders asks before $what is void: $asks", ({ row: [kind, record], asks, isSaid = asks }) => {
  expect(look(kind, record)).toEqual({ asks, isSaid });
  expect(look(kind, record, { canVoidSales: true })).toEqual({ asks: false, isSaid: false });
});
