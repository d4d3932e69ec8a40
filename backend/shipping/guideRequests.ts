import { type Fields, toFields } from "../../src/core/rules/cloudValues";
import { isVoid } from "../../src/core/rules/orderState";
import { toText } from "../../src/core/rules/text";
import { getEnvios99GuideNumber, hasEnvios99GuideCreated } from "../../src/sales/parcel/envios99Guide";
import { getEnvios99Shipment } from "../../src/sales/parcel/envios99Shipment";
import { applyEnvios99SnapshotToOrder } from "../../src/shipping/guides/orderShippingPatch";
import { withoutGuidePrintMarks } from "../../src/shipping/guides/printMarks";
import { type StorePlace, toStoreKey } from "../accessRules";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import { refuse, ServiceError } from "../errors";
import { REMOVE_FIELD } from "../fieldChanges";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { tellDevices } from "../storeChanges";
import { describeQuoteAlone, describeRequest, type GuideRequest } from "./guideStates";
import { readParcelOrder } from "./parcelOrders";
import { refuseAsCarrier } from "./refusals";
import { type ParcelOrder, type ShipmentState, shipmentStates } from "./shipments";

/** Whoever asked 99Envios for a guide has its answer by then, or never. */
const LONGEST_ANSWER_MS = 2 * 60_000;

/** A request that 99Envios has to be asked now. */
export interface AskedGuide {
  parcel: ParcelOrder;
  attempt: number;
  /** As the request stood before. */
  former: GuideRequest | undefined;
}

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

  /** Notes that a guide is asked for now; or gives the shipment that there is, and never makes a second one. */
  begin(
    { preShipmentRequest, confirmedNoGuideInProvider, generationAttempt }: PlainRecord,
    accountEmail: string,
  ): AskedGuide | { shipment: Fields } {
    const order = this.readOrder();
    const known = this.findRequest();
    // Who looked there before the last attempt can't know what that one left. Older devices don't say which they mean.
    const isLastAttempt = generationAttempt === undefined || generationAttempt === known?.attempt;
    const hasLooked = confirmedNoGuideInProvider === true && isLastAttempt;
    const isOpen =
      ["asked", "created", "queued"].includes(known?.state ?? "") || (known?.state === "unconfirmed" && !hasLooked);
    if (isOpen) return { shipment: this.readShipment() };
    if (hasEnvios99GuideCreated(order)) return { shipment: toFields(getEnvios99Shipment(order)) };
    if (isVoid(order)) throw refuse("Este pedido está anulado.");

    const parcel = readParcelOrder(toFields(preShipmentRequest), order, accountEmail);
    const attempt = (known?.attempt ?? 0) + 1;
    const quote = toFields(getEnvios99Shipment(order));
    this.keep({ state: "asked", attempt, requestedAt: this.now, parcel, quote, guideNumber: "", jobId: "" });
    return { parcel, attempt, former: known };
  }

  /** What became of an attempt. The answer can come after a person has looked for its guide in vain, and asked for another. */
  settle(attempt: number, answer: Pick<GuideRequest, "state" | "guideNumber" | "jobId">): Fields {
    const request = this.findRequest();
    if (request?.attempt === attempt && ["asked", "queued", "unconfirmed"].includes(request.state)) {
      this.keep({ ...request, ...answer });
    }
    return this.readShipment();
  }

  /** 99Envios has refused: it is as if nobody had asked. */
  takeBack({ attempt, former }: AskedGuide): void {
    if (this.findRequest()?.attempt !== attempt) return;
    if (former) this.keep(former);
    else this.draft.delete(GUIDE_REQUEST_TABLE, this.key);
    const isShown = readNumber(toFields(getEnvios99Shipment(this.readOrder())), "generationAttempt") === attempt;
    if (isShown) this.writeShipment(former ? describeRequest(former) : describeQuoteAlone());
  }

  /** The order's shipment by now. */
  readShipment(): Fields {
    const request = this.findRequest();
    const isUnanswered = request?.state === "asked" && addTime(request.requestedAt, LONGEST_ANSWER_MS) <= this.now;
    if (isUnanswered) this.keep({ ...request, state: "unconfirmed" });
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

  /** A guide that 99Envios is still making. */
  findQueued(): GuideRequest | undefined {
    const request = this.findRequest();
    return request?.state === "queued" ? request : undefined;
  }

  /** Quorvi forgets the guide that a person looked for at 99Envios and didn't find there. Read the shipment before. */
  reset(asked: PlainRecord): { order: PlainRecord; sale?: PlainRecord } {
    const request = this.findRequest();
    const order = this.readOrder();
    const attempt = readNumber(toFields(getEnvios99Shipment(order)), "generationAttempt");
    const isThis =
      getEnvios99GuideNumber(order) === asked.guideNumber && attempt === readNumber(asked, "generationAttempt");
    if (asked.confirmedNoGuideInProvider !== true) throw refuse("Confirma primero que la guía no existe en 99Envios.");
    const isUnderWay = request?.state === "queued" || request?.state === "asked";
    if (isUnderWay) throw refuse("La guía todavía se está generando. Espera a que termine.");
    if (!isThis) throw refuse("El pedido cambió. Revisa qué guía tiene ahora.");
    if (request) this.draft.set(GUIDE_REQUEST_TABLE, this.key, { ...request, state: "reset", guideNumber: "" });
    this.writeShipment(describeQuoteAlone());
    const sale = this.findSale(order);
    return { order: this.readOrder(), ...(sale && { sale }) };
  }

  /** The guide that was made for this order. Devices can write any other number on it, also that of a stranger's parcel. */
  requireGuide(): string {
    this.readShipment();
    const { guideNumber = "" } = this.findRequest() ?? {};
    if (!guideNumber) throw refuseAsCarrier("99Envios no tiene una guía de este pedido.", 404);
    return guideNumber;
  }

  noteParcelState(state: ShipmentState): Fields {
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
