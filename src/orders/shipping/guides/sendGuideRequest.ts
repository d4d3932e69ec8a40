import { shippingCenterClient } from "../../../core/backend/backendClients";
import { getBackendErrorReason } from "../../../core/backend/cloudErrors";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText, toText } from "../../../core/rules/text";
import { shareRunning } from "../../../core/runtime/shareRunning";
import { withTimeout } from "../../../core/runtime/timeLimits";
import { getNotificationDeviceId } from "../../../notifications/push/pushDevice";
import { getEnvios99GuideNumber, isEnvios99GuideJobPending } from "../../../sales/parcel/envios99Guide";
import {
  listRecipientChanges,
  type ParcelRecipient,
  readLabelRecipient,
} from "../../../shipping/guides/parcelRecipient";
import { buildOrderPreShipmentRequest } from "../../../shipping/guides/preShipmentRequest";
import { describeProviderCheck } from "../../../shipping/guides/providerCheck";
import { describeShippingCall } from "../../../shipping/quotes/askCarriers";
import { validateEnvios99QuoteForm } from "../../../shipping/quotes/quoteChecks";
import { type Envios99QuoteForm, keepTypedDetails, readdressQuoteForm } from "../../../shipping/quotes/quoteForm";
import { saveQuoteOnOrder } from "../quotes/saveQuoteOnOrder";
import { showSavedOrder, withCurrentCustomer } from "../quotes/shippingPanelState";
import type { ShippingDesk } from "../shippingDesk";
import { waitForCustomerInCloud } from "../waitForOrderInCloud";
import { applyOrderShippingUpdate } from "./applyOrderShippingUpdate";
import { UnsentGuideRequest } from "./guideErrors";
import { readAttempt } from "./unfinishedGuideRequests";

export interface GuideRequest {
  /** The order as it was shown to the person who asked for its guide. */
  order: StoreRow;
  form: Envios99QuoteForm;
  quoteSnapshot: Fields;
  /** Whom the label names, as the person has agreed to it. */
  recipient: ParcelRecipient;
  /** A note for the carrier. */
  observation: string;
  /** True if a person has looked at 99Envios after a request without an answer, and found no guide there. */
  confirmedNoGuideInProvider: boolean;
  /** The buyer pays the shipping beyond the total that was agreed. */
  includeShippingCharge?: boolean;
}

export interface RegisteredGuide {
  /** The shipment, whose guide has a number, is being made, or is in doubt. */
  shipment: Fields;
  order: StoreRow;
}

/** Shared by the order's id, since a request outlives a visit of the page. */
const shareGuideRequest = shareRunning((_orderId, desk: ShippingDesk, request: GuideRequest) =>
  sendOrFindGuide(desk, request),
);

/**
 * A guide costs money, and an order must never get two. So a request is sent once at a time for each order, whoever asks. The
 * cloud refuses a quote for an order that has a guide, or whose guide is being made; and whatever fails on the way, what the
 * carrier has by then counts, not what this device heard of it.
 */
export function sendGuideRequest(desk: ShippingDesk, request: GuideRequest): Promise<RegisteredGuide> {
  return shareGuideRequest(request.order.id, desk, request);
}

async function sendOrFindGuide(desk: ShippingDesk, request: GuideRequest): Promise<RegisteredGuide> {
  let { order } = request;
  let shipment: Fields | undefined;
  try {
    order = await saveQuoteForGuide(desk, request);
    shipment = await askForGuide(desk, order, request);
  } catch (error) {
    if (getBackendErrorReason(error) === "guide-request-outdated") await catchUp(desk);
    // Another device may have asked for the guide, or only the answer was lost.
    shipment = await findKnownGuide(desk, order);
    if (!shipment) throw error;
  }
  return { shipment, order: applyOrderShippingUpdate(desk, order, shipment) };
}

/** The cloud knows a newer order or customer: whoever asks again has to see where the parcel goes. */
async function catchUp({ shell }: ShippingDesk): Promise<void> {
  const { onRefreshRecords } = shell.getState().actions;
  await Promise.all([onRefreshRecords("orders"), onRefreshRecords("customers")]);
}

const RECIPIENT_CHANGED = "El pedido o su cliente cambiaron. Revisa a dónde va el envío y vuelve a pedir la guía.";

async function saveQuoteForGuide(desk: ShippingDesk, request: GuideRequest): Promise<StoreRow> {
  const { order, form, includeShippingCharge } = request;
  const quoteSnapshot = keepTypedDetails(request.quoteSnapshot, form, order);
  const savedAt = new Date().toISOString();
  const saved = await waitForCustomerInCloud(desk, order)
    .then(() => saveQuoteOnOrder(desk, { order, quoteSnapshot, savedAt, includeShippingCharge }))
    .catch((error: unknown) => {
      throw new UnsentGuideRequest(firstText(toFields(error).message), { cause: error });
    });
  showSavedOrder(desk, saved);
  const current = withCurrentCustomer(desk, saved);
  // Where the customer has moved since the quote was chosen, its price doesn't apply any more.
  const problem = validateEnvios99QuoteForm(readdressQuoteForm(form, current), current);
  if (problem) throw new UnsentGuideRequest(problem);
  // Somebody can change the customer until the last moment, and of many guides the last one waits for minutes.
  if (listRecipientChanges(readLabelRecipient(current), request.recipient).length > 0) {
    throw new UnsentGuideRequest(RECIPIENT_CHANGED);
  }
  const shipment = toFields(getEnvios99Shipment(saved));
  if (shipment.requiresProviderCheck && !isCheckConfirmed(request, shipment)) {
    throw new UnsentGuideRequest(describeProviderCheck(shipment));
  }
  return saved;
}

/**
 * Whether somebody looked after the latest attempt. Another device may have made one since, which can have left a
 * guide.
 */
const isCheckConfirmed = ({ confirmedNoGuideInProvider, order }: GuideRequest, shipment: Fields) =>
  confirmedNoGuideInProvider && readAttempt(toFields(getEnvios99Shipment(order))) === readAttempt(shipment);

async function askForGuide(desk: ShippingDesk, saved: StoreRow, request: GuideRequest): Promise<Fields> {
  const { settings } = desk.shell.getState();
  const { quoteSnapshot, observation, confirmedNoGuideInProvider } = request;
  // The order keeps its customer as they were when it was taken.
  const order = withCurrentCustomer(desk, saved);
  const answer = await shippingCenterClient.preShipment<Fields | null>({
    ...describeShippingCall(settings, order),
    requesterDeviceId: getNotificationDeviceId(),
    quoteId: firstText(quoteSnapshot.quoteId, quoteSnapshot.providerQuoteId),
    carrierName: toText(quoteSnapshot.carrierName),
    serviceName: toText(quoteSnapshot.serviceName),
    confirmedNoGuideInProvider,
    // The attempt after which somebody looked.
    generationAttempt: readAttempt(toFields(getEnvios99Shipment(saved))),
    preShipmentRequest: buildOrderPreShipmentRequest(order, { observation }),
  });
  return readShipment(toFields(answer), quoteSnapshot);
}

/** The shipment as the cloud keeps it on the order, or put together from the bare answer. */
function readShipment(answer: Fields, quoteSnapshot: Fields): Fields {
  const shipment = toFields(answer.shipping);
  if (Object.keys(shipment).length > 0) return shipment;
  const { status, statusLabel, guideNumber, providerRef, realGuideCreated, jobStatus } = answer;
  const now = new Date().toISOString();
  return {
    ...quoteSnapshot,
    status: status || "guide_pending",
    statusLabel: statusLabel || "Creacion de guia en proceso",
    guideNumber: toText(guideNumber),
    providerRef: toText(providerRef),
    realGuideCreated: Boolean(realGuideCreated),
    generationStatus: jobStatus || (guideNumber ? "completed" : "queued"),
    cancelManualRequired: Boolean(guideNumber),
    createdAt: now,
    updatedAt: now,
  };
}

const STATUS_LIMIT_MS = 15_000;

/** The guide that an order has, or will have, whatever this device knows. Undefined without one, and where nobody answers. */
async function findKnownGuide(desk: ShippingDesk, order: StoreRow): Promise<Fields | undefined> {
  const shipment = await withTimeout(readGuideStatus(desk, order), STATUS_LIMIT_MS).catch(() => undefined);
  if (!shipment) return undefined;
  const isMade = getEnvios99GuideNumber({ shipping: { envios99: shipment } }) !== "";
  if (isMade || isEnvios99GuideJobPending(shipment)) return shipment;
  // The page has to know that somebody must look at 99Envios first.
  if (shipment.requiresProviderCheck) applyOrderShippingUpdate(desk, order, shipment);
  return undefined;
}

/** What the cloud knows of an order's guide by now; undefined when it was never asked for one. */
export async function readGuideStatus({ shell }: ShippingDesk, order: StoreRow): Promise<Fields | undefined> {
  const answer = await shippingCenterClient.guideStatus<Fields | null>(
    describeShippingCall(shell.getState().settings, order),
  );
  const shipment = toFields(toFields(answer).shipping);
  return Object.keys(shipment).length > 0 ? shipment : undefined;
}
