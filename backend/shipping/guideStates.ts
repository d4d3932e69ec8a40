import type { Fields } from "../../src/core/rules/cloudValues";
import type { ParcelOrder, ShipmentState } from "../services/carriers";

/** What orders show of a parcel with a guide. */
export const shipmentStates: Readonly<Record<ShipmentState, string>> = {
  guide_created: "Guia generada",
  in_transit: "En tránsito",
  out_for_delivery: "En reparto",
  delivered: "Entregado",
  canceled: "Cancelado",
};

/**
 * The request for an order's guide. An order has one request at a time, and whoever asks again gets its state: two
 * guides would both have to be paid.
 *
 *   (new) ──► asked ──► created        reset: a person found no such guide at 99Envios
 *     ▲         ├─────► queued ──► created       created ──reset──► (new)
 *     │         │           └────► failed ────────────────────────► (new)
 *     └─refused─┤
 *               └─────► unconfirmed ──a person found no guide there──► (new)
 */
export interface GuideRequest {
  state: "asked" | "created" | "queued" | "failed" | "unconfirmed" | "reset";
  /** The number of the attempt, counted from 1. */
  attempt: number;
  requestedAt: string;
  parcel: ParcelOrder;
  /** The order's quote at that time, with the price of the guide and the carrier. */
  quote: Fields;
  guideNumber: string;
  /** The id by which 99Envios knows a queued guide. */
  jobId: string;
}

const PROVIDER_FAILURE = "99Envios devolvió un error interno del servidor.";
const CARRIER_FAILURE = "La transportadora no pudo generar la guía.";

/** Returns what the order shows of the request. */
export function describeRequest({ state, attempt, guideNumber, requestedAt, quote }: GuideRequest): Fields {
  const hasGuide = state === "created" || state === "queued" || state === "asked";
  const common = {
    provider: "99envios",
    mode: "real-backend",
    dryRun: false,
    generationAttempt: attempt,
    guideNumber,
    guideJobId: `guia-${requestedAt}`,
    generationQueuedAt: requestedAt,
    providerRef: guideNumber,
    realGuideCreated: false,
    cancelManualRequired: false,
    requiresProviderCheck: false,
    canRetryGeneration: false,
    error: "",
    errorHint: "",
    providerStatus: 0,
    manualExternalGuide: false,
  };
  const queued = {
    status: "guide_pending",
    statusLabel: "Generando guia en segundo plano",
    generationStatus: "queued",
  };
  const states: Record<GuideRequest["state"], Fields> = {
    asked: queued,
    created: {
      status: "guide_created",
      statusLabel: "Guia generada",
      generationStatus: "completed",
      realGuideCreated: true,
      cancelManualRequired: true,
    },
    queued,
    failed: {
      status: "guide_failed",
      statusLabel: "La guía no se generó",
      generationStatus: "failed",
      canRetryGeneration: true,
      error: CARRIER_FAILURE,
    },
    unconfirmed: {
      status: "attention_required",
      statusLabel: "Guía sin confirmar",
      generationStatus: "attention_required",
      requiresProviderCheck: true,
      error: PROVIDER_FAILURE,
      errorHint: PROVIDER_FAILURE,
      providerStatus: 500,
    },
    reset: {},
  };
  return { ...(hasGuide && quote), ...common, ...states[state] };
}

/** Returns the shipment's fields as they are before anybody asks for a guide. */
export function describeQuoteAlone(): Fields {
  return {
    status: "quoted",
    statusLabel: "Cotizacion 99Envios lista",
    generationStatus: "",
    guideJobId: "",
    guideNumber: "",
    carrierGuideNumber: "",
    providerRef: "",
    shipmentId: "",
    guidePdfUrl: "",
    trackingUrl: "",
    labelStatus: "",
    realGuideCreated: false,
    cancelManualRequired: false,
    requiresProviderCheck: false,
    canRetryGeneration: false,
    generationAttempt: 0,
    generationQueuedAt: "",
    error: "",
    errorHint: "",
    manualExternalGuide: false,
  };
}
