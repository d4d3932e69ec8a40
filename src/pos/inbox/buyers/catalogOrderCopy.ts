/*
 * Turns a buyer's order, whatever shape it arrives in, into a bounded plain copy, and finds the
 * order behind a saved cart. Each source passes through normalizePublicCatalogOrder, which gives
 * null for an order it can't accept, and that null sends the search on to the next source. The
 * search goes from the cart's own snapshot to the inbox rows, and last to an order described from
 * the cart's fields. Customer edits are laid over the accepted copy at the end, so the key
 * comparison before them works on uncorrected data.
 */
import {
  type Fields,
  isRecord,
  isValidDocumentId,
  sanitizeForCloudWrite,
  toFields,
} from "../../../core/rules/cloudValues";
import { roundAmount } from "../../../core/rules/recordAmounts";
import type { StoreRow } from "../../../core/rules/storeRow";
import { asArray, firstText, toText } from "../../../core/rules/text";
import { buildCatalogOrderCustomerSnapshot, getCatalogOrderBuyer } from "../../../customers/buyer";
import { buildPublicFormDocumentId, isPublicFormRecord } from "../../../sales/inbox/catalogInbox";
import { getOrderFormAnswers } from "../../../sales/records/formAnswers";
import { normalizePromotionCode } from "../../promotions/promotionCampaigns";
import type { SavedCart } from "../../savedCarts/savedCart";
import {
  applyCatalogCustomerEdit,
  type CatalogCustomerEdit,
  getCatalogOrderFormId,
  getCatalogOrderSourceKey,
} from "../../storage/catalogCustomerEdits";
import { cutText } from "../../storage/draftRecords";

/** The copy of a buyer's order that its cart keeps. Null for an order of another store. */
export function normalizePublicCatalogOrder(order: unknown, activeStoreId: string): StoreRow | null {
  // An order that names no store counts as one of the active store. The id and the store are
  // checked first, so nothing is built for an order that is turned down.
  const fields = toFields(order);
  const id = toText(fields.id).trim();
  const storeId = firstText(fields.storeId, activeStoreId);
  if (!isValidDocumentId(id) || storeId !== activeStoreId) return null;
  const buyer = getCatalogOrderBuyer(fields);
  const formAnswers = getOrderFormAnswers(fields);
  const trim = (value: unknown, length: number) => cutText(toText(value).trim(), length);
  // Text is trimmed before it is cut, so blanks at its start don't use up the allowed length.
  // Answers and shipping are left out altogether when the order has none, while a missing
  // promotion is written as null. Entries of items that aren't records are dropped, so the copy
  // can have fewer lines than the order.
  const copy = sanitizeForCloudWrite({
    id,
    ownerUid: trim(fields.ownerUid, 120),
    storeId,
    source: trim(fields.source, 80),
    status: trim(fields.status, 80),
    // A buyer's order may name a form that they sent earlier. If the copy did too, the order would pass for answers to
    // that form.
    publicFormId: isPublicFormRecord(fields) && isValidDocumentId(buyer.publicFormId) ? buyer.publicFormId : "",
    customerId: trim(fields.customerId || buyer.id, 120),
    customerName: buyer.name,
    customerSnapshot: buildCatalogOrderCustomerSnapshot(fields.customerSnapshot, fields, activeStoreId),
    ...(formAnswers.length > 0 && { formAnswers }),
    createdAt: trim(fields.createdAt, 60),
    date: trim(fields.date, 60),
    submittedAt: trim(fields.submittedAt, 60),
    promotion: isRecord(fields.promotion) ? copyPromotion(fields.promotion) : null,
    ...(isRecord(fields.shipping) && { shipping: copyShipping(fields.shipping) }),
    items: asArray(fields.items).filter(isRecord).map(copyItem),
  });
  // The key is taken from the finished copy and not from the input, because
  // resolveSavedCartSourceOrder compares a cart's stored key with one made the same way. A copy
  // without a key is refused.
  return getCatalogOrderSourceKey(copy) ? copy : null;
}

/** What the buyer has agreed to pay for the parcel, or that it is sent for nothing. */
const copyShipping = ({ enabled, amount }: Fields) => ({ enabled: enabled === true, amount: roundAmount(amount) });

function copyPromotion(promotion: Fields) {
  // A code that is left after normalizing makes the promotion require it, even where the flag and
  // the type don't say so.
  const typedCode = normalizePromotionCode(promotion.code);
  const requiresCode = Boolean(promotion.requiresCode) || promotion.type === "code" || typedCode !== "";
  // The percentage is a whole number from 1 to 100: 12.6 becomes 13, 250 becomes 100, and 0, a
  // negative number or unreadable text becomes 1. Types other than "fixed_price" are stored as
  // "automatic"; that a code is needed survives in requiresCode alone.
  return {
    id: cutText(toText(promotion.id).trim(), 80),
    name: cutText(toText(promotion.name).trim(), 80),
    type: promotion.type === "fixed_price" ? "fixed_price" : "automatic",
    requiresCode,
    code: requiresCode ? typedCode : "",
    percentage: Math.min(100, Math.max(1, Math.round(Number(promotion.percentage)) || 1)),
    excludeCashOnDelivery: promotion.excludeCashOnDelivery === true,
  };
}

/**
 * The product is looked for under three names, and the first one that holds text wins. A quantity
 * is at least 1 but may be a fraction: 2.5 stays, while 0.5, 0 and unreadable text become 1. Empty
 * add-on ids are dropped, but repeated ones stay, and so does their order.
 */
function copyItem(item: Fields) {
  return {
    productId: firstText(item.productId, item.inventoryId, item.id).slice(0, 80),
    variantId: firstText(item.variantId).slice(0, 80),
    addonIds: asArray(item.addonIds)
      .map((id) => firstText(id).slice(0, 80))
      .filter(Boolean),
    quantity: Math.max(1, Number(item.quantity) || 1),
    originalUnitPrice: roundAmount(item.originalUnitPrice),
    unitPrice: roundAmount(item.unitPrice),
    unitDiscountAmount: roundAmount(item.unitDiscountAmount),
    discountAmount: roundAmount(item.discountAmount),
    promotionCampaignId: firstText(item.promotionCampaignId).slice(0, 80),
  };
}

interface KnownOrders {
  catalogOrders: readonly StoreRow[];
  customerEdits: readonly CatalogCustomerEdit[];
  activeStoreId: string;
}

/** The buyer's order that a saved cart came from: its own copy, else that of the inbox, else what the cart tells of it. */
export function resolveSavedCartSourceOrder(
  savedCart: SavedCart,
  { catalogOrders, customerEdits, activeStoreId }: KnownOrders,
): StoreRow | null {
  // Checks and copies the order before the edits are applied, and passes a null on untouched so
  // that the caller can try its next source.
  const correct = (order: unknown) => {
    const copy = normalizePublicCatalogOrder(order, activeStoreId);
    return copy && applyCatalogCustomerEdit(copy, customerEdits);
  };
  // A snapshot of null and an absent one differ: null without an order id ends the search at once,
  // while an absent one still lets the cart be matched by its form.
  const { sourceCatalogOrderSnapshot: kept, sourceCatalogOrderId, sourceCatalogOrderKey } = savedCart;
  // The cart was filled at the counter. Its customer may have sent the store's form before, or wait in the inbox now.
  if (kept === null && !sourceCatalogOrderId) return null;
  // A snapshot without an id borrows the cart's. It is used only if its key equals the one that
  // the cart stored, or if the cart stored none; otherwise the search goes on in the inbox.
  if (isRecord(kept)) {
    const order = { ...kept, id: firstText(kept.id, sourceCatalogOrderId) };
    const copy = normalizePublicCatalogOrder(order, activeStoreId);
    if (copy && (!sourceCatalogOrderKey || sourceCatalogOrderKey === getCatalogOrderSourceKey(copy))) {
      return correct(order);
    }
  }
  // Ids that can't name a document become empty here, and with both empty there is nothing left to
  // look for.
  const orderId = toDocumentId(sourceCatalogOrderId);
  const customer = toFields(savedCart.customerSnapshot);
  const publicFormId = toDocumentId(firstText(customer.publicFormId, savedCart.publicFormId));
  if (!orderId && !publicFormId) return null;
  // Takes the first row in list order that fits by order id or by form id. Without the test for an
  // empty form id, a cart that has none could match any row that has none either.
  const received = catalogOrders.find(
    (order) => order.id === orderId || (publicFormId !== "" && getCatalogOrderFormId(order) === publicFormId),
  );
  // The description from the cart is used where no inbox row was found, or where the one found is
  // refused.
  return correct(received) ?? correct(describeSourceOrder(savedCart, { orderId, publicFormId, activeStoreId }));
}

/**
 * Expects at least one of orderId and publicFormId, which the caller has checked. With only a form
 * id, the order's id is built from it. Without a form id the status is empty, since the && then
 * yields the empty string. No items, promotion or shipping are given, because this tells only who
 * ordered.
 */
function describeSourceOrder(
  savedCart: SavedCart,
  { orderId, publicFormId, activeStoreId }: { orderId: string; publicFormId: string; activeStoreId: string },
) {
  const { customerSnapshot, customerId, customerName, createdAt, date } = savedCart;
  // The cart's own store goes first, so a cart of another store is described as such and then
  // refused by normalizePublicCatalogOrder.
  const storeId = firstText(savedCart.storeId, activeStoreId);
  const customer = toFields(customerSnapshot);
  return {
    id: orderId || buildPublicFormDocumentId(publicFormId, { storeId, customerSnapshot }),
    storeId,
    source: firstText(customer.source, savedCart.sourceCatalogOrderSource) || (publicFormId && "public_customer_form"),
    status: publicFormId && "form_pending",
    publicFormId,
    customerId: firstText(customerId, customer.id, publicFormId),
    customerName: firstText(customerName, customer.name),
    customerSnapshot,
    createdAt: createdAt || date,
  };
}

function toDocumentId(value: unknown): string {
  const id = toText(value).trim();
  return isValidDocumentId(id) ? id : "";
}
