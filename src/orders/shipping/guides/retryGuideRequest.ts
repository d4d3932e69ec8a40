/*
 * Repeats the request that the banner speaks of with data rebuilt from the order's present state,
 * and either records a refusal or hands over to `requestGuideUnasked`.
 */
import { getEnvios99QuoteId } from "../../../shipping/guides/guideLists";
import type { ShippingDesk } from "../shippingDesk";
import { prepareOrderGuide, requestGuideUnasked } from "./guideRequests";
import { findBannerRequest } from "./unfinishedGuideRequests";

/** Tries again from the banner, whose text says what the person confirms by it. */
export async function retryGuideRequest(desk: ShippingDesk): Promise<void> {
  const { lastFailure, guideRequestLabel } = desk.state.getState();
  const request = findBannerRequest(desk.shell.getState().data.orders, lastFailure);
  if (guideRequestLabel || !request) return;
  const { problem, ...guide } = prepareOrderGuide(desk, request.order);
  // A missing quote outranks whatever problem the preparation found; an empty `problem` lets the
  // request go on.
  const refusal = getEnvios99QuoteId(request.order)
    ? problem
    : "Este pedido ya no tiene una cotizacion 99Envios valida para reintentar.";
  if (refusal) {
    desk.state.setState({ lastFailure: { orderId: request.order.id, message: refusal } });
    return;
  }
  // The confirmation covers just the attempt noted on this order: `sendGuideRequest` refuses if
  // the saved order shows another one.
  const confirmedNoGuideInProvider = request.shipment.requiresProviderCheck === true;
  await requestGuideUnasked(desk, { ...guide, confirmedNoGuideInProvider });
}
