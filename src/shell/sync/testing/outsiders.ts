import { randomBytes, randomUUID } from "node:crypto";
import { accountUid } from "../../../../backend/auth/samplePeople";
import { placeCatalogOrder } from "../../../../backend/catalogCheckout/catalogOrders";
import { settlePayment } from "../../../../backend/catalogCheckout/gatewayPayments";
import type { Draft } from "../../../../backend/draft";
import type { PlainRecord } from "../../../../backend/firestore/values";
import type { FunctionGroup } from "../../../../backend/functionCall";
import { catalogCheckoutFunctions } from "../../../../backend/functions/catalogCheckout";
import { catalogPaymentSettingsFunctions } from "../../../../backend/functions/catalogPaymentSettings";
import { restaurantDeliveryFunctions } from "../../../../backend/functions/restaurantDelivery";
import { accountDataPath, PlainDocuments } from "../../../../backend/plainDocuments";
import { connectStore } from "../../../../backend/shipping/carrierAccounts";
import { sampleAccount } from "../../../../backend/shipping/played/sampleAccounts";
import { listShipments, type Shipment } from "../../../../backend/shipping/played/shipments";
import type { Backend } from "../../../../backend/startBackend";
import type { StorePlace } from "../../../../backend/storePlace";
import { bankAccount } from "../../../../backend/testing/buyersShop";
import { callFrom } from "../../../../backend/testing/callFrom";
import type { CustomerRecord } from "../../../customers/customerRecord";
import type { Unit } from "./counter";

const CATALOG_ID = "catalog";

/** Those who deal with the store through its cloud alone: carriers, gateways, and buyers of its catalog. */
export class Outsiders {
  readonly place: StorePlace;
  private orderCount = 0;

  constructor(
    private readonly database: Backend["database"],
    owner: string,
    storeId: string,
  ) {
    this.place = { ownerUid: accountUid(owner), storeId };
  }

  /** The store gets an account with the carriers. */
  async connectCarriers(): Promise<void> {
    await this.database.change((draft) => {
      connectStore(draft, this.openAccount(draft), this.place, { email: sampleAccount.email, sealedAccess: "" });
    });
  }

  /** What the carriers bring for the store, and collect for it, by their own books. */
  listParcels(): Promise<Shipment[]> {
    return this.database.change((draft) => listShipments(draft, sampleAccount.email));
  }

  private openAccount(draft: Draft): PlainDocuments {
    return new PlainDocuments(draft, accountDataPath(this.place.ownerUid));
  }

  /** Changes the cloud's records behind the back of all devices. */
  change<Result>(decide: (account: PlainDocuments, root: PlainDocuments) => Result): Promise<Result> {
    return this.database.change((draft) => decide(this.openAccount(draft), new PlainDocuments(draft, "")));
  }

  /** Calls a function as the store's own people do, from a device that has no part in the test. */
  askAsStore(functions: FunctionGroup, name: string, request: PlainRecord): Promise<PlainRecord> {
    const caller = { uid: this.place.ownerUid, provider: "google.com" } as const;
    return callFrom("", { database: this.database, functions, caller }, name, { ...this.place, ...request });
  }

  /** The catalog takes orders that a carrier brings, paid by transfer or at the door. */
  async openCatalog(): Promise<void> {
    await this.change((_, root) => root.set("public_catalogs", CATALOG_ID, { ...this.place, catalogEnabled: true }));
    const settings = { checkoutEnabled: true, transferEnabled: true, shipping99Enabled: true };
    await this.askAsStore(catalogPaymentSettingsFunctions, "catalogPaymentSaveSettings", { settings });
    await this.askAsStore(catalogPaymentSettingsFunctions, "catalogPaymentSaveBankAccount", { account: bankAccount });
  }

  private askAsBuyer<Answer>(name: string, request: object) {
    const parties = {
      database: this.database,
      functions: { ...catalogCheckoutFunctions, ...restaurantDeliveryFunctions },
    };
    return callFrom("", parties, name, { catalogId: CATALOG_ID, ...request }) as Promise<Answer>;
  }

  /** Somebody orders in the catalog. Gives what waits in the store's inbox then, and how much they have agreed to. */
  async orderParcel(units: readonly Unit[], customer: CustomerRecord, isPaidAtDoor: boolean) {
    const items = units.map((unit) => ({ ...unit, quantity: 1, catalogMode: "retail" }));
    const choose = async (request: object) => {
      const parcel = { items, customer, ...request };
      const { quoteId, options } = await this.askAsBuyer<Offers>("catalogCheckoutShippingOptions", parcel);
      return { quoteId, optionId: options[0]?.id };
    };
    let offer = await choose({});
    const { quoteId: baseShippingQuoteId, optionId: baseShippingOptionId } = offer;
    if (isPaidAtDoor)
      offer = await choose({ baseShippingQuoteId, baseShippingOptionId, paymentMode: "cash_on_delivery" });
    const delivery = { mode: "shipping", shippingQuoteId: offer.quoteId, shippingOptionId: offer.optionId };
    const { session, cashOnDelivery } = await this.checkOut({ items, customer, delivery }, isPaidAtDoor);
    return { orderId: session.orderId, total: cashOnDelivery?.total ?? session.total };
  }

  /** Somebody orders on a restaurant's menu, and pays at the door. Gives the order's id, and what bringing it costs. */
  async orderFromHome(units: readonly Unit[], customer: CustomerRecord) {
    const items = units.map((unit) => ({ ...unit, quantity: 1 }));
    const { address } = customer;
    const { location } = await this.askAsBuyer<{ location: object }>("restaurantDeliveryGeocode", { address });
    const way = await this.askAsBuyer<Way>("restaurantDeliveryQuote", { items, address, location });
    const delivery = { mode: "shipping", restaurantDeliveryQuoteId: way.quoteId };
    const { session } = await this.checkOut({ items, customer, delivery }, true);
    return { orderId: session.orderId, way: way.deliveryFee };
  }

  private async checkOut(order: object, isPaidAtDoor: boolean): Promise<Started> {
    const { methods } = await this.askAsBuyer<Methods>("catalogCheckoutQuote", order);
    const provider = isPaidAtDoor ? "cashondelivery" : "transfer";
    return this.askAsBuyer("catalogCheckoutStart", {
      ...order,
      methodId: methods.find((method) => method.provider === provider)?.id,
      idempotencyKey: randomUUID(),
      trackingAccessToken: randomBytes(32).toString("hex"),
      returnUrl: "",
    });
  }

  /** Somebody buys in the catalog and pays at a gateway, which keeps its fee. They will fetch it. Gives the order's id. */
  async buyOnline(item: { id: string; name: string; price: number; cost: number }, feeAmount: number): Promise<string> {
    const orderId = `online-${++this.orderCount}`;
    const sessionId = `session-of-${orderId}`;
    await this.database.change((draft) => {
      const documents = { root: new PlainDocuments(draft, ""), account: this.openAccount(draft) };
      const purchase = {
        ...this.place,
        orderId,
        sessionId,
        orderNumber: orderId.toUpperCase(),
        deliveryMode: "pickup" as const,
        provider: "wompi",
        paymentMethod: "Wompi",
        expiresAt: "9999",
        customer: { name: "Inés Ruiz", phone: "3001112233" },
        items: [{ ...item, productId: item.id, quantity: 1 }],
      };
      placeCatalogOrder(documents, purchase, draft.now);
      settlePayment(draft, { sessionId, outcome: "approved", feeAmount });
    });
    return orderId;
  }
}

/** What the catalog's functions answer. */
interface Offers {
  quoteId: string;
  options: { id: string }[];
}
interface Way {
  quoteId: string;
  deliveryFee: number;
}
interface Methods {
  methods: { id: string; provider: string }[];
}
interface Started {
  session: { orderId: string; total: number };
  cashOnDelivery?: { total: number };
}
