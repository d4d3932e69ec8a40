import { toFields } from "../../../core/rules/cloudValues";
import type { AutoGuideRequest } from "../../../pos/sale/posShell";
import { isEnvios99GuideJobPending } from "../../../shipping/guides/envios99Guide";
import { getEnvios99Shipment } from "../../../shipping/guides/envios99Shipment";
import { getEnvios99QuoteId } from "../../../shipping/guides/guideLists";
import type { ShippingDesk } from "../shippingDesk";
import { isOrderOnItsWay } from "../waitForOrderInCloud";
import { prepareOrderGuide, REGISTERING_GUIDE, requestOrderGuide } from "./guideRequests";
import type { GuideRequest } from "./sendGuideRequest";
import { findBannerRequest, isGuideRequestCandidate } from "./unfinishedGuideRequests";

/** From the banner, whose words say what the person confirms with it. */
export async function retryGuideRequest(desk: ShippingDesk): Promise<void> {
  const { lastFailure, guideRequestLabel } = desk.state.getState();
  const request = findBannerRequest(desk.shell.getState().data.orders, lastFailure);
  if (guideRequestLabel || !request) return;
  const { problem, ...guide } = prepareOrderGuide(desk, request.order);
  const refusal = getEnvios99QuoteId(request.order)
    ? problem
    : "Este pedido ya no tiene una cotizacion 99Envios valida para reintentar.";
  if (refusal) {
    desk.state.setState({ lastFailure: { orderId: request.order.id, message: refusal }, dismissedBannerKey: "" });
    return;
  }
  const confirmedNoGuideInProvider = request.shipment.requiresProviderCheck === true;
  await requestWithoutButton(desk, { ...guide, confirmedNoGuideInProvider });
}

/** No button stays busy until the answer comes, so the person is told that it runs. */
function requestWithoutButton(desk: ShippingDesk, request: Omit<GuideRequest, "observation">) {
  desk.shell.getState().actions.showNotification(REGISTERING_GUIDE, "info");
  return requestOrderGuide(desk, { ...request, observation: "" });
}

/** Taken once, however often the page is drawn until the application has forgotten them. */
const taken = new WeakSet<AutoGuideRequest>();

/** For an order that was just sold. It waits until the cloud has the order, and until nobody is busy with another guide. */
export async function runAutoGuideRequest(desk: ShippingDesk): Promise<void> {
  const shell = desk.shell.getState();
  const { data, settings, actions } = shell;
  const { isPanelBusy, guideRequestLabel, pendingRequest } = desk.state.getState();
  const { autoShippingGuideRequest: wanted, orders } = data;
  if (!wanted || taken.has(wanted) || isPanelBusy || guideRequestLabel || pendingRequest || !settings.isOnline) return;
  const order = orders.find(({ id }) => id === wanted.orderId);
  if (!order || isOrderOnItsWay(shell, order.id)) return;
  taken.add(wanted);
  actions.onAutoShippingGuideRequestHandled();

  const shipment = toFields(getEnvios99Shipment(order));
  // It has one, or may have one that a person has to look for.
  const isSettled = isEnvios99GuideJobPending(shipment) || shipment.requiresProviderCheck;
  if (isSettled || !isGuideRequestCandidate(order)) return;
  const { problem, ...guide } = prepareOrderGuide(desk, order);
  const refusal = getEnvios99QuoteId(order) ? problem : "El pedido no tiene una cotizacion 99Envios seleccionada.";
  if (refusal) actions.showNotification(refusal, "error");
  else await requestWithoutButton(desk, { ...guide, confirmedNoGuideInProvider: false });
}
