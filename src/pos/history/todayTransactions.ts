import { CASH_ON_DELIVERY_METHOD, STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { isVoid } from "../../core/rules/orderState";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText, toValidDate } from "../../core/rules/text";
import { getOrderCustomerName } from "../../sales/records/orderCustomer";
import { createDayCheck, toOrderDateKey } from "../../sales/records/orderDates";
import { canEditCashOnDeliveryOrder } from "../../sales/records/orderEditGuards";
import { isRestaurantOrder } from "../../sales/records/restaurantOrder";
import { isEditApproval, isOpenChangeRequest } from "../../sales/records/saleCorrections";
import { dedupeSalesByOrderNumber } from "../../sales/records/saleDeduplication";
import { mayApproveDiscounts } from "../sale/posDerived";
import type { PosData, PosSettings } from "../sale/posShell";

/** A record as the list of the day shows it, with all its own fields. */
export interface TodayTransaction extends StoreRow {
  transactionKind: "sale" | "layaway" | "order";
  date: unknown;
  /** The administrators let its cashier change it, once. */
  isEditApproved?: boolean;
  /** True if its cashier has asked for a change, and waits for the answer. */
  isChangeAsked?: boolean;
}

type SoldToday = Pick<PosData, "allSales" | "layaways" | "orders" | "authorizationLogs"> &
  Pick<PosSettings, "activeStoreId" | "selectedProfile" | "restaurantMode">;

/**
 * What the active profile sold today, the newest first, with what was voided since. Of the orders only those that can still
 * be changed. What they may change by an approval comes first, from whatever day it is. A restaurant has no other page to
 * correct what was charged directly, and may close after midnight, so its list has the day before too, and what others
 * charged for whoever may correct it.
 */
export function buildTodayTransactions(shop: SoldToday, today = toOrderDateKey(new Date())): TodayTransaction[] {
  const { selectedProfile: profile, restaurantMode, activeStoreId } = shop;
  if (!profile) return [];
  const days = restaurantMode ? [today, getDayBefore(today)] : [today];
  const checks = days.map(createDayCheck);
  const isToday = (date: unknown) => checks.some((isOnDay) => isOnDay(date));
  const seesOthers = restaurantMode && mayApproveDiscounts({ sellerMode: false, selectedProfile: profile });
  const isOwn = ({ sellerId, profileId, sellerName }: StoreRow) =>
    seesOthers || sellerId === profile.id || profileId === profile.id || toText(sellerName) === profile.name;
  // Orders of the tables aren't listed, only what was charged directly.
  const isListed = (row: StoreRow) => !restaurantMode || !isRestaurantOrder(row);

  const approvedIds = listApprovedEdits(shop.authorizationLogs, profile.id);
  const askedIds = listAskedChanges(shop.authorizationLogs, profile.id);
  const sold = shop.allSales.filter(
    (sale) =>
      (approvedIds.has(sale.id) || (isToday(sale.date) && isOwn(sale))) &&
      sale.storeId === activeStoreId &&
      sale.status !== "deleted",
  );
  const sales = dedupeSalesByOrderNumber(sold, activeStoreId)
    .filter(isListed)
    .map((sale): TodayTransaction => {
      const isEditApproved = approvedIds.has(sale.id) && !isVoid(sale);
      const isChangeAsked = askedIds.has(sale.id);
      return { ...sale, transactionKind: "sale", date: sale.date || sale.createdAt, isEditApproved, isChangeAsked };
    });
  const layaways = (restaurantMode ? [] : shop.layaways)
    .filter((layaway) => isOwn(layaway) && isToday(layaway.createdAt || layaway.date))
    .map(
      (layaway): TodayTransaction => ({
        ...layaway,
        id: `layaway-${layaway.id}`,
        originalId: layaway.id,
        transactionKind: "layaway",
        date: layaway.createdAt || layaway.date,
        paymentMethod: STORE_CREDIT_METHOD,
        isChangeAsked: askedIds.has(`layaway-${layaway.id}`),
        customerName: getOrderCustomerName(layaway) || "Cliente",
      }),
    );
  const orders = shop.orders
    .filter(
      (order) =>
        (isOwn(order) || toText(order.profileNameSnapshot) === profile.name) &&
        isToday(order.date || order.createdAt) &&
        isListed(order) &&
        canEditCashOnDeliveryOrder({ ...order, sourceType: "order" }),
    )
    .map(
      (order): TodayTransaction => ({
        ...order,
        sourceType: "order",
        transactionKind: "order",
        date: order.date || order.createdAt,
        paymentMethod: CASH_ON_DELIVERY_METHOD,
        customerName: getOrderCustomerName(order) || "Cliente",
      }),
    );
  const getTime = ({ date }: TodayTransaction) => toValidDate(date).getTime();
  const isFirst = ({ isEditApproved }: TodayTransaction) => Number(isEditApproved === true);
  return [...sales, ...layaways, ...orders].sort((a, b) => isFirst(b) - isFirst(a) || getTime(b) - getTime(a));
}

const getDayBefore = (day: string) => toOrderDateKey(new Date(`${day}T12:00:00`).getTime() - 86_400_000);

function listAskedChanges(logs: SoldToday["authorizationLogs"], profileId: string): Set<string> {
  return new Set(logs.filter((log) => isOpenChangeRequest(log, profileId)).map(({ saleId }) => toText(saleId)));
}

/** A yes is for a mistake that both still remember. Those of older versions opened nothing, and were never used up. */
const APPROVAL_LIFE_MS = 7 * 24 * 60 * 60_000;

/** The sales that the administrators let this profile change. */
export function listApprovedEdits(logs: readonly StoreRow[], profileId: string): Set<string> {
  const isRecent = ({ approvedAt, updatedAt, date }: StoreRow) =>
    Date.now() - toValidDate(approvedAt || updatedAt || date).getTime() < APPROVAL_LIFE_MS;
  const approved = logs.filter((log) => isEditApproval(log, toText(log.saleId), profileId) && isRecent(log));
  return new Set(approved.map(({ saleId }) => toText(saleId)));
}
