import { firstText, toLowerText } from "../../../core/rules/text";
import { isEnvios99GuideJobPending } from "../../../sales/parcel/envios99Guide";
import { getOrderCustomerName } from "../../../sales/records/orderCustomer";
import { describeProviderCheck } from "../../../shipping/guides/providerCheck";
import type { ShippingDeskState } from "../shippingDesk";
import { CHECK_CONFIRMATION } from "./guideErrors";
import { type OpenGuideRequest, readAttempt } from "./unfinishedGuideRequests";

export const GUIDE_QUEUED = "La solicitud quedó guardada y continuará aunque cambies de pantalla.";

export type GuideBannerTone = "progress" | "attention" | "error" | "success";

export interface GuideBannerContent {
  /** Names the order and the attempt: a banner that somebody hides stays hidden until the next attempt. */
  key: string;
  tone: GuideBannerTone;
  title: string;
  /** Whose guide it is: somebody may have to look for it at 99Envios. Empty where the message names the guide. */
  orderName: string;
  message: string;
  /** A percentage. */
  progress: number;
  canRetry: boolean;
  /** What somebody confirms by trying again. */
  retryHint: string;
}

type BannerState = Pick<
  ShippingDeskState,
  "completionNotice" | "guideRequestLabel" | "lastFailure" | "dismissedBannerKey"
>;

/** What the page has to say about its guides; null while there is nothing, and while one is being made. */
export function describeGuideBanner(
  { completionNotice, guideRequestLabel, lastFailure, dismissedBannerKey }: BannerState,
  request: OpenGuideRequest | undefined,
): GuideBannerContent | null {
  if (completionNotice) {
    const { key, message } = completionNotice;
    const finished = {
      title: "Guía generada correctamente",
      orderName: "",
      progress: 100,
      canRetry: false,
      retryHint: "",
    };
    return { ...finished, key, message, tone: "success" };
  }
  if (!request || guideRequestLabel || isEnvios99GuideJobPending(request.shipment)) return null;
  const { order, shipment } = request;
  const key = `${order.id}:${readAttempt(shipment)}`;
  if (key === dismissedBannerKey) return null;

  const failure = lastFailure?.orderId === order.id ? lastFailure.message : "";
  const status = toLowerText(shipment.generationStatus || shipment.status);
  const needsCheck = shipment.requiresProviderCheck === true;
  const canRetry = needsCheck || shipment.canRetryGeneration === true || failure !== "";
  const orderName = [`Pedido ${firstText(order.orderNumber, order.id)}`, getOrderCustomerName(order)]
    .filter(Boolean)
    .join(" · ");
  const offer = { key, orderName, canRetry, retryHint: needsCheck ? CHECK_CONFIRMATION : "" };
  if (needsCheck) {
    const title = "Guía pendiente de confirmación";
    // Somebody who has just tried again is told why that failed.
    return { ...offer, title, tone: "attention", message: failure || describeProviderCheck(shipment), progress: 100 };
  }
  const isFailed = failure !== "" || status === "failed";
  return {
    ...offer,
    tone: isFailed ? "error" : "progress",
    title: isFailed ? "No se pudo generar la guía" : "Solicitud de guía en cola",
    message:
      failure ||
      firstText(shipment.error) ||
      (status === "processing"
        ? "La transportadora está procesando la guía. Puedes continuar usando Quorvi."
        : GUIDE_QUEUED),
    progress: status === "processing" ? 72 : canRetry ? 100 : 38,
  };
}
