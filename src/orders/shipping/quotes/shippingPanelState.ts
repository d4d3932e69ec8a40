import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import type { StoreRow } from "../../../core/rules/storeRow";
import { toText } from "../../../core/rules/text";
import { hasEnvios99GuideCreated } from "../../../sales/parcel/envios99Guide";
import { getStatedValue } from "../../../shipping/quotes/declaredValue";
import { noOffices } from "../../../shipping/quotes/officePickup";
import { applyCurrentCustomerToOrder } from "../../../shipping/quotes/orderCustomer";
import {
  buildEnvios99QuoteForm,
  type Envios99QuoteForm,
  getNoticeAfterChange,
  isQuoteInvalidatingField,
  readdressQuoteForm,
  unlockQuoteFormDestination,
} from "../../../shipping/quotes/quoteForm";
import { getShippingManagementBlockReason } from "../../../shipping/quotes/shippingManagement";
import { reportShippingEvent } from "../reportShippingEvent";
import type { OrderShippingPanelState, ShippingDesk } from "../shippingDesk";
import { requireNetwork } from "../shippingViews";

/** The order with its customer as the store knows them now. */
export const withCurrentCustomer = ({ shell }: ShippingDesk, order: StoreRow): StoreRow =>
  applyCurrentCustomerToOrder(order, shell.getState().data.customers);

/** Lets somebody quote an order's parcel. One that has a guide only shows it. */
export function openOrderShippingPanel(desk: ShippingDesk, given: StoreRow): void {
  if (!requireNetwork(desk)) return;
  const { state, shell } = desk;
  const { settings, actions } = shell.getState();
  const isGuideLocked = hasEnvios99GuideCreated(given);
  // A parcel that is on its way goes where it was sent.
  const order = isGuideLocked ? given : withCurrentCustomer(desk, given);
  const blockReason = isGuideLocked ? "" : getShippingManagementBlockReason(order);
  if (blockReason) {
    actions.showNotification(blockReason, "error");
    return;
  }
  if (!isGuideLocked && !settings.isEnvios99Connected) {
    state.setState({ isConnectAccountOpen: true });
    return;
  }
  state.setState({
    panel: {
      order,
      originalOrder: null,
      includeShippingCharge: false,
      isGuideLocked,
      form: buildEnvios99QuoteForm(order, settings.shippingOrigin),
      result: null,
      guideSnapshot: null,
      quoteSnapshot: getEnvios99Shipment(order) ?? null,
      officePickupState: noOffices,
      errorMessage: "",
    },
  });
}

export function closeOrderShippingPanel({ state }: ShippingDesk): void {
  if (!state.getState().isPanelBusy) state.setState({ panel: null });
}

/** Changes what the panel shows of an order, unless it was closed since, or a guide has come in between. */
export function updatePanel({ state }: ShippingDesk, orderId: string, change: Partial<OrderShippingPanelState>): void {
  state.setState(({ panel }) =>
    panel && panel.order.id === orderId && !panel.isGuideLocked ? { panel: { ...panel, ...change } } : {},
  );
}

/**
 * Shows an order as it was saved. The destination in the form follows, since the customer may have been corrected while
 * the panel was open: their former address would look like one that somebody typed.
 */
export function showSavedOrder(
  desk: ShippingDesk,
  saved: StoreRow,
  change: Partial<OrderShippingPanelState> = {},
): void {
  const { panel } = desk.state.getState();
  if (!panel) return;
  const order = withCurrentCustomer(desk, saved);
  const form = readdressQuoteForm(change.form ?? panel.form, order);
  updatePanel(desk, saved.id, { ...change, order, form, originalOrder: null, includeShippingCharge: false });
}

/** Takes back a chosen offer, and the price that it added to the order. */
const dropQuote = ({ order, originalOrder }: OrderShippingPanelState) => ({
  order: originalOrder ?? order,
  originalOrder: null,
  includeShippingCharge: false,
  result: null,
  quoteSnapshot: null,
  guideSnapshot: null,
  officePickupState: noOffices,
  errorMessage: "",
});

/** A quote holds for what it was asked for: another weight, or another city, needs a new one. */
export function changeOrderShippingField<Field extends keyof Envios99QuoteForm>(
  desk: ShippingDesk,
  field: Field,
  value: Envios99QuoteForm[Field],
): void {
  const { panel } = desk.state.getState();
  if (!panel || panel.form[field] === value) return;
  const form = { ...panel.form, [field]: value };
  if (field === "aplicaContrapago") form.valorDeclarado = declareForCollection(panel, Boolean(value));
  const isQuoted = panel.quoteSnapshot !== null || panel.result !== null;
  const isOutdated = isQuoted && isQuoteInvalidatingField(field);
  const errorMessage = getNoticeAfterChange(panel.errorMessage, isOutdated);
  updatePanel(
    desk,
    panel.order.id,
    isOutdated
      ? { ...dropQuote(panel), form: { ...form, officePickup: null }, errorMessage }
      : { form, guideSnapshot: null, errorMessage },
  );
}

/** After an advance, a carrier collects less than the goods are worth, but insures all of it. A typed value stays. */
function declareForCollection({ order, form }: OrderShippingPanelState, isCollected: boolean): string {
  const declare = (collected: boolean) => String(getStatedValue(order, undefined, collected));
  return form.valorDeclarado === declare(!isCollected) ? declare(isCollected) : form.valorDeclarado;
}

/** Begins anew, also for another destination than the customer's. */
export function clearOrderShippingQuote(desk: ShippingDesk): void {
  const { panel, isPanelBusy } = desk.state.getState();
  if (!panel || isPanelBusy) return;
  const form = { ...unlockQuoteFormDestination(panel.form), officePickup: null };
  updatePanel(desk, panel.order.id, { ...dropQuote(panel), form });
}

/** Each step of a guide changes at least one of these. */
const GUIDE_FIELDS = [
  ...["guideJobId", "generationAttempt", "generationStatus", "requiresProviderCheck"],
  ...["status", "guideNumber", "providerRef"],
];

/** A guide that was asked for elsewhere, or came late, fixes what can still be changed here. */
export function followListedOrder(desk: ShippingDesk, listed: StoreRow): void {
  const { panel } = desk.state.getState();
  const shipment = getEnvios99Shipment(listed);
  const isRequested = Boolean(shipment?.guideJobId) || hasEnvios99GuideCreated(listed);
  if (!panel || !shipment || !isRequested || panel.order.updatedAt === listed.updatedAt) return;
  // What is being chosen after a failed guide stays when something else changes in the order.
  const known = toFields(getEnvios99Shipment(panel.order));
  if (GUIDE_FIELDS.every((field) => shipment[field] === known[field])) return;
  showGuideInPanel(desk, listed, shipment);
}

/** The panel, where it shows this order, follows what became of its guide. */
export function showGuideInPanel({ state }: ShippingDesk, order: StoreRow, shipment: Fields): void {
  const { panel } = state.getState();
  if (panel?.order.id !== order.id) return;
  const snapshot = getEnvios99Shipment(order) ?? shipment;
  state.setState({
    panel: {
      ...panel,
      order: { ...panel.order, ...order },
      originalOrder: null,
      includeShippingCharge: false,
      quoteSnapshot: snapshot,
      guideSnapshot: snapshot,
      isGuideLocked: hasEnvios99GuideCreated(order),
      errorMessage: "",
    },
  });
}

interface PanelTask {
  /** Shown where an error says nothing itself. */
  failure: string;
  /** The event to report to the people who look after the parcels. */
  failedStatus?: "quote_failed" | "quote_save_failed";
  run: (panel: OrderShippingPanelState) => Promise<void>;
}

/** Runs one task at a time, and shows its failure. */
export async function runPanelTask(desk: ShippingDesk, { failure, failedStatus, run }: PanelTask): Promise<void> {
  const { panel, isPanelBusy } = desk.state.getState();
  if (!panel || isPanelBusy) return;
  desk.state.setState({ isPanelBusy: true });
  updatePanel(desk, panel.order.id, { errorMessage: "" });
  try {
    await run(panel);
  } catch (error) {
    if (failedStatus) reportShippingEvent(desk, "shipping_quote_failed", panel.order, failedStatus);
    refuseInPanel(desk, panel.order.id, toText(toFields(error).message) || failure);
  } finally {
    desk.state.setState({ isPanelBusy: false });
  }
}

/** The panel says it below its long form, where nobody may be looking. */
export function refuseInPanel(desk: ShippingDesk, orderId: string, errorMessage: string): void {
  updatePanel(desk, orderId, { errorMessage });
  desk.shell.getState().actions.showNotification(errorMessage, "error");
}
