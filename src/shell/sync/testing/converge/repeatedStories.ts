/*
 * A table tells, for each collection, what happens when one person presses a button, misses the
 * answer, and presses again after somebody else has gone on. Each story brings the deeds of both
 * people and a way to read the cloud, with what must be found before and after the second person's
 * deed. What is found after it must also survive the second press. A collection that has no story
 * holds a sentence with the reason instead, so whoever walks through the table has to tell strings
 * from objects.
 */
import { toFields } from "../../../../core/rules/cloudValues";
import { asArray } from "../../../../core/rules/text";
import { normalizePromotionCampaign, readStorePromotions } from "../../../../pos/promotions/promotionCampaigns";
import type { Application } from "../buildApplication";
import { coffee } from "../month/stories/wishes";
import type { Lab } from "./lab";

/**
 * A write that goes straight to the cloud. One device doesn't hear that it has arrived, another goes on from there, and
 * then the person presses the same button again.
 */
export interface RepeatedStory {
  /**
   * It runs before the answer gets lost, so what it writes arrives in the ordinary way.
   */
  prepare?(application: Application): Promise<unknown>;
  /**
   * The first device does this while its confirmation is lost. Without a `pressAgain`, the same
   * deed is done once more at the end, so it must bear being repeated.
   */
  press(application: Application): Promise<unknown>;
  /** Presses the button that the person finds by then, where it is another one. */
  pressAgain?(application: Application): Promise<unknown>;
  /**
   * The other device does this after it has read the cloud, so it can build on what `press` left
   * there.
   */
  follow(application: Application): Promise<unknown>;
  /** Reads the part of the cloud that the story is about. */
  read(lab: Lab): Promise<unknown>;
  /** What `read` finds before the other device goes on, and what it finds ever after. */
  before: unknown;
  /**
   * It is expected twice: once the other device has sent its part, and again after the repeated
   * press. A repetition that undoes or doubles something shows in the second reading.
   */
  after: unknown;
}

const BY_OUTBOX = "It reaches the cloud through the outbox: `resentStories`.";
const BY_FUNCTIONS = "Only functions of the cloud write it.";
const OF_ONE_DEVICE = "Each device, or person, has a record of its own.";

/**
 * The list is saved whole, with the new campaign at its end, so it starts from the campaigns that
 * this device knows. A first device that presses again may not know the other's campaign.
 */
const addCampaign = (id: string) => async (application: Application) => {
  const { promotionCampaigns } = readStorePromotions(application.getLists().stores[0] ?? {});
  const campaigns = [...promotionCampaigns, normalizePromotionCampaign({ id, name: id, percentage: 10 })];
  // A rejected save is swallowed so that the story goes on; what counts is what the cloud holds
  // afterwards.
  await application.saveStorePromotionCampaigns(campaigns, { publishCatalog: false, offersTitle: "" }).catch(() => {});
};

/** The stories by their collection. A collection without any says why. */
export const repeatedStories: Record<string, Record<string, RepeatedStory> | string> = {
  saved_carts: {
    "a cart that was put aside is charged": {
      press: (application) => application.putAside([coffee]),
      follow: (application) => application.chargeSavedCart(),
      // The first person still sees the cart and charges it, though the other has done so. One
      // coffee may leave the shelf, not two: 200 becomes 199, and 198 would be a second sale.
      pressAgain: (application) => application.chargeSavedCart(),
      read: async (lab) => (await lab.readCloud("inventory")).find(({ id }) => id === "coffee")?.stock,
      before: 200,
      after: 199,
    },
  },
  discount_requests: {
    "a discount is approved": {
      press: (application) => application.askForDiscount([coffee], 15),
      // When the first person asks again, the approved request must neither fall back to "pending"
      // nor get a second one beside it.
      follow: (application) => application.answerDiscount("approved"),
      read: async (lab) => (await lab.readCloud("discount_requests")).map(({ status }) => status),
      before: ["pending"],
      after: ["approved"],
    },
  },
  authorization_logs: {
    "the deletion of a sale is refused": {
      // The sale has to be in the cloud first, since the other device answers a request about it.
      async prepare(application) {
        await application.sellAs([coffee], {});
        await application.synchronise();
      },
      press: (application) => application.askToDelete(application.getLists().sales[0]?.id ?? "", "deletion"),
      follow: (application) => application.answerRequest("deletion", "rejected", "alma"),
      read: async (lab) => (await lab.readCloud("authorization_logs")).map(({ status }) => status),
      before: ["pending"],
      after: ["rejected"],
    },
  },
  shifts: {
    "a turn is closed": {
      press: (application) => application.changeTurn("alma", "50000"),
      // The first call opens alma's turn, and this one closes it with 60,000 counted. The first
      // person's repeated call must neither open another turn nor touch that sum.
      follow: (application) => application.changeTurn("alma", "60000"),
      read: async (lab) => (await lab.readCloud("shifts")).map(({ status, actualCash }) => [status, actualCash]),
      before: [["open", undefined]],
      after: [["closed", 60_000]],
    },
  },
  profiles: {
    "a renamed profile gets other rights": {
      press: (application) => application.correctProfile("luis", { name: "Luis Soto" }),
      // The two deeds correct different fields of one profile. Repeating the new name must not
      // bring back the old role, "sales".
      follow: (application) => application.correctProfile("luis", { role: "master" }),
      read: async (lab) => (await lab.readCloud("profiles")).map(({ name, role }) => [name, role]),
      before: [["Luis Soto", "sales"]],
      after: [["Luis Soto", "master"]],
    },
  },
  stores: {
    "another campaign is added": {
      press: addCampaign("Navidad"),
      follow: addCampaign("Lunes"),
      // The names are sorted, so the order in which the campaigns were saved doesn't matter.
      read: async (lab) =>
        asArray((await lab.readCloud("stores"))[0]?.promotionCampaigns)
          .map((campaign) => toFields(campaign).name)
          .sort(),
      before: ["Navidad"],
      after: ["Lunes", "Navidad"],
    },
  },
  finance_debts: {
    "a payment of a debt is taken back": {
      async prepare(application) {
        await application.borrow(100_000);
        await application.synchroniseDebts();
      },
      // A debt of 100,000 less 10,000 leaves 90,000. Debts are synchronised by a call of their
      // own, so the payment needs it to reach the cloud.
      async press(application) {
        await application.payDebt(10_000);
        await application.synchroniseDebts();
      },
      async follow(application) {
        // The device has to fetch the payment before it can take it back, and then send that it
        // did.
        await application.synchroniseDebts();
        await application.takeBackPayment();
        await application.synchroniseDebts();
      },
      // Paying again would be a second payment of 10,000. The person just synchronises once more,
      // and the balance has to stay at 100,000.
      pressAgain: (application) => application.synchroniseDebts(),
      read: async (lab) => (await lab.readCloud("finance_debts")).map(({ currentBalance }) => currentBalance),
      before: [90_000],
      after: [100_000],
    },
  },
  ...Object.fromEntries(
    [
      ...["inventory", "customers", "sales", "finances", "layaways", "orders", "imports"],
      ...["suppliers", "supplier_purchases", "supplier_payables", "supplier_payments"],
      ...["support_chats", "internal_chats"],
    ].map((name) => [name, BY_OUTBOX]),
  ),
  ...Object.fromEntries(
    [
      ...["stock_movements", "invoice_scans", "invoice_product_matches"],
      ...["catalog_import_jobs", "restaurant_service_requests"],
    ].map((name) => [name, BY_FUNCTIONS]),
  ),
  taken_changes: "Each is written once, with the change that it notes.",
  users: OF_ONE_DEVICE,
  notification_tokens: OF_ONE_DEVICE,
  inventory_verifications: "A finished count, which nobody changes any more.",
};
