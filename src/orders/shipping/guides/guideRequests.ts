import { envios99Unreachable } from "../../../core/backend/envios99Unreachable";
import { toFields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText, toText } from "../../../core/rules/text";
import {
  getEnvios99GuideNumber,
  hasEnvios99GuideCreated,
  isEnvios99GuideJobPending,
} from "../../../sales/parcel/envios99Guide";
import { getEnvios99GuideReadinessError } from "../../../shipping/guides/guideChecks";
import { getEnvios99QuoteId } from "../../../shipping/guides/guideLists";
import { describeProviderCheck } from "../../../shipping/guides/providerCheck";
import { finalizeIncludedShippingSnapshot } from "../../../shipping/quotes/includedShipping";
import { getEnvios99OrderReadinessError } from "../../../shipping/quotes/quoteChecks";
import { buildEnvios99QuoteForm } from "../../../shipping/quotes/quoteForm";
import {
  refuseInPanel,
  runPanelTask,
  showGuideInPanel,
  updatePanel,
  withCurrentCustomer,
} from "../quotes/shippingPanelState";
import { reportShippingEvent } from "../reportShippingEvent";
import type { PendingGuideRequest, ShippingDesk } from "../shippingDesk";
import { announceGuideCompleted } from "./announceGuideCompleted";
import { GUIDE_QUEUED } from "./guideBannerContent";
import { isRedirected, readGuideRecipient } from "./guideDestination";
import { CHECK_CONFIRMATION, formatGuideRequestError, UnsentGuideRequest } from "./guideErrors";
import { type GuideRequest, type RegisteredGuide, sendGuideRequest } from "./sendGuideRequest";

const REGISTERING_GUIDE = "Registrando solicitud de guia";
const GUIDE_EXISTS =
  "Este pedido ya tiene una guia o una pre-guia 99Envios asociada. No se hara otra llamada a 99Envios.";

/** The data for the guide of an order in its present state, and the problem that prevents it, if there is one. */
export function prepareOrderGuide(desk: ShippingDesk, given: StoreRow) {
  const order = withCurrentCustomer(desk, given);
  const form = buildEnvios99QuoteForm(order, desk.shell.getState().settings.shippingOrigin);
  const quoteSnapshot = finalizeIncludedShippingSnapshot(toFields(getEnvios99Shipment(order)), order);
  const guide = { order, form, quoteSnapshot };
  return { ...guide, recipient: readGuideRecipient(desk, guide), problem: findGuideProblem(guide) };
}

const findGuideProblem = ({ order, form, quoteSnapshot }: Pick<GuideRequest, "order" | "form" | "quoteSnapshot">) =>
  getEnvios99OrderReadinessError(form, quoteSnapshot, order) ||
  getEnvios99GuideReadinessError(form, quoteSnapshot, order);

/** Begins a guide from an order's card. If it can be made, asks for a note to the carrier. */
export function requestGuideForOrder(desk: ShippingDesk, given: StoreRow): void {
  const { problem, ...prepared } = prepareOrderGuide(desk, given);
  const { settings, actions } = desk.shell.getState();
  const refusal = findRequestRefusal(given) || problem || (settings.isOnline ? "" : envios99Unreachable);
  if (refusal) actions.showNotification(refusal, "error");
  else askForObservation(desk, { source: "order", ...prepared });
}

function findRequestRefusal(order: StoreRow): string {
  if (!isRealOrder(order)) return "Solo un pedido real puede generar guia 99Envios.";
  if (!getEnvios99QuoteId(order)) return "Este pedido no tiene una cotizacion 99Envios seleccionada.";
  if (hasEnvios99GuideCreated(order)) return "Este pedido ya tiene una guia 99Envios asociada.";
  return isGuideUnderway(order) ? GUIDE_EXISTS : "";
}

export const isRealOrder = ({ id, sourceType }: StoreRow) => id !== "" && (sourceType ?? "order") === "order";

const isGuideUnderway = (order: StoreRow) => isEnvios99GuideJobPending(toFields(getEnvios99Shipment(order)));

/** Begins a guide from the panel, with the quote that is chosen there. */
export function prepareGuideFromPanel(desk: ShippingDesk): void {
  const { panel } = desk.state.getState();
  if (!panel?.quoteSnapshot) return;
  const { form, originalOrder, includeShippingCharge } = panel;
  const order = withCurrentCustomer(desk, panel.order);
  const quoteSnapshot = finalizeIncludedShippingSnapshot(panel.quoteSnapshot, order);
  const hasGuide = Boolean(quoteSnapshot.guideNumber) || hasEnvios99GuideCreated(order) || isGuideUnderway(order);
  const errorMessage = hasGuide
    ? GUIDE_EXISTS
    : getEnvios99GuideReadinessError(form, quoteSnapshot, order) ||
      (desk.shell.getState().settings.isOnline ? "" : envios99Unreachable);
  if (errorMessage) {
    refuseInPanel(desk, order.id, errorMessage);
    return;
  }
  // The form was filled in for the panel's order. Compared with a customer who was corrected since, their former address
  // would look like one that somebody typed.
  const shown = originalOrder ?? panel.order;
  const chosen = { order, originalOrder: shown, includeShippingCharge, form: { ...form }, quoteSnapshot };
  askForObservation(desk, { source: "draft", ...chosen });
}

/**
 * Asks for a note to the carrier. After a request without an answer somebody has to look at 99Envios first: the store
 * would pay for a second guide too.
 */
function askForObservation({ state, shell }: ShippingDesk, request: PendingGuideRequest): void {
  const shipment = toFields(getEnvios99Shipment(request.originalOrder ?? request.order));
  if (!shipment.requiresProviderCheck) {
    state.setState({ pendingRequest: request });
    return;
  }
  shell.getState().actions.setConfirmDialog({
    title: "Guía pendiente de confirmación",
    msg: `${describeProviderCheck(shipment)} ${CHECK_CONFIRMATION}`,
    confirmText: "Reintentar",
    waitSeconds: 3,
    action: () => state.setState({ pendingRequest: { ...request, confirmedNoGuideInProvider: true } }),
  });
}

/** The person has said what the carrier should know, or nothing. */
export async function confirmGuideRequest(desk: ShippingDesk, observation: string): Promise<void> {
  const { pendingRequest: request, guideRequestLabel, isPanelBusy } = desk.state.getState();
  if (!request || guideRequestLabel || isPanelBusy) return;
  const { confirmedNoGuideInProvider = false } = request;
  const agreed = { observation, confirmedNoGuideInProvider, recipient: readGuideRecipient(desk, request) };
  const sending =
    request.source === "draft"
      ? requestGuideFromPanel(desk, request, agreed)
      : requestOrderGuide(desk, { order: request.order, ...agreed });
  desk.state.setState({ pendingRequest: null });
  await sending;
}

/** Resolves once nobody is asked about a guide and none is requested. Buttons stay busy until then. */
export function waitForGuideRequest({ state }: ShippingDesk): Promise<void> {
  const isOver = () => !state.getState().pendingRequest && !state.getState().guideRequestLabel;
  return new Promise((resolve) => {
    const stopWatching = state.subscribe(finish);
    finish();
    function finish() {
      if (!isOver()) return;
      stopWatching();
      resolve();
    }
  });
}

async function requestGuideFromPanel(
  desk: ShippingDesk,
  { order, originalOrder, includeShippingCharge, form, quoteSnapshot }: PendingGuideRequest,
  agreed: Pick<GuideRequest, "observation" | "confirmedNoGuideInProvider" | "recipient">,
): Promise<void> {
  const send = async () => {
    const problem = getEnvios99GuideReadinessError(form, quoteSnapshot, order);
    if (problem) throw new UnsentGuideRequest(problem);
    const quoted = { form, quoteSnapshot, includeShippingCharge };
    return sendGuideRequest(desk, { ...quoted, ...agreed, order: originalOrder ?? order });
  };
  await runPanelTask(desk, {
    failure: "No se pudo generar la guia 99Envios.",
    async run() {
      const guide = await runGuideRequest(desk, order, send);
      // The banner says it over the panel.
      if (!guide) updatePanel(desk, order.id, { errorMessage: desk.state.getState().lastFailure?.message });
    },
  });
}

/** A request that takes everything from the order. */
type OrderGuideRequest = Omit<GuideRequest, "form" | "quoteSnapshot">;

/** Outside the panel. Null where it failed: the banner says why. */
function requestOrderGuide(desk: ShippingDesk, request: OrderGuideRequest): Promise<RegisteredGuide | null> {
  return runGuideRequest(desk, request.order, () => registerEnvios99GuideRequest(desk, request));
}

/**
 * Requests a guide without asking for a note to the carrier, if the parcel goes where the sale says. No button stays busy
 * until the answer comes, so the person is told that it runs.
 */
export async function requestGuideUnasked(
  desk: ShippingDesk,
  request: Omit<GuideRequest, "observation">,
): Promise<void> {
  if (isRedirected(desk, request)) {
    desk.state.setState({ pendingRequest: { source: "order", ...request } });
    return;
  }
  desk.shell.getState().actions.showNotification(REGISTERING_GUIDE, "info");
  await requestOrderGuide(desk, { ...request, observation: "" });
}

/**
 * Asks the carrier for the guide of an order as it stands, and shows on the page what came of it. Throws what
 * `formatGuideRequestError` explains.
 */
export async function registerEnvios99GuideRequest(
  desk: ShippingDesk,
  given: OrderGuideRequest,
): Promise<RegisteredGuide> {
  // The customer may have been corrected while somebody wrote a note to the carrier.
  const { problem, order, form, quoteSnapshot } = prepareOrderGuide(desk, given.order);
  if (problem) throw new UnsentGuideRequest(problem);
  return sendGuideRequest(desk, { ...given, order, form, quoteSnapshot });
}

/** Runs one request of a person at a time. The banner tells how it ended. */
async function runGuideRequest(
  desk: ShippingDesk,
  order: StoreRow,
  send: () => Promise<RegisteredGuide>,
): Promise<RegisteredGuide | null> {
  const { state } = desk;
  if (state.getState().guideRequestLabel) return null;
  state.setState({ dismissedBannerKey: "", lastFailure: null, guideRequestLabel: REGISTERING_GUIDE });
  try {
    const guide = await send();
    showGuideInPanel(desk, guide.order, guide.shipment);
    tellOutcome(desk, guide);
    return guide;
  } catch (error) {
    console.warn("No se pudo generar la guía:", error);
    reportShippingEvent(desk, "shipping_preguide_failed", order, "preguide_failed");
    const message = formatGuideRequestError(error);
    state.setState({ lastFailure: { orderId: order.id, message } });
    if (state.getState().isPageLeft) {
      const { showNotification } = desk.shell.getState().actions;
      showNotification(`Pedido ${firstText(order.orderNumber, order.id)}: ${message}`, "error");
    }
    return null;
  } finally {
    state.setState({ guideRequestLabel: "" });
  }
}

function tellOutcome(desk: ShippingDesk, { order, shipment }: RegisteredGuide): void {
  if (getEnvios99GuideNumber(order)) {
    announceGuideCompleted(desk, order, shipment);
    reportShippingEvent(desk, "shipping_preguide_created", order, toText(shipment.status) || "guide_created");
  } else if (isEnvios99GuideJobPending(shipment)) {
    desk.shell.getState().actions.showNotification(GUIDE_QUEUED, "info");
  }
}
