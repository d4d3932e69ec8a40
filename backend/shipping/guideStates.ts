import type { Fields } from "../../src/core/rules/cloudValues";
import type { ParcelOrder } from "./shipments";

/**
 * The guide that was asked for an order. An order has one request at a time, and whoever asks again gets its state: two
 * guides would both be paid.
 *
 *   (new) ──► asked ──► created        reset: a person found no such guide at 99Envios
 *     ▲         ├─────► queued ──► created       created ──reset──► (new)
 *     │         │           └────► failed ────────────────────────► (new)
 *     └─refused─┤
 *               └─────► unconfirmed ──a person found no guide there──► (new)
 */
export interface GuideRequest {
  state: "asked" | "created" | "queued" | "failed" | "unconfirmed" | "reset";
  /** 1, 2 … */
  attempt: number;
  requestedAt: string;
  parcel: ParcelOrder;
  /** The order's quote at that time: what the guide costs, and who brings the parcel. */
  quote: Fields;
  guideNumber: string;
  /** By which 99Envios knows a queued one. */
  jobId: string;
}

const PROVIDER_FAILURE = "99Envios devolvió un error interno del servidor.";
const CARRIER_FAILURE = "La transportadora no pudo generar la guía.";

/** What the order says of it. */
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

/** As before anybody asked for a guide. */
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
