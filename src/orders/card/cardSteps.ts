/*
 * Works out the next steps that an order's card offers, as icons beside the total and as buttons
 * with words. Both lists are built whole, pairing a condition read from the order and the
 * permissions with an action of the page, and isOffered then drops what doesn't apply. Both rely
 * on isToDispatch, so a change there moves the sending icon together with the buttons for editing
 * and guides.
 */
import { Ban, PackageCheck, Truck } from "lucide-react";
import { isVoid } from "../../core/rules/orderState";
import { getEnvios99GuideNumber, hasEnvios99GuideCreated } from "../../sales/parcel/envios99Guide";
import {
  isEndedByRefund,
  isOrderReadyToDispatch,
  isPaidInVain,
  isPaidParcelUnderway,
  isPaidPickupAwaitingDelivery,
  isPaymentAwaitingStoreConfirmation,
} from "../../sales/records/awaitingOrders";
import { canEditCashOnDeliveryOrder } from "../../sales/records/orderEditGuards";
import { isCashOnDeliveryOrder } from "../../sales/records/orderLabels";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
import { isDeletionAsked, isLeftToAdministrators } from "../cancellation/voidApproval";
import type { OrderPermissions } from "../screen/orderPermissions";
import type { OrderActions } from "./orderActions";
import { awaitsEnvios99Guide, canRequestEnvios99Guide } from "./orderShipment";

interface CardContext {
  permissions: OrderPermissions;
  actions: OrderActions;
}

interface Step extends Pick<MenuEntry, "label"> {
  /** The page can't do it without. */
  run: ((order: OrderListEntry) => unknown) | undefined;
  isShown: boolean;
}

/**
 * Both halves count: an order with status pending_delivery still gets no delivery icon on a page
 * without confirmOrderDelivery.
 */
const isOffered = ({ isShown, run }: Step) => isShown && run !== undefined;

/** The buttons beside the total: where the order goes next, or that it goes nowhere. */
export function listCardIcons(order: OrderListEntry, { permissions, actions }: CardContext) {
  // Besides choosing the label, this brings the delivery icon up for orders whose status isn't
  // pending_delivery. A paid parcel with status shipped gets «Marcar como entregado», while one to
  // be paid at the door gets «Completar entrega» once it is pending_delivery.
  const isPaidBefore = isPaidPickupAwaitingDelivery(order) || isPaidParcelUnderway(order);
  const steps = [
    {
      label: isDeletionAsked(order, permissions) ? "Pedir eliminación" : "Anular pedido",
      icon: Ban,
      // If others have to do it, the menu says so.
      isShown:
        permissions.canManageOrders &&
        !isVoid(order) &&
        !isEndedByRefund(order) &&
        !isLeftToAdministrators(order, permissions),
      run: actions.requestOrderCancellation,
    },
    {
      label: isCashOnDeliveryOrder(order) ? "Enviado a entrega" : "Marcar como enviado",
      icon: Truck,
      isShown: isToDispatch(order),
      run: actions.dispatchOrder,
    },
    {
      label: isPaidBefore ? "Marcar como entregado" : "Completar entrega",
      icon: PackageCheck,
      isShown: order.status === "pending_delivery" || isPaidBefore,
      run: actions.confirmOrderDelivery,
    },
  ];
  return steps.filter(isOffered);
}

interface CardButton extends Step {
  look: "primary" | "secondary" | "link";
  /** Busy while the store's answer to a payment is on its way. */
  decidesPayment?: boolean;
}

/** The buttons with words, at the end of the card. */
export function listCardButtons(order: OrderListEntry, { permissions, actions }: CardContext): CardButton[] {
  const { status } = order;
  // Held in a constant so that the check for undefined still counts inside the arrows below. If
  // the page lacks the action, run stays undefined and both payment buttons fall away.
  const { decidePaidCatalogOrder } = actions;
  const isOnItsWay = isToDispatch(order) || status === "pending_delivery";
  // Excludes two statuses instead of listing the later ones, so shipped and delivered count, and
  // pending_confirmation does too. Joined with isOnItsWay, it leaves out just a pending_shipping
  // order that isn't to be dispatched, and that one gets no «Generar guia».
  const isBeyondShipping = status !== "pending_shipping" && status !== "pending_delivery";
  const buttons: CardButton[] = [
    {
      label: "Confirmar pedido",
      look: "primary",
      decidesPayment: true,
      isShown: isPaymentAwaitingStoreConfirmation(order),
      run: decidePaidCatalogOrder && (() => decidePaidCatalogOrder(order, "confirm")),
    },
    {
      label: "Rechazar y devolver dinero",
      look: "primary",
      decidesPayment: true,
      isShown: isPaidInVain(order),
      run: decidePaidCatalogOrder && (() => decidePaidCatalogOrder(order, "reject")),
    },
    {
      label: "Editar",
      look: "secondary",
      isShown: isOnItsWay && !permissions.canEditOrdersInCart && canEditCashOnDeliveryOrder(order),
      run: actions.startOrderEdit,
    },
    {
      label: "Generar guia",
      look: "primary",
      isShown: (isOnItsWay || isBeyondShipping) && canRequestEnvios99Guide(order),
      run: actions.requestGuideForOrder,
    },
    {
      label: "Guia generada fuera de Quorvi",
      look: "link",
      isShown: isOnItsWay && awaitsEnvios99Guide(order),
      run: actions.markGuideExternal,
    },
    {
      label: "Ver guía 99Envios",
      look: "secondary",
      isShown: isBeyondShipping && getEnvios99GuideNumber(order) !== "" && hasEnvios99GuideCreated(order),
      run: actions.openGuidePrintPrompt,
    },
  ];
  return buttons.filter(isOffered);
}

/**
 * An order that is already pending_delivery is past this step, and a payment the store hasn't
 * answered has to be decided first, so either one rules out sending. Otherwise an order marked as
 * shipped comes back here if it is paid on delivery and has no saleId: it gets «Enviado a
 * entrega».
 */
function isToDispatch(order: OrderListEntry): boolean {
  // Sent off like what is paid, it would never be handed over.
  const isSentUnpaid = order.status === "shipped" && isCashOnDeliveryOrder(order) && !order.saleId;
  return (
    order.status !== "pending_delivery" &&
    !isPaymentAwaitingStoreConfirmation(order) &&
    (isSentUnpaid || isOrderReadyToDispatch(order))
  );
}
