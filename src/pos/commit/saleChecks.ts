import { type Fields, toFields } from "../../core/rules/cloudValues";
import { CASH_ON_DELIVERY_METHOD, MIXED_PAYMENT_METHOD, STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { isCashOnDeliveryMethod } from "../../core/rules/orderState";
import { isAdministratorProfile } from "../../core/rules/permissions";
import { isValidEmail, toLowerText, toText } from "../../core/rules/text";
import { hasRegisteredValue, isGeneralCustomer } from "../../customers/customerList";
import { customOrderShips } from "../../sales/customOrders/customOrderState";
import type { CartLine } from "../../sales/records/cartLine";
import { validateCartPriceEdit } from "../../sales/records/cartLinePrice";
import { getCanceledOrderEditBlockReason, isWorkWithOpenAdvance } from "../../sales/records/orderEditGuards";
import { isRealShippingQuote } from "../../sales/records/orderStatus";
import { describeCollectionMinimum, envios99MinimumDeclaredValue } from "../../shipping/quotes/declaredValue";
import { isAddressDelivery } from "../../shipping/quotes/deliveryTypes";
import { GOODS_CHANGED, isQuotedForOtherGoods } from "../../shipping/quotes/quotedGoods";
import { findDiscountRefusal } from "../cart/discountApproval";
import { findApprovedRequest, isLineAgreed } from "../cart/discounts/discountAgreement";
import { getPendingTransferId } from "../inbox/manualTransfer";
import { readOrderShipping } from "../inbox/orderShipping";
import { isPaidOnReceipt } from "../payment/paymentMethods";
import { isTypingCustomer, mayApproveDiscounts } from "../sale/posDerived";
import type { EditedTransaction, PosDialog } from "../sale/posSaleState";
import type { SaleInCommit } from "../sale/saleInCommit";
import { previewCart } from "../shipping/previewCart";
import { findOpenQuote, getSoldQuote } from "../shipping/soldQuote";
import { findLoadedCatalogOrder, isCatalogCampaignOver } from "./loadedCatalogOrder";

/** Why a sale can't be made, and where that can be mended. */
export interface SaleProblem {
  /** The message; empty if the window that opens says enough. */
  message: string;
  opens?: PosDialog;
}

type SaleCheck = (commit: SaleInCommit) => SaleProblem | string | undefined | false;

/** The first reason counts, in the order in which a cashier can do something about them. */
export function findSaleProblem(commit: SaleInCommit): SaleProblem | undefined {
  for (const check of SALE_CHECKS) {
    const problem = check(commit);
    if (problem) return typeof problem === "string" ? { message: problem } : problem;
  }
  return undefined;
}

const leavesCustomerUnsaved: SaleCheck = ({ sale, shell }) => {
  if (shell.settings.restaurantMode || !isTypingCustomer(sale)) return undefined;
  const who = sale.quickCustomer.name.trim() || "El cliente nuevo";
  return `${who} no está guardado como cliente. Toca Guardar Cliente, o Cancelar para vender sin guardarlo.`;
};

const awaitsBuyersTransfer: SaleCheck = (commit) =>
  getPendingTransferId(findLoadedCatalogOrder(commit) ?? {}) !== "" && {
    message: "Confirma el pago de la transferencia antes de procesar esta venta.",
    opens: "catalog-orders",
  };

/** A transfer to the courier that was booked as cash would be missing in the drawer. */
const lacksGuestsPayment: SaleCheck = ({ sale, shell }) =>
  isPaidOnReceipt(sale.paymentMethod, shell.settings) && { message: "", opens: "guest-payment" };

const splitsPaymentWrongly: SaleCheck = ({ sale, totals: { mixedPayment } }) =>
  sale.paymentMethod === MIXED_PAYMENT_METHOD &&
  !mixedPayment.isValid && {
    message: mixedPayment.validationMessage || "Completa la distribución del pago mixto.",
    opens: "mixed-payment",
  };

/** Names the menu's button, which shows nothing but three dots. */
export const DROP_DOWN_PAYMENT = "Desactiva Pedido con abono en Mas acciones (⋮)";

const paysInAdvanceWrongly: SaleCheck = ({ sale, totals, isMadeToOrder }) => {
  if (!totals.isAdvanceOrder) return undefined;
  // The made-to-order product may have left the cart since.
  if (!isMadeToOrder) return `El abono es para productos por encargo, y el carrito no tiene. ${DROP_DOWN_PAYMENT}.`;
  if (sale.paymentMethod === MIXED_PAYMENT_METHOD) {
    return "El pago mixto aplica al pago completo. Para un pedido con abono selecciona un solo método.";
  }
  // Store credit has a first payment of its own: this one would be recorded nowhere.
  if (sale.paymentMethod === STORE_CREDIT_METHOD) {
    return `El pedido tiene un abono activado. ${DROP_DOWN_PAYMENT} y escribe el abono inicial en los datos del fiado.`;
  }
  return (
    totals.downPayment > totals.cartTotal &&
    `El abono no puede superar el total del pedido. ${DROP_DOWN_PAYMENT} y actívalo con otro valor.`
  );
};

const needsApproval: SaleCheck = ({ sale, shell, totals }) => {
  if (!totals.discountNeedsApproval) return undefined;
  // An approved request becomes a new sale. If a stored one were being corrected, it would be there twice.
  if (sale.editingLayaway) {
    return "Este descuento necesita autorización. Pide a un administrador que edite la operación.";
  }
  // The customer may have left the sale since the discount was chosen.
  return findDiscountRefusal(sale, shell, totals.discountPercent) || { message: "", opens: "discount-approval" };
};

/** Checks the discounts of cart and lines together. A campaign's price is the store's own choice, even below cost. */
export const sellsTooCheap: SaleCheck = ({ sale, shell, totals }) => {
  const request = findApprovedRequest(sale, shell.data.discountRequests);
  const mayApprove = mayApproveDiscounts(shell.settings);
  const getLimit = (line: CartLine) =>
    mayApprove || isLineAgreed(line, request) ? 100 : shell.settings.cashierMaxDiscount;
  return sale.cart
    .filter(({ unitDiscountAmount, promotionCampaignId }) => Number(unitDiscountAmount) > 0 && !promotionCampaignId)
    .map((line) => validateCartPriceEdit(line, line.price, getLimit(line), totals.goodsDiscountPercent))
    .find(Boolean);
};

const lacksInvoiceData: SaleCheck = (commit) => {
  const { customer } = commit;
  const needed = ["id", "name", "phone", "document", "address", "city", "department"];
  const isComplete = isValidEmail(customer?.email) && needed.every((field) => toText(customer?.[field]).trim());
  return (
    isElectronicInvoiceRequested(commit) &&
    !isComplete &&
    "La factura electrónica requiere cliente completo y correo válido."
  );
};

/**
 * Refuses a shipping without an amount. What was promised free stays free, in a changed sale and in a catalog order.
 */
const shipsForNothing: SaleCheck = ({ sale, totals }) => {
  const { hasShipping, editingLayaway: edited, loadedCatalogOrder: ordered, shippingQuoteSnapshot: quote } = sale;
  const isSent = (transaction: Fields | null) => toFields(transaction?.shipping).enabled === true;
  const wasFetched = edited !== null && isWorkWithOpenAdvance(edited) && !customOrderShips(edited);
  const wasSent = (edited?.transactionKind === "order" && !wasFetched) || isSent(edited) || isSent(ordered);
  // The price that the buyer agreed to was for another city.
  const agreed = readOrderShipping(toFields(ordered));
  const isMoved = agreed.amount > 0 && agreed.quote !== null && !quote;
  const isForNothing = hasShipping && totals.shippingTotal <= 0 && (!wasSent || isMoved);
  return isForNothing && "El envío esta marcado; ingresa el valor del envío.";
};

/** Goods that came into the cart after its quote would travel at the old price, and the store would pay the rest. */
const outgrowsQuote: SaleCheck = (commit) =>
  commit.sale.hasShipping &&
  isQuotedForOtherGoods(findOpenQuote(commit), commit.sale.cart) &&
  canBeQuoted(commit) && { message: GOODS_CHANGED, opens: "shipping-quote" };

/**
 * Whether the carriers can give another price now. Otherwise the parcel keeps its quote, and the page of orders checks that before
 * it makes the guide. An order can't be sold another way: it may have become too cheap to be quoted.
 */
function canBeQuoted({ sale, shell }: SaleInCommit): boolean {
  const { isOnline, envios99Enabled, isEnvios99Connected } = shell.settings;
  const isTooCheap =
    sale.editingLayaway !== null &&
    sale.paymentMethod === CASH_ON_DELIVERY_METHOD &&
    previewCart(sale, shell).total < envios99MinimumDeclaredValue;
  const isRefused = sale.unquotedCart === sale.cart;
  return isOnline && envios99Enabled && isEnvios99Connected && !isTooCheap && !isRefused;
}

/**
 * Refuses an amount that is too small for the carrier to collect: the shipping was quoted for a dearer cart, or before
 * an advance. An order that is changed stays as it was agreed: its guide is checked when somebody asks for it.
 */
const leavesTooLittleToCollect: SaleCheck = (commit) => {
  const { sale, totals } = commit;
  const { AplicaContrapago: isCollected } = toFields(toFields(getSoldQuote(commit)).quoteRequest);
  const owed = totals.balanceAfterDownPayment;
  const isTooLittle = owed > 0 && owed < envios99MinimumDeclaredValue;
  if (!sale.hasShipping || sale.editingLayaway || !isCollected || !isTooLittle) return undefined;
  const what = totals.downPayment ? "Tras el abono, el saldo tiene" : "Tu carrito tiene";
  return { message: describeCollectionMinimum(what), opens: "shipping-quote" };
};

const lacksCustomer: SaleCheck = (commit) => {
  const { sale, shell, customer } = commit;
  // An order that is changed stays with its customer, however little is known of them.
  if (sale.editingLayaway?.transactionKind === "order") return undefined;
  const isShipped = sale.hasShipping && isRealShippingQuote(sale.shippingQuoteSnapshot);
  if (!isShipped && sale.paymentMethod !== CASH_ON_DELIVERY_METHOD) return undefined;
  if (!customer?.id || isGeneralCustomer(customer)) {
    return sale.hasShipping
      ? "Para procesar una venta con envío debes seleccionar o crear un cliente real."
      : "Contra entrega requiere un cliente registrado.";
  }
  if (!hasRegisteredValue(customer.phone)) {
    return {
      message: "El cliente debe tener telefono para pedidos contra entrega y envíos.",
      // The catalog doesn't ask its buyers for it: whoever sells writes it down here.
      ...(customer.isCatalogOrderCustomerDraft === true && { opens: "client-edit" }),
    };
  }
  if (!isShipped) return undefined;
  const address = customer.address || customer.shippingAddress;
  const lacksPlace = shell.settings.requireCustomerForShipping && !(customer.city && address);
  return (
    (lacksPlace || (!address && goesToCustomer(sale.shippingQuoteSnapshot))) &&
    "El cliente debe tener ciudad y direccion para pedidos con envío."
  );
};

/**
 * Whether the parcel needs the customer's address: without one it would be charged, and get no guide. Another address
 * can be typed when its price is asked.
 */
function goesToCustomer(quote: object | null): boolean {
  const { quoteRequest } = toFields(quote);
  return isAddressDelivery(quote, quoteRequest) && !toFields(quoteRequest).destinoAddress;
}

/** Why what is being changed can't become store credit; empty for what is that already, and for a new sale. */
export function findLendingProblem(edited: EditedTransaction | null): string {
  if (edited?.transactionKind === "order") {
    return "No se puede convertir un pedido existente en fiado desde esta edicion.";
  }
  return edited?.transactionKind === "sale" ? "Elimina esta venta y regístrala de nuevo como fiado." : "";
}

/** Said to whoever asks carriers while work with an advance is changed. */
export const QUOTED_IN_ORDERS_MESSAGE =
  "Guarda primero el cambio: el envío de un pedido con abono se cotiza en Pedidos, con el saldo que queda.";

const editsWrongly: SaleCheck = ({ sale, shell, totals }) => {
  const edited = sale.editingLayaway;
  if (!edited) return undefined;
  const { transactionKind: kind } = edited;
  const editedOrder = kind === "sale" ? edited.adminOrderEditSource : edited;
  if (editedOrder && !isAdministratorProfile(shell.settings.selectedProfile)) {
    return "Solo un administrador puede procesar la edicion completa de un pedido.";
  }
  const canceledReason = kind === "layaway" ? "" : getCanceledOrderEditBlockReason(toFields(editedOrder));
  if (canceledReason) return canceledReason;
  if (totals.isAdvanceOrder) {
    return `Pedido con abono solo aplica para pedidos nuevos por encargo. ${DROP_DOWN_PAYMENT}.`;
  }
  if (kind === "order" && isWorkWithOpenAdvance(edited)) {
    // Each payment for it is in an account already, and a carrier's price depends on what is left to collect.
    if (sale.hasShipping && sale.shippingQuoteSnapshot) return QUOTED_IN_ORDERS_MESSAGE;
    const stored = toText(edited.paymentMethod) || "Efectivo";
    return sale.paymentMethod !== stored && `El pedido ya tiene un abono: conserva su método de pago, ${stored}.`;
  }
  const isCredit = sale.paymentMethod === STORE_CREDIT_METHOD;
  const lendingProblem = findLendingProblem(edited);
  if (isCredit && lendingProblem) return lendingProblem;
  if (kind === "order" && !isCashOnDeliveryMethod(sale.paymentMethod)) {
    // The order would be sent off like a paid one otherwise, without taking its stock, and never become a sale.
    return "El pedido debe conservar el método Contra entrega: su venta se registra al entregarlo.";
  }
  if (kind === "layaway") {
    return !isCredit && "El pedido debe conservar el método Fiado para proteger sus abonos y saldo.";
  }
  if (toLowerText(edited.paymentMethod).includes("fiado") || edited.layawayId) {
    return "No se puede convertir o editar fiados desde el carrito sin conciliacion de cartera.";
  }
  return (
    sale.paymentMethod === CASH_ON_DELIVERY_METHOD &&
    !isCashOnDeliveryMethod(edited.paymentMethod) &&
    "No se puede convertir una venta contabilizada en contra entrega desde esta edicion."
  );
};

const SALE_CHECKS: SaleCheck[] = [
  leavesCustomerUnsaved,
  (commit) => isCatalogCampaignOver(commit) && "Campaña no disponible",
  awaitsBuyersTransfer,
  lacksGuestsPayment,
  splitsPaymentWrongly,
  paysInAdvanceWrongly,
  needsApproval,
  sellsTooCheap,
  lacksInvoiceData,
  shipsForNothing,
  ({ totals }) => totals.shippingError,
  outgrowsQuote,
  leavesTooLittleToCollect,
  lacksCustomer,
  editsWrongly,
];

export const VOIDED_SALE_MESSAGE = "La venta vinculada esta anulada o eliminada.";

/** Whether the sale gets an electronic invoice. It takes both the store's setting and the choice for this sale. */
export function isElectronicInvoiceRequested({ sale, shell }: Pick<SaleInCommit, "sale" | "shell">): boolean {
  return (
    shell.settings.electronicInvoiceEnabled && shell.settings.invoiceProvider !== "" && sale.requiresElectronicInvoice
  );
}

/** Warns that the carrier takes its price out of what it collects, unless that was added to the amount to collect. */
export function getCollectionWarning({ sale }: Pick<SaleInCommit, "sale">): string {
  const quote = toFields(sale.shippingQuoteSnapshot);
  const isDeducted =
    toLowerText(quote.provider) === "99envios" &&
    (quote.shippingChargeMode ?? toFields(quote.quoteRequest).shippingChargeMode) !== "included_in_cod";
  return sale.paymentMethod === CASH_ON_DELIVERY_METHOD && isDeducted
    ? "Contra entrega permitido: como no sumaste el envio al valor declarado, 99Envios puede descontar el costo del envio del recaudo de productos."
    : "";
}
