import { type Fields, toFields } from "../../src/core/rules/cloudValues";
import { isVoid } from "../../src/core/rules/orderState";
import { slugify, toText } from "../../src/core/rules/text";
import { getEnvios99GuideNumber, hasEnvios99GuideCreated } from "../../src/sales/parcel/envios99Guide";
import { getEnvios99Shipment } from "../../src/sales/parcel/envios99Shipment";
import { applyEnvios99SnapshotToOrder } from "../../src/shipping/guides/orderShippingPatch";
import { withoutGuidePrintMarks } from "../../src/shipping/guides/printMarks";
import { type StorePlace, toStoreKey } from "../accessRules";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import { REMOVE_FIELD } from "../fieldChanges";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { tellDevices } from "../storeChanges";
import { describeQuoteAlone, describeRequest, type GuideRequest } from "./guideStates";
import { readParcelOrder } from "./parcelOrders";
import { refuseAsCarrier } from "./refusals";
import { addShipment, findShipment, moveShipment, type Shipment, shipmentStates } from "./shipments";

/** What can become of a request for a guide, besides the guide. */
type GuideOutcome = "queued" | "queued-then-failed" | "unconfirmed" | "refused";

/** Queued guides are ready after so long. */
export const GUIDE_QUEUE_MS = 3_000;

/** Keyed by the store and the order. */
export const GUIDE_REQUEST_TABLE = "guide-requests";
/** They tell whether an order shows its request as it is. */
const GUIDE_FIELDS = ["guideNumber", "generationAttempt", "generationStatus"];

export class GuideDesk {
  constructor(
    private readonly draft: Draft,
    /** Unlimited: the caller's rights were checked. */
    private readonly account: PlainDocuments,
    private readonly place: StorePlace,
    private readonly orderId: string,
  ) {}

  private get now(): string {
    return this.draft.now;
  }

  private get key(): string {
    return `${toStoreKey(this.place)}/${this.orderId}`;
  }

  private findRequest(): GuideRequest | undefined {
    return this.draft.get<GuideRequest>(GUIDE_REQUEST_TABLE, this.key);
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
    { preShipmentRequest, confirmedNoGuideInProvider, generationAttempt }: PlainRecord,
    accountEmail: string,
    wantedOutcome: string,
  ): Fields {
    const order = this.readOrder();
    const known = this.findRequest();
    // Who looked there before the last attempt can't know what that one left. Older devices don't say which they mean.
    const isLastAttempt = generationAttempt === undefined || generationAttempt === known?.attempt;
    const hasLooked = confirmedNoGuideInProvider === true && isLastAttempt;
    const isOpen =
      known?.state === "created" || known?.state === "queued" || (known?.state === "unconfirmed" && !hasLooked);
    if (isOpen) return this.readShipment();
    if (hasEnvios99GuideCreated(order)) return toFields(getEnvios99Shipment(order));
    if (isVoid(order)) throw refuse("Este pedido está anulado.");

    const parcel = readParcelOrder(toFields(preShipmentRequest), order, accountEmail);
    const outcome = wantedOutcome || findWrittenOutcome(parcel.observation);
    if (outcome === "refused") throw refuseAsCarrier("La transportadora no recibe paquetes en esa dirección.");
    const request = {
      attempt: (known?.attempt ?? 0) + 1,
      requestedAt: this.now,
      parcel,
      guideNumber: "",
      quote: toFields(getEnvios99Shipment(order)),
      endsAt: addTime(this.now, GUIDE_QUEUE_MS),
      willFail: outcome === "queued-then-failed",
    };
    if (outcome.startsWith("queued")) this.keep({ ...request, state: "queued" });
    else if (outcome === "unconfirmed") this.keep({ ...request, state: "unconfirmed" });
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
    // Somebody got a guide elsewhere meanwhile. Only one that is paid here has to be seen all the same.
    if (shipment.manualExternalGuide && current.state !== "created") return shipment;
    // A device may have written an older copy of the order over it.
    const changes = describeRequest(current);
    const isWritten = GUIDE_FIELDS.every((name) => shipment[name] === changes[name]);
    return isWritten ? shipment : this.writeShipment(changes);
  }

  private finish(request: GuideRequest): void {
    if (request.willFail) this.keep({ ...request, state: "failed" });
    else this.create(request);
  }

  private create(request: Omit<GuideRequest, "state">): void {
    const { guideNumber } = addShipment(this.draft, request.parcel);
    this.keep({ ...request, state: "created", guideNumber });
  }

  /** Quorvi forgets the guide that a person looked for at 99Envios and didn't find there. Read the shipment before. */
  reset(asked: PlainRecord): { order: PlainRecord; sale?: PlainRecord } {
    const request = this.findRequest();
    const order = this.readOrder();
    const attempt = readNumber(toFields(getEnvios99Shipment(order)), "generationAttempt");
    const isThis =
      getEnvios99GuideNumber(order) === asked.guideNumber && attempt === readNumber(asked, "generationAttempt");
    if (asked.confirmedNoGuideInProvider !== true) throw refuse("Confirma primero que la guía no existe en 99Envios.");
    if (request?.state === "queued") throw refuse("La guía todavía se está generando. Espera a que termine.");
    if (!isThis) throw refuse("El pedido cambió. Revisa qué guía tiene ahora.");
    if (request) this.draft.set(GUIDE_REQUEST_TABLE, this.key, { ...request, state: "reset", guideNumber: "" });
    this.writeShipment(describeQuoteAlone());
    const sale = this.findSale(order);
    return { order: this.readOrder(), ...(sale && { sale }) };
  }

  /** The guide that was made for this order. Devices can write any other number on it, also that of a stranger's parcel. */
  findParcel(): Shipment {
    this.readShipment();
    const shipment = findShipment(this.draft, this.findRequest()?.guideNumber ?? "");
    if (!shipment) throw refuseAsCarrier("99Envios no tiene una guía de este pedido.", 404);
    return shipment;
  }

  /** Where the parcel is. */
  track(): Fields {
    const { state } = moveShipment(this.draft, this.findParcel());
    return this.writeShipment({ status: state, statusLabel: shipmentStates[state] });
  }

  /** The order shows it as soon as its shipment is read. */
  private keep(request: GuideRequest): void {
    this.draft.set(GUIDE_REQUEST_TABLE, this.key, request);
  }

  /** On the order, and on its sale once there is a guide: the money that the sale leaves depends on its price. */
  private writeShipment(changes: Fields): Fields {
    const order = this.readOrder();
    const sale = this.findSale(order);
    // Another guide is another sheet to print.
    const isSameGuide = [undefined, getEnvios99GuideNumber(order)].includes(changes.guideNumber as string);
    const readRecord = (record: PlainRecord) => (isSameGuide ? record : withoutGuidePrintMarks(record));
    const shipment: Fields = { ...getEnvios99Shipment(readRecord(order)), ...changes, updatedAt: this.now };
    this.write("orders", order, applyEnvios99SnapshotToOrder(readRecord(order), shipment));
    if (sale && (shipment.realGuideCreated || getEnvios99Shipment(sale))) {
      this.write("sales", sale, applyEnvios99SnapshotToOrder(readRecord(sale), shipment));
    }
    const news = { now: this.now, reason: "shipping-guide" };
    tellDevices(this.account, this.place.storeId, ["orders", "sales"], news);
    return shipment;
  }

  private write(collection: string, before: PlainRecord, after: PlainRecord): void {
    const removed = Object.keys(before).filter((name) => !(name in after));
    this.account.update(collection, toText(before.id), {
      ...Object.fromEntries(removed.map((name) => [name, REMOVE_FIELD])),
      shipping: after.shipping,
      updatedAt: this.now,
      ...(after.items ? { items: after.items } : {}),
    });
  }

  private findSale(order: PlainRecord): PlainRecord | undefined {
    const id = readText(order, "saleId");
    const sale = id ? this.account.get("sales", id) : undefined;
    return sale?.storeId === this.place.storeId ? { ...sale, id } : undefined;
  }
}

function refuse(message: string): ServiceError {
  return new ServiceError("FAILED_PRECONDITION", message);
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
