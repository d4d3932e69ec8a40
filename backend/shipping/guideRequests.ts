import { type Fields, toFields } from "../../src/core/rules/cloudValues";
import { digitsOnly, firstText, slugify, toText } from "../../src/core/rules/text";
import { isOrderCancelled } from "../../src/pos/records/orderStatus";
import { hasEnvios99GuideCreated } from "../../src/shipping/guides/envios99Guide";
import { getEnvios99Shipment } from "../../src/shipping/guides/envios99Shipment";
import { applyEnvios99SnapshotToOrder } from "../../src/shipping/guides/orderShippingPatch";
import { getEnvios99QuoteExpiresAt } from "../../src/shipping/quoteExpiry";
import type { StorePlace } from "../accessRules";
import type { Draft } from "../database";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { tellDevices } from "../storeChanges";
import { findCarrier } from "./quotes";
import { refuseAsCarrier } from "./refusals";
import { addShipment } from "./shipments";

/**
 * The guide that was asked for an order. An order has one request at a time, and whoever asks again gets its state: two
 * guides would both be paid.
 *
 *   (new) ──► created                  reset: a person found no such guide at 99Envios
 *     ├─────► queued ──► created         created ──reset──► (new)
 *     │           └────► failed ──────────────────────────► (new)
 *     └─────► unconfirmed ──a person found no guide there──► (new)
 */
interface GuideRequest {
  state: "created" | "queued" | "failed" | "unconfirmed" | "reset";
  /** 1, 2 … */
  attempt: number;
  requestedAt: string;
  /** What becomes of a queued one, and when. */
  endsAt: string;
  willFail: boolean;
  parcel: ParcelOrder;
  guideNumber: string;
}

type ParcelOrder = Parameters<typeof addShipment>[1];

/** What can become of a request for a guide, besides the guide. */

type GuideOutcome = "queued" | "queued-then-failed" | "unconfirmed" | "refused";

/** Queued guides are ready after so long. */
export const GUIDE_QUEUE_MS = 3_000;

const REQUEST_TABLE = "guide-requests";

export class GuideDesk {
  private readonly now = new Date().toISOString();

  constructor(
    private readonly draft: Draft,
    /** Unlimited: the caller's rights were checked. */
    private readonly account: PlainDocuments,
    private readonly place: StorePlace,
    private readonly orderId: string,
  ) {}

  private get key(): string {
    return `${this.place.ownerUid}/${this.place.storeId}/${this.orderId}`;
  }

  private findRequest(): GuideRequest | undefined {
    return this.draft.get<GuideRequest>(REQUEST_TABLE, this.key);
  }

  readOrder(): PlainRecord {
    const order = this.orderId ? this.account.get("orders", this.orderId) : undefined;
    if (order?.storeId !== this.place.storeId) {
      throw new ServiceError("NOT_FOUND", "Este pedido todavía no está en la nube. Espera a que termine de guardarse.");
    }
    return { ...order, id: this.orderId };
  }

  /** Makes a guide, or answers with what there is: never a second one. */
  request(
    { preShipmentRequest, confirmedNoGuideInProvider }: PlainRecord,
    accountEmail: string,
    wantedOutcome: string,
  ): Fields {
    const order = this.readOrder();
    const known = this.findRequest();
    const isOpen =
      known?.state === "created" ||
      known?.state === "queued" ||
      (known?.state === "unconfirmed" && confirmedNoGuideInProvider !== true);
    if (isOpen) return this.readShipment();
    if (hasEnvios99GuideCreated(order)) return toFields(getEnvios99Shipment(order));
    if (isOrderCancelled(order)) throw new ServiceError("FAILED_PRECONDITION", "Este pedido está anulado.");

    const parcel = readParcelOrder(toFields(preShipmentRequest), order, accountEmail);
    const outcome = wantedOutcome || findWrittenOutcome(parcel.observation);
    if (outcome === "refused") throw refuseAsCarrier("La transportadora no recibe paquetes en esa dirección.");
    const isQueued = outcome.startsWith("queued");
    const request: GuideRequest = {
      ...{ attempt: (known?.attempt ?? 0) + 1, requestedAt: this.now, parcel, guideNumber: "" },
      ...{ endsAt: new Date(Date.now() + GUIDE_QUEUE_MS).toISOString(), willFail: outcome === "queued-then-failed" },
      state: isQueued ? "queued" : "unconfirmed",
    };
    if (isQueued || outcome === "unconfirmed") this.keep(request);
    else this.create(request);
    return this.readShipment();
  }

  /** The order's shipment by now. */
  readShipment(): Fields {
    const request = this.findRequest();
    if (request?.state === "queued" && request.endsAt <= this.now) this.finish(request);
    const order = this.readOrder();
    const shipment = toFields(getEnvios99Shipment(order));
    const current = this.findRequest();
    if (!current || current.state === "reset") return shipment;
    // A device may have written an older copy of the order over it.
    const changes = describeRequest(current);
    const isWritten = Object.entries(changes).every(
      ([name, value]) => name === "updatedAt" || shipment[name] === value,
    );
    return isWritten ? shipment : this.writeShipment(changes);
  }

  private finish(request: GuideRequest): void {
    if (request.willFail) this.keep({ ...request, state: "failed" });
    else this.create(request);
  }

  private create(request: GuideRequest): void {
    const { guideNumber } = addShipment(this.draft, request.parcel);
    this.keep({ ...request, state: "created", guideNumber });
  }

  /** Quorvi forgets the guide; whether 99Envios has one is for people to find out. */
  reset(): { order: PlainRecord; sale?: PlainRecord } {
    const request = this.findRequest();
    if (request?.state === "queued") {
      throw new ServiceError("FAILED_PRECONDITION", "La guía todavía se está generando. Espera a que termine.");
    }
    if (request) this.draft.set(REQUEST_TABLE, this.key, { ...request, state: "reset", guideNumber: "" });
    this.writeShipment({
      ...{ status: "quoted", statusLabel: "Cotizacion 99Envios lista", generationStatus: "", guideJobId: "" },
      ...{
        guideNumber: "",
        carrierGuideNumber: "",
        providerRef: "",
        guidePdfUrl: "",
        trackingUrl: "",
        labelStatus: "",
      },
      ...{ realGuideCreated: false, cancelManualRequired: false, requiresProviderCheck: false },
      ...{ canRetryGeneration: false, generationQueuedAt: "", updatedAt: this.now },
    });
    const order = this.readOrder();
    const sale = this.findSale(order);
    return { order, ...(sale && { sale }) };
  }

  private keep(request: GuideRequest): void {
    this.draft.set(REQUEST_TABLE, this.key, request);
    this.writeShipment(describeRequest(request));
  }

  /** On the order and on its sale, which counts what the carrier takes. */
  writeShipment(changes: Fields): Fields {
    const order = this.readOrder();
    const sale = this.findSale(order);
    const updatedAt = this.now;
    for (const [collection, record] of [
      ["orders", order],
      ["sales", sale],
    ] as const) {
      if (!record) continue;
      const { shipping, items } = applyEnvios99SnapshotToOrder(record, { ...changes, updatedAt });
      this.account.update(collection, toText(record.id), { shipping, ...(items ? { items } : {}), updatedAt });
    }
    tellDevices(this.account, this.place.storeId, ["orders", "sales"], { now: updatedAt, reason: "shipping-guide" });
    return toFields(getEnvios99Shipment(this.readOrder()));
  }

  private findSale(order: PlainRecord): PlainRecord | undefined {
    const id = readText(order, "saleId");
    const sale = id ? this.account.get("sales", id) : undefined;
    return sale?.storeId === this.place.storeId ? { ...sale, id } : undefined;
  }
}

const PROVIDER_FAILURE = "99Envios devolvió un error interno del servidor.";
const CARRIER_FAILURE = "La transportadora no pudo generar la guía.";

/** What the order says of it. */
function describeRequest({ state, attempt, guideNumber, requestedAt }: GuideRequest): Fields {
  const common = {
    ...{ provider: "99envios", mode: "real-backend", dryRun: false, generationAttempt: attempt, guideNumber },
    ...{ guideJobId: `guia-${requestedAt}`, generationQueuedAt: requestedAt, providerRef: guideNumber },
    ...{ realGuideCreated: false, cancelManualRequired: false, requiresProviderCheck: false },
    ...{ canRetryGeneration: false, error: "", errorHint: "", providerStatus: 0 },
  };
  const states: Record<GuideRequest["state"], Fields> = {
    created: {
      ...{ status: "guide_created", statusLabel: "Guia generada", generationStatus: "completed" },
      ...{ realGuideCreated: true, cancelManualRequired: true },
    },
    queued: { status: "guide_pending", statusLabel: "Generando guia en segundo plano", generationStatus: "queued" },
    failed: {
      ...{ status: "guide_failed", statusLabel: "La guia no se genero", generationStatus: "failed" },
      ...{ canRetryGeneration: true, error: CARRIER_FAILURE },
    },
    unconfirmed: {
      ...{ status: "attention_required", statusLabel: "Guia sin confirmar", generationStatus: "attention_required" },
      ...{ requiresProviderCheck: true, error: PROVIDER_FAILURE, errorHint: PROVIDER_FAILURE, providerStatus: 500 },
    },
    reset: {},
  };
  return { ...common, ...states[state] };
}

/** So that a person can try them too: what the observation for the carrier says. */
export const writtenOutcomes: Record<string, GuideOutcome> = {
  "prueba en cola": "queued",
  "prueba en cola fallida": "queued-then-failed",
  "prueba sin confirmar": "unconfirmed",
  "prueba rechazada": "refused",
};

function findWrittenOutcome(observation: string): GuideOutcome | "" {
  const wanted = slugify(observation);
  return Object.entries(writtenOutcomes).find(([text]) => slugify(text) === wanted)?.[1] ?? "";
}

/** What the carrier needs to know, or its refusal. */
function readParcelOrder(request: PlainRecord, order: PlainRecord, accountEmail: string): ParcelOrder {
  const quote = toFields(getEnvios99Shipment(order));
  const { origen, destino } = toFields(quote.quoteRequest);
  const recipient = toFields(request.Destinatario);
  const carrier = findCarrier(readText(toFields(request.transportadora), "nombre"));
  const price = readNumber(quote, "shippingChargeAmount", "estimatedPrice");
  const expiresAt = getEnvios99QuoteExpiresAt(quote);
  const [document, phone] = [recipient.numeroDocumento, recipient.telefono].map(digitsOnly) as [string, string];
  const [address, cityCode] = [readText(recipient, "direccion"), readText(recipient, "idLocalidad")];

  if (price <= 0) throw refuseAsCarrier("El pedido no tiene una cotización guardada.");
  if (expiresAt && expiresAt < new Date().toISOString()) {
    throw refuseAsCarrier("La cotización venció. Vuelve a cotizar antes de generar la guía.");
  }
  if (!carrier) throw refuseAsCarrier("99Envios no trabaja con esa transportadora.");
  if (readNumber(request, "IdTipoEntrega") !== 1) throw refuseAsCarrier("Solo hay guías con entrega en dirección.");
  if (!readText(recipient, "nombre") || !readText(recipient, "primerApellido")) {
    throw refuseAsCarrier("El destinatario necesita nombre y apellido.");
  }
  if (/^0*$/.test(document)) throw refuseAsCarrier("El documento del destinatario no es válido.");
  if (phone.length < 7 || /^0*$/.test(phone)) throw refuseAsCarrier("El teléfono del destinatario no es válido.");
  if (!address || !/^\d{8}$/.test(cityCode)) throw refuseAsCarrier("La dirección del destinatario está incompleta.");
  return {
    ...{ accountEmail, carrierKey: carrier.key, orderNumber: firstText(order.orderNumber, order.id), price },
    recipient: {
      name: ["nombre", "primerApellido", "segundoApellido"]
        .map((part) => readText(recipient, part))
        .join(" ")
        .trim(),
      ...{ document, phone, address, cityCode, city: readText(toFields(destino), "nombre") },
    },
    origin: { city: readText(toFields(origen), "nombre") },
    ...{ contents: readText(request, "diceContener"), observation: readText(request, "Observaciones") },
    ...{ kg: readNumber(request, "peso"), declaredValue: readNumber(request, "valorDeclarado") },
    isCollected: request.AplicaContrapago === true,
  };
}
