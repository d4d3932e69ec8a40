import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { CASH_ON_DELIVERY_METHOD, STORE_CREDIT_METHOD } from "../../../core/rules/methodNames";
import { isCashOnDeliveryMethod, isVoid } from "../../../core/rules/orderState";
import { readAmount, roundAmount, toAmount } from "../../../core/rules/recordAmounts";
import type { StoreRow } from "../../../core/rules/storeRow";
import { asArray, firstText, toText } from "../../../core/rules/text";
import { isGeneralCustomer } from "../../../customers/customerList";
import type { CustomerRecord } from "../../../customers/customerRecord";
import { hasUnsentChange } from "../../../local-first/recordStamps";
import { customOrderShips } from "../../../sales/customOrders/customOrderState";
import { toSplitPaymentDraftRows } from "../../../sales/records/mixedPayment";
import {
  getCanceledOrderEditBlockReason,
  getOpenOrderEditBlockReason,
  isWorkWithOpenAdvance,
} from "../../../sales/records/orderEditGuards";
import { normalizeSaleItems } from "../../../sales/records/saleItems";
import { clearPosCart } from "../../cart/clearPosCart";
import { LONGEST_ORDER_NOTE } from "../../cart/notes/orderNote";
import { relinkLinesToInventory } from "../../cart/relinkedLines";
import { replaceCart } from "../../cart/replaceCart";
import { getEditedOrderId, getSellableInventory, getTransferredAccountId } from "../../sale/editedTransaction";
import {
  type CartFields,
  type CreditDetails,
  clearedCart,
  type EditedTransaction,
  type PosStores,
} from "../../sale/posSaleState";
import type { PosData } from "../../sale/posShell";
import { VOIDED_SALE_MESSAGE } from "../saleChecks";
import { UNSENT_EDIT_MESSAGES } from "../saleRoute";
import { getStoredDiscountPercent, isShippingGivenBack } from "./cashOnDeliveryEditForm";
import { leaveToOperation } from "./restaurantBills";

type EditedKind = EditedTransaction["transactionKind"];

const LOADED_MESSAGES: Record<EditedKind, string> = {
  sale: "Venta cargada para editar. Al procesar se actualizara la original.",
  order: "Pedido cargado para editar. Al procesar se actualizara el pedido original.",
  layaway: "Fiado cargado para editar. Se conservarán sus abonos y número de pedido.",
};

interface EditRequest {
  message?: string;
  /** Called when somebody keeps the present cart instead. */
  cancel?: () => void;
}

/**
 * Puts a sale, an order or store credit back into the cart. Charging the cart then changes that record, and makes no other.
 * Nothing is written until then.
 */
export function loadTransactionForEdit(
  stores: PosStores,
  transaction: StoreRow,
  { message, cancel }: EditRequest = {},
): void {
  const { data, settings, actions } = stores.shell.getState();
  const text = "Las cuentas y comandas de restaurante se corrigen desde Operación para conservar pagos y existencias.";
  if (leaveToOperation(stores, transaction, text)) return;
  const transactionKind = getEditedKind(transaction);
  const reason = findLoadingProblem(transaction, { transactionKind, isOnline: settings.isOnline });
  if (reason) {
    actions.showNotification(reason, "error");
    return;
  }
  const load = () => {
    clearPosCart(stores, {
      ...readCartFields(transaction, transactionKind, data),
      isProductSearchOpen: false,
      isCreditApplied: transactionKind === "layaway",
    });
    actions.showNotification(message ?? LOADED_MESSAGES[transactionKind]);
  };
  replaceCart(stores, load, cancel);
}

function getEditedKind({ transactionKind, sourceType }: Fields): EditedKind {
  if (transactionKind === "layaway") return "layaway";
  return transactionKind === "order" || sourceType === "order" ? "order" : "sale";
}

/**
 * Why the transaction can't be loaded. A voided one has returned its stock, and an unsent one has taken none in the
 * cloud. Without a network nobody could charge the changed cart, and the next customer is waiting.
 */
function findLoadingProblem(
  transaction: StoreRow,
  { transactionKind, isOnline }: { transactionKind: EditedKind; isOnline: boolean },
): string {
  if (transactionKind === "sale" && isVoid(transaction)) return VOIDED_SALE_MESSAGE;
  return (
    (transactionKind === "order"
      ? getOpenOrderEditBlockReason(transaction)
      : getCanceledOrderEditBlockReason(transaction)) ||
    (hasUnsentChange(transaction) || !isOnline ? UNSENT_EDIT_MESSAGES[transactionKind] : "")
  );
}

function readCartFields(transaction: StoreRow, transactionKind: EditedKind, data: PosData): Partial<CartFields> {
  const isCredit = transactionKind === "layaway";
  const layaway = toFields(transaction.layawaySnapshot ?? (isCredit ? transaction : null));
  const editingLayaway = { ...transaction, transactionKind, ...(isCredit && { layawaySnapshot: layaway }) };
  const inventory = getSellableInventory({ ...clearedCart, editingLayaway }, data);
  // Store credit has its note in its order, which would lose it with the change.
  const creditOrder = isCredit ? data.orders.find(({ id }) => id === getEditedOrderId(editingLayaway)) : undefined;
  const note = firstText(transaction.orderNote, transaction.note, creditOrder?.orderNote, creditOrder?.note);
  const cart = relinkLinesToInventory(normalizeSaleItems(transaction.items), inventory);
  return {
    cart,
    // What was agreed on stays, and nobody is asked about campaigns again: another size costs what the first one did.
    cartCampaignDecision: cart.some(({ promotionCampaignId }) => promotionCampaignId) ? "apply" : "skip",
    selectedCustomer: findCustomer(transaction, layaway, data.activeCustomers),
    orderNote: note.slice(0, LONGEST_ORDER_NOTE),
    ...readPayment(transaction, transactionKind),
    discountPercent: getStoredDiscountPercent(transaction),
    extraProfitAmount: roundAmount(transaction.extraProfitAmount),
    ...readShipping(transaction, transactionKind),
    ...(isCredit && { fiadoDetails: readCreditDetails(layaway) }),
    editingLayaway,
  };
}

function findCustomer(
  transaction: Fields,
  layaway: Fields,
  customers: readonly CustomerRecord[],
): CustomerRecord | null {
  const customerId = firstText(transaction.customerId, layaway.customerId);
  const snapshot = (transaction.customerSnapshot || layaway.customerSnapshot) as CustomerRecord | null | undefined;
  const customer = snapshot ?? customers.find(({ id }) => id === customerId) ?? null;
  // The general customer is nobody in particular, as in every new sale.
  return isGeneralCustomer(customer) ? null : customer;
}

/** An order without an advance is paid at the door, also where an older version let somebody choose another way. */
const PAYMENT_METHODS: Record<EditedKind, (stored: string) => string> = {
  sale: (stored) => stored || "Efectivo",
  order: (stored) => (isCashOnDeliveryMethod(stored) ? stored : CASH_ON_DELIVERY_METHOD),
  layaway: () => STORE_CREDIT_METHOD,
};

function readPayment(transaction: Fields, transactionKind: EditedKind): Partial<CartFields> {
  const kind = isWorkWithOpenAdvance(transaction) ? "sale" : transactionKind;
  return {
    paymentMethod: PAYMENT_METHODS[kind](toText(transaction.paymentMethod)),
    paymentBreakdown: toSplitPaymentDraftRows(asArray(transaction.paymentBreakdown)),
    financeWalletId: getTransferredAccountId(transaction),
  };
}

function readShipping(transaction: Fields, transactionKind: EditedKind): Partial<CartFields> {
  const { enabled, amount, quoteSnapshot, envios99 } = toFields(transaction.shipping);
  const shippingAmount = Number(amount) || 0;
  const isFetched = isWorkWithOpenAdvance(transaction) && !customOrderShips(transaction);
  return {
    hasShipping: (transactionKind === "order" && !isFetched) || Boolean(enabled) || shippingAmount > 0,
    shippingAmount: shippingAmount ? String(shippingAmount) : "",
    cartFreeShippingEnabled: isSentForNothing(transaction, shippingAmount),
    shippingQuoteSnapshot: (quoteSnapshot || envios99 || null) as object | null,
  };
}

/** The share of the goods that earlier versions could leave to pay: they rounded the percentage for the shipping. */
const ROUNDED_SHARE = 0.000_001;

/**
 * Whether the store has paid the shipping. Where a smaller discount was typed in the end, the buyer has paid for it, and
 * doesn't get that back because something else about the sale is changed.
 */
function isSentForNothing(transaction: Fields, shippingAmount: number): boolean {
  const { freeShippingAdjustment, discountAmount } = transaction;
  if (toFields(freeShippingAdjustment).source !== "order") return isShippingGivenBack(transaction, shippingAmount);
  const subtotal = toAmount(transaction.subtotal);
  const givenBack = readAmount(discountAmount) ?? subtotal;
  return givenBack >= Math.min(shippingAmount, subtotal) - subtotal * ROUNDED_SHARE;
}

/** The credit's terms in the form in which they are typed. */
function readCreditDetails(layaway: Fields): CreditDetails {
  const toAmountText = (amount: unknown, least = 0) => String(Math.max(least, Number(amount) || 0));
  return {
    downPayment: toAmountText(layaway.downPayment),
    downPaymentMethod: "Efectivo",
    installments: toAmountText(layaway.installments, 1),
    installmentValue: toAmountText(layaway.installmentValue),
    reminderDate: firstText(layaway.dueDate, layaway.nextDueDate),
    paymentFrequency: toText(layaway.paymentFrequency),
  };
}
