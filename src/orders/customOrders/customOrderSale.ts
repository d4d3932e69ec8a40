/*
 * Turns finished made-to-order work into a sale, and works out what the order then notes about it.
 * The sale comes first, because the order's patch needs its id, date and payment method. The patch
 * also chooses the order's next status, from signs of delivery, whether the order ships, and how
 * it is paid. Both results are plain fields that the caller has to store.
 */
import { type Fields, sanitizeForCloudWrite, toFields } from "../../core/rules/cloudValues";
import { deliveredOrderStatuses, foldStatusText } from "../../core/rules/orderState";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText, toLowerText } from "../../core/rules/text";
import {
  customOrderShips,
  getCustomOrderShippingAmount,
  getCustomOrderSubtotal,
  getCustomOrderTotal,
  isCustomOrderPaidAtDoor,
} from "../../sales/customOrders/customOrderState";
import { isTakenOnCredit } from "../../sales/records/awaitingOrders";
import { copySoldFields } from "../flow/deliverySale";

interface CustomOrderSale {
  order: StoreRow;
  activeStoreId: string;
  selectedProfile: { id: string; name: string } | null;
  now: string;
}

/** The sale's id. It is the same on every device and at every attempt, so that the order is sold once. */
function buildCustomOrderSaleId({ saleId, id, orderNumber }: Fields): string {
  // The first of the three that still has text after cleaning gives the name; one that is cleaned
  // away to nothing is passed over.
  const name = [saleId, id, orderNumber].map(toSafeIdPart).find(Boolean);
  return `custom-order-sale-${name || Date.now()}`;
}

/**
 * Each run of other characters becomes one hyphen, and hyphens at the ends go: "A/12 #3" turns
 * into "A-12-3". At most 80 characters are kept.
 */
function toSafeIdPart(value: unknown): string {
  return firstText(value)
    .replace(/[^\w-]+/g, "-")
    .replace(/^-+|-+$/g, "")
    .slice(0, 80);
}

/** The sale that finished work becomes whose money wasn't counted before. It belongs to who sold it. */
export function buildCustomOrderSaleRecord({ order, activeStoreId, selectedProfile, now }: CustomOrderSale): StoreRow {
  const customOrder = toFields(order.customOrder);
  const snapshot = toFields(order.customerSnapshot);
  const shipping = toFields(order.shipping);
  // These copied fields are spread first into the record, so whatever is named after them wins.
  const sold = copySoldFields(order);
  const id = buildCustomOrderSaleId(order);
  const storeId = order.storeId || activeStoreId;
  // The day of payment comes before the day the work was finished. An order paid on the 3rd and
  // completed on the 10th is dated the 3rd, while createdAt still says now.
  const date = firstText(order.paidAt, customOrder.saleCreatedAt, customOrder.completedAt, now);
  // The order's own seller goes before the profile that is open now, so finishing somebody else's
  // order doesn't move the sale to another person.
  const profileId = firstText(order.sellerId, order.profileId, selectedProfile?.id, "admin");
  const profileName = firstText(
    ...[order.sellerName, order.profileNameSnapshot, order.profileName, selectedProfile?.name, "Admin"],
  );
  // An amount above 0 also marks shipping as enabled, even where the order's own flag is off.
  const shippingAmount = getCustomOrderShippingAmount(order);
  return sanitizeForCloudWrite<StoreRow>({
    ...sold,
    id,
    storeId,
    date,
    operationalDate: firstText(order.operationalDate, date),
    shiftId: firstText(order.shiftId, "custom_order"),
    customerId: firstText(order.customerId, snapshot.id, "anonymous"),
    customerPhone: firstText(order.customerPhone, snapshot.phone),
    customerDocument: firstText(order.customerDocument, snapshot.document),
    subtotal: getCustomOrderSubtotal(order),
    shipping: { ...shipping, enabled: Boolean(shipping.enabled) || shippingAmount > 0, amount: shippingAmount },
    total: getCustomOrderTotal(order),
    paymentMethod: readPaymentMethod(order),
    paymentBreakdown: order.paymentBreakdown,
    paymentStatus: "paid",
    status: "paid",
    profileId,
    sellerId: profileId,
    profileName,
    profileNameSnapshot: profileName,
    sellerName: profileName,
    orderId: order.id,
    sourceOrderId: order.id,
    customOrderId: order.id,
    sourceType: "custom_order",
    createdAt: now,
    updatedAt: now,
    clientMutationId: `custom-order-sale:${storeId}:${order.id}`,
  });
}

function readPaymentMethod({ paymentMethod, paymentMethodLabel, customOrder }: Fields): string {
  return firstText(paymentMethod, toFields(customOrder).paymentMethod, paymentMethodLabel) || "Efectivo";
}

/** What an order notes of its sale. */
export interface LinkedSale {
  id: string;
  date: string;
  /**
   * When empty, the patch reads the method from the order instead.
   */
  paymentMethod: string;
}

/** What changes in an order once its work is finished and sold: it is paid, and still has to travel or to be fetched. */
export function buildCustomOrderSalePatch(order: Fields, sale: LinkedSale, now: string): Fields {
  const customOrder = toFields(order.customOrder);
  const ships = customOrderShips(order);
  // Found before the patch is put together, because only "delivered" adds deliveredAt, and a date
  // that the order already has is kept. For a parcel in step "done", the completion fields come
  // after the spread of customOrder, since they must override what it holds.
  const status = findStatusAfterSale(order, ships);
  return {
    saleId: sale.id,
    status,
    ...(status === "delivered" && { deliveredAt: order.deliveredAt || now }),
    paymentStatus: "paid",
    paymentMethod: sale.paymentMethod || readPaymentMethod(order),
    customOrder: {
      ...customOrder,
      saleId: sale.id,
      saleCreatedAt: sale.date || now,
      accountingStatus: "sale_created",
      accountingUpdatedAt: now,
      // The goods still have to travel.
      ...(ships && customOrder.statusId === "done" && { isCompleted: false, completedAt: null }),
    },
  };
}

/**
 * An order that ships keeps one of these if it already has it, so a sale doesn't set a "shipped"
 * parcel back to "pending_shipping".
 */
const SHIPPING_STATUSES = ["pending_shipping", "pending_delivery", "shipped"];

/**
 * The cases go from the strongest sign to the weakest, and the first that fits decides. Delivery
 * comes first, so an order that has arrived isn't reopened by its sale.
 */
function findStatusAfterSale(order: Fields, ships: boolean): string {
  const { statusId, statusLabel, statusName } = toFields(order.customOrder);
  // All the status texts are joined and searched as one, so a delivered word in any of them is
  // enough, even as part of a longer word.
  const words = foldStatusText([order.status, order.orderStatus, statusId, statusLabel, statusName].join(" "));
  const isDelivered = Boolean(order.deliveredAt) || deliveredOrderStatuses.some((word) => words.includes(word));
  // Goods taken on credit count as handed over, but only without shipping; a parcel goes on to the
  // cases below.
  if (isDelivered || (!ships && isTakenOnCredit(order))) return "delivered";
  if (!ships) return firstText(order.status) || "pending";
  if (isCustomOrderPaidAtDoor(order)) return "pending_delivery";
  const status = toLowerText(firstText(order.status, order.orderStatus));
  // "shipped" stays "shipped", while a status outside the list, such as "paid", becomes
  // "pending_shipping".
  return SHIPPING_STATUSES.includes(status) ? status : "pending_shipping";
}
