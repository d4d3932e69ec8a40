import { toFields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import type { AutoGuideRequest } from "../../../pos/sale/pageRequests";
import { isEnvios99GuideJobPending } from "../../../sales/parcel/envios99Guide";
import { getEnvios99QuoteId } from "../../../shipping/guides/guideLists";
import type { ShippingDesk } from "../shippingDesk";
import { isOrderOnItsWay } from "../waitForOrderInCloud";
import { prepareOrderGuide, requestGuideUnasked } from "./guideRequests";
import { isGuideRequestCandidate } from "./unfinishedGuideRequests";

/** Asks for the guide that the sale screen wants, as soon as that can be done. Gives what ends it. */
export function followAutoGuideRequest(desk: ShippingDesk): () => void {
  const ask = () => void runAutoGuideRequest(desk);
  const endings = [desk.shell.subscribe(ask), desk.state.subscribe(ask)];
  ask();
  return () => {
    for (const end of endings) end();
  };
}

/**
 * Requests that were taken. The page may be drawn several times before the application forgets a request, which runs
 * once.
 */
const taken = new WeakSet<AutoGuideRequest>();

/**
 * Asks for the guide of an order that was just sold. It waits until the cloud has the order, and until nobody is busy
 * with another guide.
 */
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
  // The order has a guide, or may have one that a person has to look for.
  const isSettled = isEnvios99GuideJobPending(shipment) || shipment.requiresProviderCheck;
  if (isSettled || !isGuideRequestCandidate(order)) return;
  const { problem, ...guide } = prepareOrderGuide(desk, order);
  const refusal = getEnvios99QuoteId(order) ? problem : "El pedido no tiene una cotizacion 99Envios seleccionada.";
  if (refusal) actions.showNotification(refusal, "error");
  else await requestGuideUnasked(desk, { ...guide, confirmedNoGuideInProvider: false });
}
