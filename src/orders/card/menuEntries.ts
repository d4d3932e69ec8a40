/*
 * Builds the menu of an order from groups of offers, each pairing a label and a condition with an
 * action of the page. listOrderMenuEntries hands the order and one context to the group functions,
 * flattens what they give back, drops offers that don't apply or that the page can't carry out,
 * and wraps the others so that opening an entry passes the order on. A task under way disables its
 * entry instead of hiding it.
 */
import {
  Ban,
  CircleCheck,
  CircleX,
  ClipboardList,
  Eye,
  FileText,
  FileX,
  HandCoins,
  Pencil,
  Printer,
  ReceiptText,
  RefreshCw,
  Share2,
  Truck,
  Undo2,
} from "lucide-react";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { hasCustomOrderBalanceDue, isOnStoreCredit, isVoid } from "../../core/rules/orderState";
import { toText } from "../../core/rules/text";
import { buildWhatsAppChatLink } from "../../core/rules/whatsApp";
import type { CustomerRecord } from "../../customers/customerRecord";
import {
  getEnvios99GuideNumber,
  hasEnvios99GuideCreated,
  isEnvios99GuideAlreadyPrinted,
  isEnvios99GuideJobPending,
} from "../../sales/parcel/envios99Guide";
import { isEndedByRefund } from "../../sales/records/awaitingOrders";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { getShippingManagementBlockReason } from "../../shipping/quotes/shippingManagement";
import { WhatsAppLogoIcon } from "../../ui/feedback/WhatsAppLogoIcon";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
import { openWithoutReferrer } from "../../ui/openInNewWindow";
import { isDeletionAsked, isEarlierSale, isLeftToAdministrators } from "../cancellation/voidApproval";
import { isPublicFormOrder } from "../formOrders";
import type { OrderPermissions } from "../screen/orderPermissions";
import type { OrderPlace } from "../screen/ordersPageState";
import type { BuyerPaymentDecision, OrderActions, RunningOrderTasks } from "./orderActions";

/** What an open menu needs to know besides its order. Closed ones do without. */
export interface OpenOrderMenu {
  customers: readonly CustomerRecord[];
  /**
   * Tasks are matched by order id: «Anular registro de guía» is disabled if guideReset equals the
   * id of the menu's order, and another id leaves it free.
   */
  running: RunningOrderTasks;
  /** Keys of the guides printed since the page was opened. */
  printedGuides: readonly string[];
  /** Whether there is something of it that the cart can take. */
  hasEditTransaction: (order: OrderListEntry) => boolean;
}

export interface OrderMenuContext extends OpenOrderMenu {
  place: OrderPlace;
  permissions: OrderPermissions;
  actions: OrderActions;
}

/** Offered when its condition holds and the page can do it. */
interface Offer extends Pick<MenuEntry, "label" | "description" | "icon" | "isDisabled"> {
  /**
   * Left out, it counts as true. The receipt's entry has none and so depends on its action alone.
   */
  isShown?: boolean;
  /**
   * Undefined drops the offer even when its condition holds, so a group can list an action without
   * first checking that the page has it.
   */
  run: ((order: OrderListEntry) => unknown) | undefined;
}

/** All that can be done with an order now, in the order of its menu. */
export function listOrderMenuEntries(order: OrderListEntry, context: OrderMenuContext): MenuEntry[] {
  const { place, actions } = context;
  // The order of the groups, and of the offers inside them, is the order of the menu, as nothing
  // sorts them afterwards.
  const offers: Offer[][] = [
    [{ label: "Ver detalle", icon: Eye, isShown: place !== "detail", run: actions.openOrderDetail }],
    listPaymentDecisions(order, context),
    listOrderChanges(order, context),
    listCustomerMatters(order, context),
    listGuideMatters(order, context),
  ];
  // Filters and converts in one pass: an empty array removes an offer and an array of one keeps
  // it. isShown and run are taken out so that they don't end up in the entry. void discards what
  // the action returns, so a promise isn't awaited here.
  return offers.flatMap((group) =>
    group.flatMap(({ isShown = true, run, ...entry }) =>
      isShown && run ? [{ ...entry, open: () => void run(order) }] : [],
    ),
  );
}

function listPaymentDecisions(order: OrderListEntry, { actions, running }: OrderMenuContext): Offer[] {
  const { decideCatalogTransfer, decidePaidCatalogOrder } = actions;
  // One flag covers the three answers to a transfer and the refund, so that no second decision
  // starts from this menu while one is running for the same order.
  const isDisabled = running.buyerPayment === order.id;
  // The part that the three transfer entries share; they differ in label, icon and decision.
  // Without decideCatalogTransfer run is undefined and all three fall away together.
  const decideTransfer = (decision: BuyerPaymentDecision) => ({
    isShown: isTransferToDecide(order),
    isDisabled,
    run: decideCatalogTransfer && (() => decideCatalogTransfer(order, decision)),
  });
  return [
    { label: "Confirmar pago", icon: CircleCheck, ...decideTransfer("confirm") },
    { label: "Rechazar", icon: CircleX, ...decideTransfer("reject") },
    { label: "Cancelar", icon: Ban, ...decideTransfer("cancel") },
    {
      label: "Rechazar y devolver dinero",
      icon: Undo2,
      isShown: isEndedByRefund(order),
      isDisabled,
      run: decidePaidCatalogOrder && (() => decidePaidCatalogOrder(order, "reject")),
    },
  ];
}

/** The buyer says to have sent the money, and the store looks into its account. */
function isTransferToDecide({ catalogPayment, paymentStatus }: Fields): boolean {
  const { provider, sessionId } = toFields(catalogPayment);
  // All three have to hold. A transfer that awaits the money but has an empty sessionId gives the
  // store nothing to decide here.
  return provider === "transfer" && paymentStatus === "awaiting_manual_transfer" && Boolean(sessionId);
}

function listOrderChanges(order: OrderListEntry, context: OrderMenuContext): Offer[] {
  const { actions, permissions, running, hasEditTransaction } = context;
  // A void order offers neither shipping nor cancelling. One that is ended by a refund loses
  // «Anular» as well, because its way out is «Rechazar y devolver dinero» among the payment
  // decisions, which returns the money too.
  const isCancelled = isVoid(order);
  // When cancelling is left to the administrators, «Anular» stays here with a note, while the icon
  // on the card is hidden. A change to that rule has to keep the two in step, or the card would
  // point nowhere.
  return [
    {
      label: "Editar",
      icon: Pencil,
      isShown: permissions.canEditOrdersInCart && hasEditTransaction(order),
      run: actions.startOrderEdit,
    },
    {
      label: "Pedir edición",
      icon: Pencil,
      isShown: mayAskForEdit(order, context),
      run: actions.requestSaleEdit,
    },
    {
      label: "Actualizar valores de Mercado Libre",
      icon: RefreshCw,
      isShown: permissions.canViewOrderProfit && toFields(order.marketplace).provider === "mercadolibre",
      isDisabled: running.marketplaceRefresh === order.id,
      run: actions.refreshMarketplaceOrder,
    },
    {
      label: "Gestionar envío",
      icon: Truck,
      isShown: !isCancelled && getShippingManagementBlockReason(order) === "",
      run: actions.openOrderShippingPanel,
    },
    {
      label: isDeletionAsked(order, permissions) ? "Pedir eliminación" : "Anular",
      description: isLeftToAdministrators(order, permissions) ? "Pídelo a un administrador" : undefined,
      icon: Ban,
      isShown: permissions.canManageOrders && !isCancelled && !isEndedByRefund(order),
      run: actions.requestOrderCancellation,
    },
  ];
}

/** Whether the administrators can let this person change a sale. Store credit they change themselves. */
export const mayAskForEdit = (
  order: OrderListEntry,
  { actions, hasEditTransaction }: Pick<OrderMenuContext, "actions" | "hasEditTransaction">,
): boolean =>
  actions.requestSaleEdit !== undefined && isEarlierSale(order) && !isOnStoreCredit(order) && hasEditTransaction(order);

function listCustomerMatters(order: OrderListEntry, { actions, customers }: OrderMenuContext): Offer[] {
  // Built once, so that the condition and the click use the same address. An empty string stands
  // for no chat and hides the entry.
  const chatLink = buildWhatsAppChatLink(order, customers);
  return [
    { label: "Enviar comprobante de compra", icon: ReceiptText, run: actions.copyPurchaseReceipt },
    {
      label: "Ir a WhatsApp",
      icon: WhatsAppLogoIcon,
      isShown: chatLink !== "",
      // Needs no action from the page, so this entry depends on the link alone and appears even
      // where the page can do nothing else.
      run: () => openWithoutReferrer(chatLink),
    },
    {
      label: "Ver formulario",
      icon: ClipboardList,
      isShown: isPublicFormOrder(order),
      run: actions.openFormAnswers,
    },
    {
      label: "Abonar",
      icon: HandCoins,
      isShown: hasCustomOrderBalanceDue(order),
      run: actions.openMadeToOrderPayment,
    },
  ];
}

function listGuideMatters(order: OrderListEntry, { actions, running, printedGuides }: OrderMenuContext): Offer[] {
  const { id, status } = order;
  // The number decides whether a guide can be sent, seen or marked. Voiding its record asks
  // hasEnvios99GuideCreated instead, so the entries don't have to appear together.
  const hasNumber = getEnvios99GuideNumber(order) !== "";
  // Ends just the voiding of the guide's record: a delivered order with guide 77 can still have it
  // sent and seen.
  const isOver = isVoid(order) || ["delivered", "contabilizado"].includes(toText(status));
  // While a guide is still being made, voiding its record is disabled even if no reset is running
  // for the order.
  const isRequested = isEnvios99GuideJobPending(toFields(getEnvios99Shipment(order)));
  // A guide may count as printed through printedGuides alone: with 77 in that list, the order gets
  // «Marcar como pendiente de imprimir» although it has no guidePrintedAt of its own.
  return [
    {
      label: running.guideImage === id ? "Preparando guia..." : "Enviar guia",
      icon: Share2,
      isShown: hasNumber,
      // One picture at a time on the whole page.
      isDisabled: Boolean(running.guideImage),
      run: actions.shareOrderGuideImage,
    },
    { label: "Ver guía", icon: FileText, isShown: hasNumber, run: actions.openGuidePrintPrompt },
    {
      label: "Anular registro de guía",
      icon: FileX,
      isShown: hasEnvios99GuideCreated(order) && !isOver,
      isDisabled: running.guideReset === id || isRequested,
      run: actions.voidMissingGuideRecord,
    },
    {
      label: running.printMark === id ? "Marcando..." : "Marcar como pendiente de imprimir",
      icon: Printer,
      isShown: hasNumber && isEnvios99GuideAlreadyPrinted(order, printedGuides),
      isDisabled: running.printMark === id,
      run: actions.markGuidePending,
    },
  ];
}
