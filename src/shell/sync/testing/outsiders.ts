import type { StorePlace } from "../../../../backend/accessRules";
import { accountUid } from "../../../../backend/auth/samplePeople";
import { placeCatalogOrder } from "../../../../backend/catalogCheckout/catalogOrders";
import { settlePayment } from "../../../../backend/catalogCheckout/gatewayPayments";
import type { Draft } from "../../../../backend/draft";
import { accountDataPath, PlainDocuments } from "../../../../backend/plainDocuments";
import { connectStore } from "../../../../backend/shipping/carrierAccounts";
import { sampleAccount } from "../../../../backend/shipping/sampleAccounts";
import { listShipments, type Shipment } from "../../../../backend/shipping/shipments";
import type { Backend } from "../../../../backend/startBackend";

/** Those who deal with the store through its cloud alone: carriers, gateways, and buyers of its catalog. */
export class Outsiders {
  private readonly place: StorePlace;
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
