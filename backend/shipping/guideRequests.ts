import { type Fields, toFields } from "../../src/core/rules/cloudValues";
import { getEnvios99Shipment } from "../../src/core/rules/envios99Shipment";
import { isVoid } from "../../src/core/rules/orderState";
import { toText } from "../../src/core/rules/text";
import { getEnvios99GuideNumber, hasEnvios99GuideCreated } from "../../src/sales/parcel/envios99Guide";
import { applyEnvios99SnapshotToOrder } from "../../src/shipping/guides/orderShippingPatch";
import type { Envios99PreShipmentRequest } from "../../src/shipping/guides/preShipmentRequest";
import { withoutGuidePrintMarks } from "../../src/shipping/guides/printMarks";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import { refuse, ServiceError } from "../errors";
import { REMOVE_FIELD } from "../fieldChanges";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import type { ParcelOrder, ShipmentState } from "../services/carriers";
import { tellDevices } from "../storeChanges";
import { type StorePlace, toStoreKey } from "../storePlace";
import { describeQuoteAlone, describeRequest, type GuideRequest, shipmentStates } from "./guideStates";
import { noteLateGuide } from "./lateGuides";
import { readParcelOrder } from "./parcelOrders";
import { workOutPreShipment } from "./preShipments";
import { refuseAsCarrier } from "./refusals";

/** How long 99Envios may take to answer. If no answer has come by then, none will come. */
const LONGEST_ANSWER_MS = 2 * 60_000;

/** A guide that now has to be requested from 99Envios. */
export interface AskedGuide {
  request: Envios99PreShipmentRequest;
  parcel: ParcelOrder;
  attempt: number;
  /** The order's request as it was before this one. */
  former: GuideRequest | undefined;
}

/** The table of the requests. Its keys consist of the store and the order. */
export const GUIDE_REQUEST_TABLE = "guide-requests";
/** The fields that tell whether an order shows its request as it is now. */
const GUIDE_FIELDS = ["guideNumber", "generationAttempt", "generationStatus"];

export class GuideDesk {
  constructor(
    private readonly draft: Draft,
    /** The account's documents, without further checks: the caller's rights were checked before. */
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

  /**
   * Records that a guide is requested now. If there is one already, its shipment is returned, and no second guide is
   * made.
   */
  begin(
    { preShipmentRequest, confirmedNoGuideInProvider, generationAttempt }: PlainRecord,
    accountEmail: string,
  ): AskedGuide | { shipment: Fields } {
    const order = this.readOrder();
    const known = this.findRequest();
    // Somebody who looked for a guide at 99Envios before the last attempt can't know what that attempt has led to.
    // Older devices don't say which attempt they mean.
    const isLastAttempt = generationAttempt === undefined || generationAttempt === known?.attempt;
    const hasLooked = confirmedNoGuideInProvider === true && isLastAttempt;
    const isOpen =
      ["asked", "created", "queued"].includes(known?.state ?? "") || (known?.state === "unconfirmed" && !hasLooked);
    if (isOpen) return { shipment: this.readShipment() };
    if (hasEnvios99GuideCreated(order)) return { shipment: toFields(getEnvios99Shipment(order)) };
    if (isVoid(order)) throw refuse("Este pedido está anulado.");

    const request = workOutPreShipment(toFields(preShipmentRequest), order, this.account);
    const parcel = readParcelOrder(request, order, accountEmail);
    const attempt = (known?.attempt ?? 0) + 1;
    const quote = toFields(getEnvios99Shipment(order));
    this.keep({ state: "asked", attempt, requestedAt: this.now, parcel, quote, guideNumber: "", jobId: "" });
    return { request, parcel, attempt, former: known };
  }

  /**
   * Records the result of an attempt. It can arrive after a person has looked for its guide in vain and asked for
   * another one.
   */
  settle(attempt: number, answer: Pick<GuideRequest, "state" | "guideNumber" | "jobId">): Fields {
    const request = this.findRequest();
    if (request?.attempt === attempt && ["asked", "queued", "unconfirmed"].includes(request.state)) {
      if (answer.state === "created") this.noteIfLate(request);
      this.keep({ ...request, ...answer });
    }
    return this.readShipment();
  }

  /** Undoes a request that 99Envios has refused, as if nobody had asked. */
  takeBack({ attempt, former }: AskedGuide): void {
    if (this.findRequest()?.attempt !== attempt) return;
    if (former) this.keep(former);
    else this.draft.delete(GUIDE_REQUEST_TABLE, this.key);
    const isShown = readNumber(toFields(getEnvios99Shipment(this.readOrder())), "generationAttempt") === attempt;
    if (isShown) this.writeShipment(former ? describeRequest(former) : describeQuoteAlone());
  }

  /** Returns the order's shipment as it is now. */
  readShipment(): Fields {
    const request = this.findRequest();
    const isUnanswered = request?.state === "asked" && addTime(request.requestedAt, LONGEST_ANSWER_MS) <= this.now;
    if (isUnanswered) this.keep({ ...request, state: "unconfirmed" });
    const order = this.readOrder();
    const shipment = toFields(getEnvios99Shipment(order));
    const current = this.findRequest();
    if (!current || current.state === "reset") return shipment;
    // Somebody has got a guide elsewhere in the meantime. Only a guide that is paid for here has to be shown all the
    // same.
    if (shipment.manualExternalGuide && current.state !== "created") return shipment;
    // A device may have overwritten the shipment with an older copy of the order.
    const changes = describeRequest(current);
    const isWritten = GUIDE_FIELDS.every((name) => shipment[name] === changes[name]);
    return isWritten ? shipment : this.writeShipment(changes);
  }

  /** Returns the request if 99Envios is still making its guide. */
  findQueued(): GuideRequest | undefined {
    const request = this.findRequest();
    return request?.state === "queued" ? request : undefined;
  }

  /**
   * Returns the number of the guide that a person has looked for at 99Envios and didn't find there. It is empty if the
   * order has no number. Refuses if they mean another guide. `readShipment` must be called before.
   */
  findMissingGuide(asked: PlainRecord): string {
    const request = this.findRequest();
    const order = this.readOrder();
    const attempt = readNumber(toFields(getEnvios99Shipment(order)), "generationAttempt");
    const isThis =
      getEnvios99GuideNumber(order) === asked.guideNumber && attempt === readNumber(asked, "generationAttempt");
    if (asked.confirmedNoGuideInProvider !== true) throw refuse("Confirma primero que la guía no existe en 99Envios.");
    const isUnderWay = request?.state === "queued" || request?.state === "asked";
    if (isUnderWay) throw refuse("La guía todavía se está generando. Espera a que termine.");
    if (!isThis) throw refuse("El pedido cambió. Revisa qué guía tiene ahora.");
    return request?.guideNumber || getEnvios99GuideNumber(order);
  }

  /** Forgets a guide that 99Envios doesn't have, so that the order can get another one. */
  reset(asked: PlainRecord): { order: PlainRecord; sale?: PlainRecord } {
    this.findMissingGuide(asked);
    const request = this.findRequest();
    const order = this.readOrder();
    if (request?.state === "created") this.noteIfLate(request, { isGone: true });
    if (request) this.draft.set(GUIDE_REQUEST_TABLE, this.key, { ...request, state: "reset", guideNumber: "" });
    this.writeShipment(describeQuoteAlone());
    const sale = this.findSale(order);
    return { order: this.readOrder(), ...(sale && { sale }) };
  }

  /**
   * Returns the number of the guide that was made for this order. The number on the order isn't used, since devices can
   * write any other there, also that of a stranger's parcel.
   */
  requireGuide(): string {
    this.readShipment();
    const { guideNumber = "" } = this.findRequest() ?? {};
    if (!guideNumber) throw refuseAsCarrier("99Envios no tiene una guía de este pedido.", 404);
    return guideNumber;
  }

  noteParcelState(state: ShipmentState): Fields {
    return this.writeShipment({ status: state, statusLabel: shipmentStates[state] });
  }

  /** Must be called before the order shows the change, and once for each: devices can overwrite what an order shows. */
  private noteIfLate({ quote }: GuideRequest, { isGone = false } = {}): void {
    noteLateGuide(this.draft, this.account, { order: this.readOrder(), quote, isGone });
  }

  /** Saves the request. The order shows it as soon as its shipment is read. */
  private keep(request: GuideRequest): void {
    this.draft.set(GUIDE_REQUEST_TABLE, this.key, request);
  }

  /**
   * Writes the shipment on the order. Once there is a guide, it is also written on the sale, since the guide's price
   * changes how much money the sale leaves.
   */
  private writeShipment(changes: Fields): Fields {
    const order = this.readOrder();
    const sale = this.findSale(order);
    // Another guide has to be printed again, so the marks of the old print are removed.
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
