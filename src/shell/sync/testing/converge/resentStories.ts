import { type ChatThread, emptyThread } from "../../../../chat/records/chatThread";
import { toFields } from "../../../../core/rules/cloudValues";
import { asArray } from "../../../../core/rules/text";
import type { Application } from "../buildApplication";
import { coffee, sent } from "../month/stories/wishes";
import { type Change, changes } from "./changes";
import { type EditableKind, kinds } from "./kinds";
import type { Lab, LostAnswer, Row } from "./lab";

/**
 * A change that the cloud takes while its device doesn't hear of it. Another device goes on from there, and then the
 * first sends the change again.
 */
export interface ResentStory {
  change: Change;
  /** The answer that is lost, where it isn't the first that confirms something. */
  lost?: LostAnswer;
  isInRestaurant?: boolean;
  /** Takes the change back, or goes on from there. */
  follow(application: Application, id: string): Promise<unknown>;
  /** Reads the part of the cloud that the story is about. */
  read(lab: Lab, id: string): Promise<unknown>;
  /** What `read` finds before the other device goes on, and what it finds ever after. */
  before: unknown;
  after: unknown;
}

const find = async (lab: Lab, collection: string, id: string) =>
  (await lab.readCloud(collection)).find((row) => row.id === id);
const countCoffee = async (lab: Lab) => (await find(lab, "inventory", "coffee"))?.stock;
const countMoney = async (lab: Lab) =>
  (await lab.readCloud("finances")).filter(({ amount }) => amount === 10_000).length;
const readOrder = async (lab: Lab) => (await lab.readCloud("orders"))[0]?.status;
const findOrderId = (application: Application) => application.getLists().orders[0]?.id ?? "";

async function correctOften(application: Application): Promise<void> {
  for (let time = 1; time <= 11; time++) {
    await application.changeProduct("coffee", () => ({ description: `Suave ${time}` }));
  }
  await application.synchronise();
}

const renameGroup = (name: string) => (threads: readonly ChatThread[]) =>
  threads.map((thread) => (thread.id === "group" ? { ...thread, name, updatedAt: new Date().toISOString() } : thread));

const TABLE = "fogon-1";
const DISH = "Bandeja paisa";
const readDish = (order: Row | undefined) =>
  asArray(order?.items)
    .map(toFields)
    .filter(({ name }) => name === DISH)
    .map(({ kitchen }) => toFields(kitchen).status)[0];

/** Both devices correct the same field of a record. */
function correctTwice(kind: EditableKind): ResentStory {
  const { collection, fields, make, correct } = kind;
  const [field] = fields;
  const write = (text: string) => (application: Application) => correct(application, "record", { [field]: text });
  return {
    change: {
      async prepare(application) {
        await make(application, "record");
        return "record";
      },
      make: write("Uno"),
    },
    follow: write("Dos"),
    read: async (lab) => (await find(lab, collection, "record"))?.[field],
    before: "Uno",
    after: "Dos",
  };
}

/** Some functions confirm nothing besides their answer. */
const BY_FUNCTION = { answer: /"result"/ };

const RESTORED = "`restoredWork.test.ts` goes on with what a backup has brought back.";

/** The stories by what waits for the cloud, as the tables of its handlers name it. A change without any says why. */
export const resentStories: Record<string, Record<string, ResentStory> | string> = {
  "sale:create": {
    "a sale is void": {
      change: changes["a sale"],
      follow: (application) => application.voidSale(application.getLists().sales[0]?.id ?? ""),
      read: countCoffee,
      before: 199,
      after: 200,
    },
  },
  "sale:cancel": {
    "a sale is void, and its units are sold again": {
      change: changes["a void"],
      follow: (application) => application.sellAs([coffee], {}),
      read: countCoffee,
      before: 200,
      after: 199,
    },
  },
  "order:create": {
    "an order is cancelled": {
      change: {
        make: (application) => application.sellAs([{ productId: "cake" }], { downPaymentOrderDraft: "30000" }),
      },
      follow: (application) => application.takeStep(findOrderId(application), "cancel"),
      read: readOrder,
      before: "pending",
      after: "canceled",
    },
  },
  "order:update": {
    "work is finished": {
      change: changes["work on an order"],
      follow: (application, id) => application.changeWork(id, { statusId: "done" }),
      read: async (lab, id) => toFields((await find(lab, "orders", id))?.customOrder).statusId,
      before: "production",
      after: "payment_pending",
    },
    "work is moved back": {
      change: changes["work on an order"],
      follow: (application, id) => application.changeWork(id, { statusId: "created" }),
      read: async (lab, id) => toFields((await find(lab, "orders", id))?.customOrder).statusId,
      before: "production",
      after: "created",
    },
  },
  "order:deliver": {
    "an order that was handed over is cancelled": {
      change: changes["an order handed over"],
      follow: (application) => application.takeStep(findOrderId(application), "cancel"),
      read: readOrder,
      before: "delivered",
      after: "canceled",
    },
  },
  "order:cancel": {
    "an order is cancelled, and its units are sold again": {
      change: {
        async prepare(application) {
          const id = (await application.sellAs([coffee], sent("7000"))).ordered?.id;
          await application.synchronise();
          return id;
        },
        make: (application, id) => application.takeStep(id, "cancel"),
      },
      follow: (application) => application.sellAs([coffee], {}),
      read: countCoffee,
      before: 200,
      after: 199,
    },
  },
  "layaway:create": {
    "a sale on credit is paid in part": {
      change: changes["a sale on credit"],
      follow: (application) =>
        application.registerPayment(application.getLists().layaways[0]?.id ?? "", {
          type: "installment",
          note: "",
          amount: 20_000,
        }),
      read: async (lab) => (await lab.readCloud("layaways"))[0]?.remainingBalance,
      before: 90_000,
      after: 70_000,
    },
  },
  "layaway:payment": {
    "a payment of store credit is deleted": {
      change: changes["a payment of store credit"],
      follow: (application, id) => application.deletePayment(id, 0),
      read: async (lab, id) => asArray((await find(lab, "layaways", id))?.payments).length,
      before: 1,
      after: 0,
    },
  },
  "finance:upsert": {
    "an account is corrected again": correctTwice(kinds.account),
    "a withdrawal is deleted": {
      change: changes["a withdrawal"],
      follow: (application) => application.deleteWithdrawal(10_000),
      read: countMoney,
      before: 1,
      after: 0,
    },
    "a payment to the bank is taken back": {
      change: changes["a payment to the bank"],
      async follow(application) {
        await application.synchroniseDebts();
        await application.takeBackPayment();
      },
      read: countMoney,
      before: 1,
      after: 0,
    },
  },
  "product:update": {
    "a product is corrected again": correctTwice(kinds.product),
    "goods come in, and the product is corrected eleven times": {
      change: changes["goods that come in"],
      follow: correctOften,
      read: countCoffee,
      before: 203,
      after: 203,
    },
    "a shelf is counted, and the product is corrected eleven times and sold": {
      change: changes["a counted shelf"],
      async follow(application) {
        await correctOften(application);
        await application.sellAs([coffee], {});
      },
      read: countCoffee,
      before: 190,
      after: 189,
    },
  },
  "product:upsert": {
    "goods of an import come in, and one is sold": {
      change: changes["goods of an import"],
      lost: BY_FUNCTION,
      follow: (application) => application.sellAs([coffee], {}),
      read: countCoffee,
      before: 210,
      after: 209,
    },
  },
  "supplier_purchase:create": {
    "a purchase is taken back": {
      change: changes["a purchase on credit"],
      async follow(application) {
        const [purchase] = application.getLists().supplier_purchases;
        if (purchase) await application.cancelSupplierPurchase(purchase);
      },
      read: countCoffee,
      before: 210,
      after: 200,
    },
  },
  "supplier_purchase:update": {
    "a purchase is taken back whose invoice has just arrived": {
      change: changes["an invoice"],
      lost: { passing: 1 },
      async follow(application) {
        const [purchase] = application.getLists().supplier_purchases;
        if (purchase) await application.cancelSupplierPurchase(purchase);
      },
      async read(lab) {
        const [purchase] = await lab.readCloud("supplier_purchases");
        return [purchase?.status, "path" in toFields(purchase?.invoiceAsset)];
      },
      before: [undefined, true],
      after: ["cancelled", true],
    },
  },
  "supplier_payment:payment": {
    "a supplier gets another payment": {
      change: changes["a payment to a supplier"],
      follow: (application, id) => application.paySupplierPayable(id, { amount: 5_000 }),
      read: async (lab, id) => (await find(lab, "supplier_payables", id))?.balance,
      before: 25_000,
      after: 20_000,
    },
  },
  "import:delete": {
    "a deleted import comes back from a backup, and is corrected": {
      change: changes["an import deleted"],
      async follow(application, backup) {
        await application.mergeBackup(backup);
        await application.correctImport("may", { notes: "Llega el viernes" });
      },
      read: async (lab) => (await find(lab, "imports", "may"))?.notes,
      before: undefined,
      after: "Llega el viernes",
    },
  },
  "customer:upsert": { "a customer is corrected again": correctTwice(kinds.customer) },
  "supplier:upsert": { "a supplier is corrected again": correctTwice(kinds.supplier) },
  "import:upsert": { "an import is corrected again": correctTwice(kinds.import) },
  ...Object.fromEntries(
    [
      ...["sale", "order", "layaway", "finance", "shift", "customer"],
      ...["supplier", "supplier_purchase", "supplier_payable", "supplier_payment"],
    ].map((name) => [`${name}:restore`, RESTORED]),
  ),
  "order:delete": "Buyers write these entries, and no second device: `catalogInboxCloseSync.test.ts`.",
  "category:create": {
    "a category is deleted": {
      change: changes["a category"],
      async follow(application) {
        const before = { catalogCategories: application.getLists().stores[0]?.catalogCategories };
        await application.saveStoreSettings({ catalogCategories: [] }, { before });
      },
      read: async (lab) => asArray((await find(lab, "stores", "store"))?.catalogCategories).length,
      before: 1,
      after: 0,
    },
  },
  "settings:update": {
    "a setting is changed": {
      change: changes["a setting"],
      follow: (application) => application.saveStoreSettings({ catalogPhotoAspectRatio: "4:5" }),
      read: async (lab) => (await find(lab, "stores", "store"))?.catalogPhotoAspectRatio,
      before: "1:1",
      after: "4:5",
    },
  },
  "internal_chat:update": {
    "a group gets another name": {
      lost: BY_FUNCTION,
      change: {
        async prepare({ changeChat }) {
          const createdAt = new Date().toISOString();
          const group = {
            ...emptyThread,
            id: "group",
            type: "group",
            name: "Cocina",
            createdAt,
            updatedAt: createdAt,
          } as const;
          await changeChat("ana", (threads) => [...threads, { ...group, participants: ["ana", "luis"] }]);
          return "group";
        },
        make: ({ changeChat }) => changeChat("ana", renameGroup("Cocina de Ana")),
      },
      follow: ({ changeChat }) => changeChat("luis", renameGroup("Cocina de todos")),
      async read(lab) {
        const [chat] = await lab.readCloud("internal_chats");
        return asArray(chat?.threads)
          .map(toFields)
          .find(({ id }) => id === "group")?.name;
      },
      before: "Cocina de Ana",
      after: "Cocina de todos",
    },
  },
  "support_chat:update": {
    "somebody else writes to support": {
      lost: BY_FUNCTION,
      change: { make: (application) => application.writeToSupport("No imprime") },
      follow: (application) => application.writeToSupport("Ya imprime"),
      read: async (lab) =>
        asArray((await lab.readCloud("support_chats"))[0]?.messages).map((message) => toFields(message).text),
      before: ["No imprime"],
      after: ["No imprime", "Ya imprime"],
    },
  },
  "restaurant_order:create": {
    "a table's order is cancelled": {
      isInRestaurant: true,
      lost: { answer: /"idempotent"/ },
      change: {
        async prepare(application) {
          await application.readOrders();
          return "";
        },
        make: (application) => application.sendTableOrder("ticket", ["ajiaco-santafereno"]),
      },
      async follow(application) {
        await application.readOrders();
        const order = application.listRestaurantOrders().find(({ orderNote }) => orderNote === "ticket");
        await application.moveOrder(order?.id ?? "", "canceled", "La mesa se fue");
      },
      read: async (lab) =>
        (await lab.readCloud("orders"))
          .filter(({ orderNote }) => orderNote === "ticket")
          .map(({ restaurantStatus }) => restaurantStatus),
      before: ["received"],
      after: ["canceled"],
    },
  },
  "restaurant_order:update": {
    "a dish that was ready is cooked again": {
      isInRestaurant: true,
      lost: { answer: /"idempotent"/, passing: 1 },
      change: {
        async prepare(application) {
          await application.readOrders();
          await application.cook(TABLE, DISH, "acknowledge_allergy");
          return TABLE;
        },
        async make(application) {
          await application.cook(TABLE, DISH, "start");
          await application.cook(TABLE, DISH, "ready");
        },
      },
      async follow(application) {
        await application.readOrders();
        await application.cook(TABLE, DISH, "requeue");
      },
      read: async (lab) => readDish(await find(lab, "orders", TABLE)),
      before: "ready",
      after: "queued",
    },
  },
  "restaurant_order:print": {
    "a ticket is printed again": {
      isInRestaurant: true,
      lost: { answer: /"idempotent"/ },
      change: {
        async prepare(application) {
          await application.readOrders();
          return TABLE;
        },
        make: (application) => application.printTicket(TABLE),
      },
      async follow(application) {
        await application.readOrders();
        await application.printTicket(TABLE, { reason: "Se mojó" });
      },
      read: async (lab) => (await find(lab, "orders", TABLE))?.printCount,
      before: 1,
      after: 2,
    },
  },
};
