import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { hasSameContent, isSameValue } from "../../core/rules/fingerprint";
import { splitPaymentMethods } from "../../core/rules/methodNames";
import { roundAmount, toAmount } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray } from "../../core/rules/text";
import { readStored, removeStored, type StorageArea, writeStored } from "../../core/runtime/deviceStorage";
import { normalizeMadeToOrderChecklist } from "../../goods/model/madeToOrderChecklist";
import type { CartLine } from "../../sales/records/cartLine";
import { toSplitPaymentDraftRows } from "../../sales/records/mixedPayment";
import { normalizeSaleItem } from "../../sales/records/saleItems";
import { isEnvios99QuoteExpired } from "../../shipping/quoteExpiry";
import { normalizePromotionCartDecision } from "../promotions/cartPromotions";
import { describeFreeShippingDiscount, readFreeShippingDiscount } from "../sale/keptFreeShipping";
import { type CartFields, emptyCreditDetails, type SaleIdentity } from "../sale/posSaleState";
import type { WaiterTicket } from "../tableService/tableService";
import {
  buildPosDraftCustomer,
  cutText,
  normalizeDraftShippingQuote,
  normalizeEditDraft,
  readTypedAmount,
} from "./draftRecords";
import { wasCartEndedSince } from "./endedCarts";
import { readOrRemoveJson } from "./storedList";

const KEPT_FOR_MS = 7 * 24 * 60 * 60 * 1_000;

/** Storage areas: that of the window, and that of the device. */
const AREAS = ["sessionStorage", "localStorage"] as const;

/** The sale in progress, as a reload finds it again. */
export interface CartDraft extends CartFields {
  updatedAt: string;
}

/** A draft of any version, or any part of one, in one shape. */
export function normalizeCartDraft(draft: unknown): CartDraft {
  const fields = toFields(draft);
  const cart = normalizeLines(fields.cart);
  return {
    identity: normalizeIdentity(fields.identity),
    cart,
    cartAsLoaded: normalizeLoadedLines(fields, cart),
    cartCampaignDecision: normalizePromotionCartDecision(fields.cartCampaignDecision),
    customerSearch: cutText(fields.customerSearch, 160),
    selectedCustomer: normalizeCustomer(fields.selectedCustomer),
    paymentMethod: cutText(fields.paymentMethod, 60) || "Efectivo",
    financeWalletId: cutText(fields.financeWalletId, 120),
    paymentBreakdown: toSplitPaymentDraftRows(fields.paymentBreakdown),
    discountPercent: Math.min(100, toAmount(fields.discountPercent)),
    extraProfitAmount: roundAmount(fields.extraProfitAmount),
    loadedDiscountRequestId: cutText(fields.loadedDiscountRequestId, 120),
    loadedSavedCartId: cutText(fields.loadedSavedCartId, 120),
    loadedSavedCartStates: asArray(fields.loadedSavedCartStates).map((state) => cutText(state, 40)),
    // Opening the draft links the cart to this order again.
    loadedCatalogOrderId: "",
    loadedCatalogOrder: isRecord(fields.loadedCatalogOrder) ? (fields.loadedCatalogOrder as StoreRow) : null,
    savedCartName: cutText(fields.savedCartName, 120),
    orderNote: cutText(fields.orderNote || fields.cartOrderNote, 500),
    downPaymentOrderDraft: readTypedAmount(fields.downPaymentOrderDraft || fields.madeToOrderDownPaymentAmount || ""),
    downPaymentMethod: cutText(fields.downPaymentMethod, 60),
    ...normalizeShipping(fields),
    freeShippingDiscount: readFreeShippingDiscount(fields, cart),
    cartFreeShippingEnabled: Boolean(fields.cartFreeShippingEnabled),
    cashReceived: readTypedAmount(fields.cashReceived),
    requiresElectronicInvoice: Boolean(fields.requiresElectronicInvoice),
    fiadoDetails: normalizeCreditDetails(fields.fiadoDetails),
    editingLayaway: normalizeEditDraft(fields.editingLayaway),
    sentTicket: isRecord(fields.sentTicket) ? (fields.sentTicket as unknown as WaiterTicket) : null,
    quickCustomerOpen: fields.quickCustomerOpen === true,
    quickCustomer: normalizeQuickCustomer(fields.quickCustomer),
    updatedAt: new Date().toISOString(),
  };
}

const normalizeLines = (lines: unknown): CartLine[] =>
  asArray(lines)
    .map(normalizeLine)
    .filter(({ id, name }) => id || name);

/** A line as records keep it, and the tasks of what is made to order: its order gets them from the cart. */
function normalizeLine(line: unknown): CartLine {
  const tasks = normalizeMadeToOrderChecklist(toFields(line).madeToOrderChecklist);
  return { ...normalizeSaleItem(line), ...(tasks.length > 0 && { madeToOrderChecklist: tasks }) };
}

/** The cart itself as long as nobody has touched it. */
function normalizeLoadedLines(draft: Fields, cart: CartLine[]): CartLine[] | null {
  if (!Array.isArray(draft.cartAsLoaded)) return null;
  // Until a reload, comparing the objects is enough. This runs while somebody types.
  if (draft.cartAsLoaded === draft.cart) return cart;
  const loaded = normalizeLines(draft.cartAsLoaded);
  return isSameValue(loaded, cart) ? cart : loaded;
}

/** A buyer is no customer of the store yet, and stays one of the order. */
function normalizeCustomer(customer: unknown): CartFields["selectedCustomer"] {
  const { isCatalogOrderCustomerDraft, isPublicFormDraft } = toFields(customer);
  const known = buildPosDraftCustomer(customer);
  return known && isCatalogOrderCustomerDraft === true
    ? { ...known, isCatalogOrderCustomerDraft, isPublicFormDraft: isPublicFormDraft === true }
    : known;
}

function normalizeIdentity(identity: unknown): SaleIdentity | null {
  const { mark, orderNumber, startedAt, isUnanswered, change } = toFields(identity);
  if (!mark) return null;
  return {
    mark: cutText(mark, 60),
    orderNumber: cutText(orderNumber, 60),
    startedAt: cutText(startedAt, 40),
    ...(isUnanswered === true && { isUnanswered }),
    ...(change ? { change: cutText(change, 60) } : {}),
  };
}

/** An expired quote takes the shipping with it: its price no longer holds. */
function normalizeShipping({ hasShipping, shippingAmount, shippingQuoteSnapshot }: Record<string, unknown>) {
  const quote = normalizeDraftShippingQuote(shippingQuoteSnapshot);
  if (quote && isEnvios99QuoteExpired(quote)) {
    return { hasShipping: false, shippingAmount: "", shippingQuoteSnapshot: null };
  }
  return {
    hasShipping: Boolean(hasShipping),
    shippingAmount: cutText(shippingAmount, 24),
    shippingQuoteSnapshot: quote,
  };
}

function normalizeCreditDetails(details: unknown) {
  const { downPayment, downPaymentMethod, installments, installmentValue, reminderDate, paymentFrequency } =
    toFields(details);
  return {
    downPayment: cutText(downPayment, 32),
    downPaymentMethod: splitPaymentMethods.find((method) => method === downPaymentMethod) ?? "Efectivo",
    installments: cutText(installments, 12) || "1",
    installmentValue: cutText(installmentValue, 32),
    reminderDate: cutText(reminderDate, 32),
    paymentFrequency: cutText(paymentFrequency, 60),
  };
}

function normalizeQuickCustomer(customer: unknown) {
  const { name, phone, document, email, address, neighborhood, city, department } = toFields(customer);
  return {
    name: cutText(name, 160),
    phone: cutText(phone, 60),
    document: cutText(document, 80),
    email: cutText(email, 180),
    address: cutText(address, 240),
    neighborhood: cutText(neighborhood, 120),
    city: cutText(city, 120),
    department: cutText(department, 120),
  };
}

/** Whether there is anything that somebody would miss. */
function holdsContent(draft: CartDraft): boolean {
  return (
    draft.cart.length > 0 ||
    draft.paymentMethod !== "Efectivo" ||
    !hasSameContent(draft.fiadoDetails, emptyCreditDetails) ||
    Object.values(draft.quickCustomer).some((text) => text.trim()) ||
    [
      draft.customerSearch,
      draft.selectedCustomer?.id,
      draft.discountPercent,
      draft.extraProfitAmount,
      draft.loadedDiscountRequestId,
      draft.loadedSavedCartId,
      draft.savedCartName,
      draft.orderNote,
      draft.downPaymentOrderDraft,
      draft.hasShipping,
      draft.shippingAmount,
      draft.cartFreeShippingEnabled,
      draft.cashReceived,
      draft.requiresElectronicInvoice,
      draft.editingLayaway,
    ].some(Boolean)
  );
}

/** The scope tells who sells in which store: "person:store:profile". Without a store or a profile nothing is kept. */
export function getCartDraftStorageKey(scope: string): string {
  return scope && !scope.includes(":none") ? `quorvi-pos-cart-draft-v1:${scope}` : "";
}

/**
 * The draft for this window. After a reload, each window finds its own cart. A new window gets the one that changed
 * last, and so does a window whose cart was charged or emptied in another.
 */
export function loadCartDraft(scope: string): CartDraft | null {
  const own = readDraft(scope, "sessionStorage");
  if (own) return own;
  const newest = readDraft(scope, "localStorage");
  const key = getCartDraftStorageKey(scope);
  // Shown here, it is this window's own, also before anybody touches it.
  if (newest) writeStored(key, readStored(key) ?? "", "sessionStorage");
  return newest;
}

function readDraft(scope: string, area: StorageArea): CartDraft | null {
  const key = getCartDraftStorageKey(scope);
  const stored = readOrRemoveJson(key, area);
  if (typeof stored !== "object" || stored === null) return null;
  const savedAt = cutText(toFields(stored).updatedAt, 40);
  const age = Date.now() - Date.parse(savedAt);
  const draft = normalizeCartDraft(stored);
  const isEnded = area === "sessionStorage" && wasCartEndedSince(scope, draft.identity?.mark ?? "", savedAt);
  if (!(age <= KEPT_FOR_MS) || isEnded) {
    removeStored(key, area);
    return null;
  }
  return holdsContent(draft) ? draft : null;
}

/** Earlier versions kept the drafts of invited devices under another scope. One that is found there moves. */
export function recoverCartDraft(scope: string, formerScope = scope): CartDraft | null {
  const draft = loadCartDraft(scope);
  if (draft || scope === formerScope) return draft;
  const formerDraft = loadCartDraft(formerScope);
  if (!formerDraft) return null;
  saveCartDraft(scope, formerDraft);
  clearCartDraft(formerScope);
  return formerDraft;
}

export function saveCartDraft(scope: string, fields: Partial<CartFields>): void {
  const key = getCartDraftStorageKey(scope);
  if (!key) return;
  const draft = normalizeCartDraft(fields);
  const text = holdsContent(draft)
    ? JSON.stringify({ ...draft, freeShippingDiscount: describeFreeShippingDiscount(draft) })
    : "";
  for (const area of AREAS) {
    if (text) writeStored(key, text, area);
    else removeStored(key, area);
  }
}

function clearCartDraft(scope: string): void {
  const key = getCartDraftStorageKey(scope);
  for (const area of AREAS) if (key) removeStored(key, area);
}
