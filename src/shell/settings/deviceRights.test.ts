/*
 * Starts a backend, lets ten profiles in on a device each, and holds what the application's
 * screens offer a role against what the backend lets that role's requests do. The first table
 * compares both with one list of roles. The later tests try roundabout ways to change an earlier
 * sale, the daily work that every role must be able to do, and functions called without their
 * permission. All of them share one backend and one store, s1, so findAllowed writes the common
 * documents anew before each attempt.
 */
import { signInAnonymously } from "firebase/auth";
import { deleteDoc, doc, getDocFromServer, setDoc, updateDoc } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { ref, uploadBytes } from "firebase/storage";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { collectionTable, type StoredDocument, splitDocumentPath } from "../../../backend/firestore/documents";
import type { PlainRecord } from "../../../backend/firestore/values";
import { accountDataPath } from "../../../backend/plainDocuments";
import { type Backend, startBackend } from "../../../backend/startBackend";
import { type Client, connectClient } from "../../../backend/testing/connectClient";
import { shopCollection } from "../../../backend/testing/shopCollection";
import { withStore } from "../../../backend/testing/storeData";
import { listAdminSections } from "../../admin/adminSections";
import { isVoid } from "../../core/rules/orderState";
import {
  hasProfilePermission,
  isAdministratorProfile,
  type PermissionId,
  permissionCatalog,
} from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { isStoreMember } from "../../core/rules/storeMembership";
import { getOrderPermissions, type OrderPermissions } from "../../orders/screen/orderPermissions";
import { mayApproveDiscounts } from "../../pos/sale/posDerived";
import { type AccessFlags, getAccessFlags } from "./accessFlags";
import { isTabAvailable } from "./tabAccess";

/**
 * The seller below holds nearly all of them and still appears in no allowed list of the first
 * table: the role decides there, not the permissions.
 */
const everyPermission = permissionCatalog.map(({ id }) => id);

/** Who works in the store, each on a device of their own that its owner let in. */
const TEAM = {
  seller: { role: "seller", permissions: everyPermission.filter((id) => id !== "stores_manage_all") },
  waiter: { role: "seller", permissions: ["restaurant_orders_create", "restaurant_tables_view"] },
  cashier: { role: "sales", permissions: ["orders", "customers_edit"] },
  cook: { role: "sales", permissions: ["restaurant_orders_view", "restaurant_orders_prepare"] },
  accountant: { role: "sales", permissions: ["finances"] },
  storekeeper: { role: "sales", permissions: ["inventory_edit", "catalog_manage"] },
  supervisor: { role: "sales", permissions: ["discounts_approve"] },
  channelKeeper: { role: "sales", permissions: ["marketplaces_manage"] },
  teamLeader: { role: "master", permissions: ["profiles_manage", "settings_manage"] },
  administrator: { role: "master" },
} satisfies Record<string, Pick<TeamProfile, "role" | "permissions">>;
type Role = keyof typeof TEAM;
/**
 * The allowed lists have to keep this order, that of the keys of TEAM, since they are compared as
 * arrays.
 */
const ROLES = Object.keys(TEAM) as Role[];

let backend: Backend;
let owner: Client;
const devices = {} as Record<Role, Client>;

const call = async (client: Client, name: string, request: object) =>
  (await httpsCallable<object, Record<string, string>>(client.functions, name)(request)).data;

beforeAll(async () => {
  // Port 0 leaves the choice of a free port to the system, so runs beside each other don't
  // collide.
  backend = await startBackend({ port: 0 });
  owner = await connectClient(backend, { email: "ana@quorvi.test" });
  // Ana's profile has to exist before anybody enters, since enter asks for the invitations in her
  // name. No profile belongs to the store s2, which serves the case of another store.
  await withStore(backend, owner.uid, (account) => {
    for (const id of ["s1", "s2"]) account.set("stores", id, { name: id });
    account.set("profiles", "ana", { storeId: "s1", role: "master", isOwner: true });
    for (const id of ROLES) account.set("profiles", id, { ...TEAM[id], storeId: "s1", name: id, pin: "1234" });
  });
  for (const role of ROLES) devices[role] = await enter(role);
});
afterAll(() => backend.close());

/** With a code on the administrator's screen, and the profile's own PIN. */
async function enter(profileId: Role): Promise<Client> {
  const device = await connectClient(backend);
  // The device has no account of its own: it signs in without a name, and the invitation then ties
  // that anonymous user to a profile.
  await signInAnonymously(device.auth);
  const administrator = { storeId: "s1", adminProfileId: "ana" };
  const { qrPayload = "" } = await call(owner, "profileInviteCreateQrSession", administrator);
  const { inviteId } = await call(device, "profileInviteRedeemQrSession", {
    deviceId: profileId,
    deviceRecoveryKey: `a-key-of-at-least-24-letters-${profileId}`,
    token: qrPayload.replace("quorvi-profile-qr:", ""),
  });
  await call(device, "profileInviteVerifyCredential", { inviteId, profileId, credential: "1234" });
  // connectClient had returned before the anonymous sign-in, so the uid is read from auth now.
  // commit builds its idempotency key with it, which keeps the keys of two devices apart.
  return { ...device, uid: device.auth.currentUser?.uid ?? "" };
}

/** What a profile finds on its screens. */
interface Screens {
  profile: TeamProfile;
  flags: AccessFlags;
  /** The same, where the store is a restaurant. */
  restaurantFlags: AccessFlags;
  mayApproveDiscounts: boolean;
  opens(tab: Parameters<typeof isTabAvailable>[0]): boolean;
  /** Of the administration. */
  sections: string[];
  orders: OrderPermissions;
}

/**
 * Asks the application's own rules what a role would see, without drawing a page. The profile is
 * built from the same entry of TEAM that beforeAll stored, so the screens and the backend judge
 * the same rights.
 */
function openScreens(role: Role): Screens {
  const profile: TeamProfile = { id: role, name: role, storeId: "s1", ...TEAM[role] };
  // Store credit and imports are switched on, or their tabs could be missing because of the store
  // and would say nothing about rights.
  const store = { id: "s1", fiadosEnabled: true, importsEnabled: true };
  const person = { profile, isMatrixAdmin: isAdministratorProfile(profile), hasInventoryRows: true, isOnline: true };
  const flags = getAccessFlags({ store, ...person });
  // canUseOperations needs restaurant mode. The cook sees orders by these flags and not by those
  // of the shop, which is why the cases on orders ask both.
  const restaurant = { ...store, businessType: "restaurant", restaurant: { enabled: true } };
  const restaurantFlags = getAccessFlags({ store: restaurant, ...person });
  const access = {
    canAdminister: flags.canManageStoreSettings,
    canEditSettings: flags.canEditStoreSettings,
    canManageStores: flags.isMatrixAdmin,
    canViewSalesChannels: flags.canViewSalesChannels,
    canTestInvoices: false,
    isAccountOwner: false,
  };
  // These sections count only if the administration opens at all: for a role without that tab the
  // result below is an empty list, whatever was found here.
  const sections = listAdminSections(access, false);
  return {
    profile,
    flags,
    restaurantFlags,
    mayApproveDiscounts: mayApproveDiscounts({ sellerMode: flags.sellerMode, selectedProfile: profile }),
    opens: (tab) => isTabAvailable(tab, flags),
    sections: isTabAvailable("admin", flags) ? sections.map(({ id }) => id) : [],
    orders: getOrderPermissions(profile, { isMatrixAdmin: flags.isMatrixAdmin, hasCart: true }),
  };
}

/**
 * Resolves if the backend let the request through and rejects if not. An attempt of several writes
 * counts as refused at the first one that fails.
 */
type Attempt = (device: Client, role: Role) => Promise<unknown>;
/**
 * Everybody's documents lie in the owner's account, so the path takes her uid and not that of the
 * device. The default id is that of the documents that prepare renews.
 */
const record = (client: Client, name: string, id = "known") => doc(shopCollection(client, name, owner.uid), id);
/**
 * Writes straight to the database, past the functions. The document must exist already, since
 * updateDoc fails on one that doesn't.
 */
const change = (name: string, fields: PlainRecord, id?: string): Attempt => {
  return (device) => updateDoc(record(device, name, id), { ...fields, updatedAt: new Date().toISOString() });
};
/** Of one's own sale on store credit. */
const endPaidCredit =
  (name: string, end: PlainRecord): Attempt =>
  async (device, role) => {
    // The fields that are changed go into the id, as in cashier-status-credit and
    // cashier-orderId-credit. Two cases on the same collection thus don't meet a document that the
    // other has already changed.
    const credit = record(device, name, [role, ...Object.keys(end), "credit"].join("-"));
    const paid = { status: "paid", paymentStatus: "paid", remainingBalance: 0, layawayRemainingBalance: 0 };
    await setDoc(credit, { storeId: "s1", profileId: role, paymentMethod: "Fiado", total: 9, ...paid });
    await updateDoc(credit, end);
  };
/** Under one's own name. */
const book =
  (finance: PlainRecord): Attempt =>
  (device, role) =>
    setDoc(record(device, "finances", `${role}-booking`), {
      storeId: "s1",
      profileId: role,
      amount: 500_000,
      ...finance,
    });
/** As the application changes what was sold: by its function. */
const correct = (fields: PlainRecord, id = "known"): Attempt => {
  return (device) => commit(device, { writes: [{ collectionName: "sales", id, mode: "update", data: fields }] });
};
/**
 * The mutation comes last in the request, so its own writes or deltas replace the empty lists. It
 * is also part of the key: the same device sending the same mutation twice sends the same key, and
 * a test that means a new request must change something in it.
 */
const commit = (device: Client, mutation: object) =>
  call(device, "inventoryCommitMutation", {
    ownerUid: owner.uid,
    storeId: "s1",
    idempotencyKey: `${device.uid}-${JSON.stringify(mutation)}`,
    writes: [],
    inventoryDeltas: [],
    ...mutation,
  });

const moveImport =
  (importId: string, mode = "apply"): Attempt =>
  (device, role) =>
    call(device, "importMoveUnits", {
      ownerUid: owner.uid,
      storeId: "s1",
      productId: "known",
      mode,
      clientMutationId: `${mode}-${role}`,
      source: { importId, importItemId: "coffee", receiptId: role, quantity: 5, unitCost: 3_000 },
    });

/** An approval, and what it brings about: both, or neither. */
const answerWith =
  (describeWrite: (role: Role) => object, ...inventoryDeltas: object[]): Attempt =>
  (device, role) => {
    // Sent in one commit with what it permits, so a role that may make the change but not approve
    // gets neither, as the accountant with the money that a till lacked.
    const answer = { collectionName: "authorization_logs", id: "known", mode: "update", data: { status: "approved" } };
    return commit(device, { writes: [answer, describeWrite(role)], inventoryDeltas });
  };

/** All of it was made by Ana, the owner. */
const prepare = () =>
  withStore(backend, owner.uid, (account) => {
    const common = { storeId: "s1", profileId: "ana" };
    account.set("stores", "s1", { name: "El Faro" });
    account.set("inventory", "known", { storeId: "s1", name: "Café", price: 5_000, stock: 900 });
    // The item id is the one that moveImport names. One case deletes this import, and the next
    // role finds it here again.
    account.set("imports", "may", { storeId: "s1", items: [{ id: "coffee" }] });
    account.set("customers", "known", { storeId: "s1", name: "Rosa", phone: "300", createdByProfileId: "ana" });
    account.set("discount_requests", "known", { ...common, status: "pending" });
    account.set("authorization_logs", "known", { ...common, type: "sale_date_change", status: "pending" });
    account.set("authorization_logs", "pin", { ...common, type: "pin_reset", status: "pending" });
    for (const name of ["sales", "orders", "layaways", "finances", "finance_debts", "suppliers"]) {
      account.set(name, "known", { ...common, total: 5_000, createdAt: SOLD_AT });
    }
    account.set("sales", "of-order", { ...common, total: 5_000, createdAt: SOLD_AT });
    account.set("orders", "of-order-order", { ...common, saleId: "of-order", status: "pending_shipping" });
  });

/** The cloud has kept it since then. */
const age = (path: string, createTime: string) =>
  backend.database.change((draft) => {
    // createTime is the backend's own note of when a document was created, apart from the
    // createdAt that a device writes into it. setDoc can't set it, so a test that needs an old
    // document changes it in the database itself.
    const [collection, id] = splitDocumentPath(accountDataPath(owner.uid) + path);
    const stored = draft.get<StoredDocument>(collectionTable(collection), id);
    draft.set(collectionTable(collection), id, { ...stored, createTime });
  });

const SOLD_AT = "2026-03-05T09:00:00.000Z";

const writeSale = (data: object) => ({ collectionName: "sales", id: "early", data });
const VOID_LATE = writeSale({ status: "canceled", canceledAt: "2026-03-05T17:00:00.000Z" });
/**
 * Takes the delivered order back to one that is still to be sent, the state in which a cashier may
 * void the sale, as the case of of-order shows.
 */
const REOPEN = {
  collectionName: "orders",
  id: "early-order",
  data: { status: "pending_shipping", deliveredAt: "", updatedAt: "later" },
};

const purchase = { storeId: "s1", items: [{ productId: "known", quantity: 5, unitCost: 1 }] };
/**
 * The cashier by the permission orders, the cook by one for restaurants, and the administrator by
 * being one.
 */
const ORDER_STAFF: Role[] = ["cashier", "cook", "administrator"];

describe("what a screen doesn't offer, no request of one's own gets either", () => {
  // offered is reckoned from the rules of the screens, and attempt is really sent. One allowed
  // list stands for both, so a right that is widened on one side alone fails here.
  test.each<{ what: string; offered: (screens: Screens) => boolean; attempt: Attempt; allowed: Role[] }>([
    {
      what: "the store's settings",
      // The backend goes by the field that is changed: on the same document s1, the surcharge, the
      // name, the bottom bar and the campaigns each have the list of roles that fits their screen.
      offered: ({ sections }) => sections.includes("store"),
      attempt: change("stores", { cardSurchargePercent: 9 }, "s1"),
      allowed: ["teamLeader", "administrator"],
    },
    {
      what: "the store's name",
      offered: ({ sections }) => sections.includes("cleanup"),
      attempt: change("stores", { name: "La Luna" }, "s1"),
      allowed: ["administrator"],
    },
    {
      what: "the store's seller account on a marketplace",
      offered: ({ sections, flags }) => sections.includes("marketplaces") && flags.canManageSalesChannels,
      attempt: (device) => call(device, "mercadoLibreStartConnection", { ownerUid: owner.uid, storeId: "s1" }),
      allowed: ["channelKeeper", "teamLeader", "administrator"],
    },
    {
      what: "everybody's bottom bar",
      // canManageStoreSettings holds with discounts_approve too, which is how the supervisor gets
      // in here and not at the store's settings.
      offered: ({ flags }) => flags.canManageStoreSettings,
      attempt: change("stores", { mobileNavItems: ["pos"] }, "s1"),
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "a product's price",
      offered: ({ flags }) => flags.canEditInventory,
      attempt: change("inventory", { price: 1 }),
      allowed: ["storekeeper", "administrator"],
    },
    {
      what: "a product's price beside a sale",
      offered: ({ flags }) => flags.canEditInventory,
      // A sale alone goes through for every role, as a later test shows; the price beside it must
      // make the whole commit fail.
      attempt: (device, role) =>
        commit(device, {
          writes: [
            { collectionName: "sales", id: `${role}-cheap`, mode: "set", data: { storeId: "s1" } },
            { collectionName: "inventory", id: "known", mode: "update", data: { price: 1 } },
          ],
        }),
      allowed: ["storekeeper", "administrator"],
    },
    {
      what: "stock without a sale",
      offered: ({ flags }) => flags.canEditInventory,
      attempt: (device) => commit(device, { inventoryDeltas: [{ productId: "known", stockDelta: 5 }] }),
      allowed: ["storekeeper", "administrator"],
    },
    {
      what: "a product's photo",
      offered: ({ flags }) => flags.canEditInventory,
      // Storage refuses with a code of its own, storage/unauthorized, which findAllowed accepts
      // beside that of the database and the functions. The metadata names the account, as the path
      // holds only the store.
      attempt: ({ storage }, role) =>
        uploadBytes(ref(storage, `inventoryMedia/s1/products/${role}.webp`), new Uint8Array([1]), {
          contentType: "image/webp",
          customMetadata: { ownerUid: owner.uid },
        }),
      allowed: ["storekeeper", "administrator"],
    },
    {
      what: "an order of somebody else",
      offered: ({ flags, restaurantFlags }) => flags.canViewOrders || restaurantFlags.canViewOrders,
      attempt: change("orders", { status: "canceled" }),
      allowed: ORDER_STAFF,
    },
    {
      what: "an order that was sent off unpaid, and is to be paid at the door after all",
      offered: ({ flags, restaurantFlags }) => flags.canViewOrders || restaurantFlags.canViewOrders,
      attempt: async (device) => {
        // prepare doesn't write this order, so it is set here for each role; otherwise the second
        // role allowed would find it at pending_delivery already.
        const sent = { storeId: "s1", profileId: "ana", status: "shipped", shippedAt: SOLD_AT, updatedAt: SOLD_AT };
        await withStore(backend, owner.uid, (account) => account.set("orders", "sent", sent));
        await change("orders", { status: "pending_delivery" }, "sent")(device, "cashier");
      },
      allowed: ORDER_STAFF,
    },
    {
      what: "the sale of an order that is still to be sent",
      // The order that belongs to this sale is at pending_shipping, so whoever looks after orders
      // may void the sale without being allowed to void completed ones.
      offered: ({ flags, restaurantFlags }) => flags.canViewOrders || restaurantFlags.canViewOrders,
      attempt: correct({ status: "canceled", canceledAt: SOLD_AT }, "of-order"),
      allowed: ORDER_STAFF,
    },
    {
      what: "a completed sale",
      offered: (screens) => screens.mayApproveDiscounts,
      attempt: correct({ total: 1, editedAt: SOLD_AT }),
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "what was sold, past the function that knows how old it is, also one's own of a moment ago",
      offered: () => false,
      // The sale is the role's own and only just made, so neither its age nor its maker can be the
      // reason for the refusal. Even the administrator can't change the total by a direct write.
      attempt: async (device, role) => {
        await setDoc(record(device, "sales", `${role}-new`), { storeId: "s1", profileId: role, total: 900_000 });
        await change("sales", { total: 1_000 }, `${role}-new`)(device, role);
      },
      allowed: [],
    },
    {
      what: "another sale in its place, as a copy that earlier versions have left",
      offered: (screens) => screens.mayApproveDiscounts,
      // The two ids differ by the prefix sale- alone. The second document would put 1,000 in the
      // place of 900,000 without touching the first.
      attempt: async (device, role) => {
        await setDoc(record(device, "sales", `${role}-sold`), { storeId: "s1", profileId: "ana", total: 900_000 });
        await setDoc(record(device, "sales", `sale-${role}-sold`), { storeId: "s1", profileId: "ana", total: 1_000 });
      },
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "one's own sale, deleted",
      offered: ({ sections }) => sections.includes("authorizations"),
      attempt: async (device, role) => {
        const sale = record(device, "sales", `${role}-gone`);
        await setDoc(sale, { storeId: "s1", profileId: role, total: 900_000 });
        await deleteDoc(sale);
      },
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "the account that one's own sale of last week was paid to, and what a card terminal kept of it",
      offered: (screens) => screens.mayApproveDiscounts,
      attempt: async (device, role) => {
        const id = `${role}-card`;
        await setDoc(record(device, "sales", id), { storeId: "s1", profileId: role, total: 900_000 });
        // 7 × 24 × 3,600,000 ms is a week. Without this the backend would see a sale of a moment
        // ago, which its seller may still correct.
        await age(`sales/${id}`, new Date(Date.now() - 7 * 24 * 3_600_000).toISOString());
        await correct({ financeWalletId: "transfer-1", cardSurchargeAmount: 900_000 }, id)(device, role);
      },
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "the end of one's own sale of last week, dated back to its minute",
      offered: ({ orders }) => orders.canVoidSales,
      attempt: async (device, role) => {
        const id = `${role}-last-week`;
        await setDoc(record(device, "sales", id), { storeId: "s1", profileId: role, total: 9, createdAt: SOLD_AT });
        await age(`sales/${id}`, new Date(Date.now() - 7 * 24 * 3_600_000).toISOString());
        // By the dates the device sends, the sale was voided in the very minute it was made. The
        // age kept by the backend says a week, and that has to count.
        await correct({ status: "canceled", canceledAt: SOLD_AT }, id)(device, role);
      },
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "the end of a completed sale, also of one's own of this morning",
      offered: ({ orders }) => orders.canVoidSales,
      attempt: async (device, role) => {
        const sale = record(device, "sales", `${role}-old`);
        await setDoc(sale, { storeId: "s1", profileId: role, total: 9, createdAt: SOLD_AT });
        // Sixteen minutes after createdAt, on a sale that the backend received only just now. A
        // void two minutes after the sale is open to everybody further down, so the dates within
        // the sale count as well.
        await correct({ status: "canceled", canceledAt: "2026-03-05T09:16:00.000Z" }, sale.id)(device, role);
      },
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "the end of one's own made-to-order work, once it was paid in parts and handed over",
      offered: ({ orders }) => orders.canVoidSales,
      attempt: async (device, role) => {
        const order = record(device, "orders", `${role}-cake`);
        const madeToOrderDownPayment = { enabled: true, amount: 5_000 };
        await setDoc(order, { storeId: "s1", profileId: role, status: "delivered", madeToOrderDownPayment });
        // The approval it names doesn't exist, and the name alone must not open the way.
        await updateDoc(order, { status: "canceled", authorizationLogId: "made-up" });
      },
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "one's own order, deleted: nothing else tells which goods have left with it",
      // Orders are deleted together with the profile of whoever made them.
      offered: ({ profile }) => hasProfilePermission(profile, "profiles_manage") && profile.role !== "seller",
      attempt: async (device, role) => {
        const order = record(device, "orders", `${role}-pie`);
        await setDoc(order, { storeId: "s1", profileId: role, status: "pending" });
        await deleteDoc(order);
      },
      allowed: ["teamLeader", "administrator"],
    },
    {
      what: "the end of one's own sale on store credit, once that is paid off",
      offered: ({ orders }) => orders.canVoidSales,
      attempt: endPaidCredit("orders", { status: "canceled" }),
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "the same, as if something were still owed",
      offered: ({ orders }) => orders.canVoidSales,
      attempt: endPaidCredit("orders", { layawayRemainingBalance: 9 }),
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "the end of that credit itself",
      // Needs two rights that only the administrator has together: the supervisor may void but
      // sees no orders, and the cashier sees orders but may not void.
      offered: ({ orders, flags }) => orders.canVoidSales && flags.canViewOrders,
      attempt: endPaidCredit("layaways", { status: "canceled" }),
      allowed: ["administrator"],
    },
    {
      what: "the name of another order on it, by whose state it could be ended",
      offered: ({ flags }) => flags.isMatrixAdmin,
      attempt: endPaidCredit("layaways", { orderId: "o-open" }),
      allowed: ["administrator"],
    },
    {
      what: "a buyer's payment, confirmed",
      offered: ({ orders }) => orders.canManageCatalogPayments,
      // The request names no payment, so the function ends with not-found for a role that has the
      // right. That counts as let through; any other error goes on to findAllowed.
      attempt: (device) =>
        call(device, "catalogPaymentConfirmTransfer", { ownerUid: owner.uid, storeId: "s1" }).catch((error) => {
          // There is no such payment, for whoever may ask.
          if (error.code !== "functions/not-found") throw error;
        }),
      allowed: ["administrator"],
    },
    {
      what: "money taken out",
      offered: ({ flags }) => flags.canViewResults,
      attempt: (device, role) =>
        setDoc(record(device, "finances", role), { storeId: "s1", profileId: role, direction: "debit", amount: 9 }),
      allowed: ["accountant", "administrator"],
    },
    {
      what: "money put into an account",
      offered: ({ flags }) => flags.isMatrixAdmin,
      attempt: book({ type: "payment_wallet", movementType: "wallet_deposit", walletId: "cash", direction: "credit" }),
      allowed: ["administrator"],
    },
    {
      what: "money taken out of the drawer's account, as older versions said it",
      offered: ({ flags }) => flags.canViewResults,
      attempt: book({ type: "capital", withdrawalType: "capital", financeDirection: "outflow", walletId: "cash" }),
      allowed: ["accountant", "administrator"],
    },
    {
      what: "money put into that account, as older versions said it",
      offered: ({ flags }) => flags.isMatrixAdmin,
      attempt: book({ scope: "payment_wallet", paymentWalletMovementType: "wallet_deposit", paymentWalletId: "cash" }),
      allowed: ["administrator"],
    },
    {
      what: "another opening balance for that account",
      offered: ({ flags }) => flags.canViewResults,
      attempt: book({ type: "payment_wallet", walletId: "cash", openingBalance: 500_000, amount: 0 }),
      allowed: ["accountant", "administrator"],
    },
    {
      what: "an order left out of what the carrier holds",
      offered: ({ flags }) => flags.canViewResults,
      attempt: (device, role) =>
        setDoc(record(device, "finances", `${role}-exclusion`), {
          storeId: "s1",
          profileId: role,
          type: "cash_on_delivery_wallet",
          excludedSourceKey: "order:known",
        }),
      allowed: ["accountant", "administrator"],
    },
    {
      what: "what the store owes",
      offered: ({ flags }) => flags.canViewResults,
      attempt: change("finance_debts", { total: 0 }),
      allowed: ["accountant", "administrator"],
    },
    {
      what: "a payment of store credit, also of one's own sale",
      offered: ({ opens }) => opens("fiados"),
      // Being the seller of the credit doesn't help: only a profile with the tab for store credit
      // gets through. One payment of 9 on a balance of 9 leaves 0, hence the status paid.
      attempt: async (device, role) => {
        const credit = record(device, "layaways", `${role}-paid`);
        await setDoc(credit, { storeId: "s1", profileId: role, total: 9, remainingBalance: 9 });
        const payments = [{ amount: 9, shiftId: "turn" }];
        await updateDoc(credit, { payments, paidAmount: 9, remainingBalance: 0, status: "paid" });
      },
      allowed: ["administrator"],
    },
    {
      what: "the end of store credit, also of one's own sale",
      offered: ({ flags, restaurantFlags }) => flags.canViewOrders || restaurantFlags.canViewOrders,
      // The credit is still active here, and so it is enough to look after orders. Once it is
      // paid, ending it takes the right to void sales as well.
      attempt: async (device, role) => {
        const credit = record(device, "layaways", `${role}-void`);
        await setDoc(credit, { storeId: "s1", profileId: role, status: "active" });
        await updateDoc(credit, { status: "canceled" });
      },
      allowed: ORDER_STAFF,
    },
    {
      what: "the phone number of somebody else's customer",
      offered: ({ mayApproveDiscounts }) => mayApproveDiscounts,
      attempt: change("customers", { phone: "311" }),
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "the name of somebody else's customer, once it says to be one's own",
      offered: ({ mayApproveDiscounts }) => mayApproveDiscounts,
      // The first write tries to claim the customer, and the second uses the claim. Without the
      // first, this would only repeat the case of the phone number with another field.
      attempt: async (device, role) => {
        await change("customers", { profileId: role })(device, role);
        await change("customers", { name: "Rosa Ruiz" })(device, role);
      },
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "the end of a customer",
      offered: ({ flags }) => flags.isMatrixAdmin,
      attempt: (device) => deleteDoc(record(device, "customers")),
      allowed: ["administrator"],
    },
    {
      what: "a discount, approved",
      offered: (screens) => screens.mayApproveDiscounts,
      attempt: change("discount_requests", { status: "approved" }),
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "a campaign that lowers prices",
      offered: (screens) => screens.mayApproveDiscounts,
      attempt: change("stores", { promotionCampaigns: [{ percentage: 90 }] }, "s1"),
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "another date for a sale, approved",
      offered: ({ sections }) => sections.includes("authorizations"),
      attempt: change("authorization_logs", { status: "approved" }),
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "money that a till lacked, taken out as it was asked for",
      offered: ({ sections }) => sections.includes("authorizations"),
      attempt: answerWith((role) => ({
        collectionName: "finances",
        id: `missing-${role}`,
        mode: "set",
        data: { storeId: "s1", profileId: "ana", type: "profit", amount: 9, authorizationLogId: "known" },
      })),
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "a customer's new name, as it was asked for",
      offered: ({ sections }) => sections.includes("authorizations"),
      attempt: answerWith(() => ({
        collectionName: "customers",
        id: "known",
        mode: "update",
        data: { name: "Rosa Ruiz" },
      })),
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "the end of an order whose sale is voided, as it was asked for",
      // Without authorizationLogId the same change is for ORDER_STAFF alone; with it, those who
      // answer requests may end the order too.
      offered: ({ sections, flags, restaurantFlags }) =>
        sections.includes("authorizations") || flags.canViewOrders || restaurantFlags.canViewOrders,
      attempt: change("orders", { status: "canceled", authorizationLogId: "known" }),
      allowed: ["cashier", "cook", "supervisor", "teamLeader", "administrator"],
    },
    {
      what: "the end of a sale, with its stock, as it was asked for",
      // Stock by itself is closed to the supervisor and the teamLeader. Here the unit that comes
      // back belongs to the sale voided in the same commit.
      offered: ({ sections }) => sections.includes("authorizations"),
      attempt: answerWith(
        () => ({
          collectionName: "sales",
          id: "known",
          mode: "update",
          data: { status: "canceled", canceledAt: SOLD_AT, authorizationLogId: "known" },
        }),
        { productId: "known", stockDelta: 1 },
      ),
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "a request that nobody had to approve",
      offered: ({ sections }) => sections.includes("authorizations"),
      attempt: (device, role) =>
        setDoc(record(device, "authorization_logs", role), { storeId: "s1", profileId: role, status: "approved" }),
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "an approval that is used up, for another time",
      offered: ({ sections }) => sections.includes("authorizations"),
      // An approval serves for one change, and consumedAt marks it as used. Clearing the mark
      // would let it serve again.
      async attempt(device, role) {
        await change("authorization_logs", { consumedAt: "now" })(device, role);
        await change("authorization_logs", { consumedAt: "" })(device, role);
      },
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "another count for a turn that is closed, also for one's own",
      offered: ({ sections }) => sections.includes("authorizations"),
      // Opened, closed with 5,000 counted, then counted anew as 4,000. The turn is one's own
      // throughout, so it is the last step that needs a right.
      attempt: async (device, role) => {
        const turn = record(device, "shifts", `${role}-closed`);
        await setDoc(turn, { storeId: "s1", profileId: role, status: "open" });
        await updateDoc(turn, { status: "closed", actualCash: 5_000 });
        await updateDoc(turn, { actualCash: 4_000 });
      },
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "the count of a turn that never was, for the next one to begin with",
      offered: ({ sections }) => sections.includes("authorizations"),
      attempt: (device, role) =>
        setDoc(record(device, "shifts", `${role}-made-up`), { storeId: "s1", profileId: role, status: "closed" }),
      allowed: ["supervisor", "teamLeader", "administrator"],
    },
    {
      what: "a code that lets a device in",
      offered: ({ sections, profile }) =>
        sections.includes("profiles") && hasProfilePermission(profile, "profiles_manage"),
      attempt: (device, role) => call(device, "profileInviteCreateAccessCode", { storeId: "s1", adminProfileId: role }),
      allowed: ["teamLeader", "administrator"],
    },
    {
      what: "a supplier",
      offered: ({ opens }) => opens("suppliers"),
      attempt: change("suppliers", { phone: "311" }),
      allowed: ROLES.filter((role) => TEAM[role].role !== "seller"),
    },
    {
      what: "what came in with an import, and leaves again, also once that is deleted",
      offered: ({ opens }) => opens("imports"),
      // The test itself deletes the import between the two moves, past the rules, so the reversal
      // has to get by without it. prepare brings it back for the next role.
      attempt: async (device, role) => {
        await moveImport("may")(device, role);
        await withStore(backend, owner.uid, (account) => account.delete("imports", "may"));
        await moveImport("may", "reversal")(device, role);
      },
      allowed: ROLES.filter((role) => TEAM[role].role !== "seller"),
    },
    {
      what: "what came in with an import that the store doesn't have",
      offered: ({ flags }) => flags.canEditInventory,
      attempt: moveImport("made-up"),
      allowed: ["storekeeper", "administrator"],
    },
    {
      what: "any price and stock, as if an import had brought them",
      // The import called may does exist, but here the product merely names it in importSources;
      // the claim must not open price and stock.
      offered: ({ flags }) => flags.canEditInventory,
      attempt: change("inventory", { price: 1, stock: 999, importSources: [{ importId: "may" }] }),
      allowed: ["storekeeper", "administrator"],
    },
    {
      what: "another price, as that of what a supplier brought",
      offered: ({ flags }) => flags.canEditInventory,
      // The purchase lists 5 units at a cost of 1, while the lot claims 900 units at a price of 1.
      // Bringing in units and their cost is open to more roles, but a price stays with those who
      // edit the inventory.
      attempt: (device, role) =>
        commit(device, {
          writes: [
            { collectionName: "supplier_purchases", id: `${role}-cheap`, mode: "set", data: purchase },
            {
              collectionName: "inventory",
              id: "known",
              mode: "update",
              data: { stockLots: [{ id: role, remaining: 900, price: 1 }] },
            },
          ],
        }),
      allowed: ["storekeeper", "administrator"],
    },
    {
      what: "what a supplier brought",
      offered: ({ opens }) => opens("suppliers"),
      // Here the 5 units of the purchase and the 5 of stockDelta agree, and the lot names no
      // price, so everybody who has the tab for suppliers gets through.
      attempt: (device, role) =>
        commit(device, {
          writes: [
            { collectionName: "supplier_purchases", id: `${role}-purchase`, mode: "set", data: purchase },
            { collectionName: "inventory", id: "known", mode: "update", data: { stockLots: [{ id: role }], cost: 1 } },
          ],
          inventoryDeltas: [{ productId: "known", stockDelta: 5 }],
        }),
      allowed: ROLES.filter((role) => TEAM[role].role !== "seller"),
    },
    {
      what: "another store",
      offered: ({ profile }) => isStoreMember(profile),
      // Read from the server, since a cached copy could answer without the rules being asked.
      attempt: (device) => getDocFromServer(record(device, "stores", "s2")),
      allowed: ["administrator"],
    },
    {
      what: "a profile with more rights",
      offered: () => false,
      // Refused also to the teamLeader and the administrator, who are master already: the role
      // isn't open to a direct write from the profile's own device.
      attempt: (device, role) => updateDoc(record(device, "profiles", role), { role: "master" }),
      allowed: [],
    },
  ])("$what", async ({ offered, attempt, allowed }) => {
    expect(ROLES.filter((role) => offered(openScreens(role)))).toEqual(allowed);
    expect(await findAllowed(attempt)).toEqual(allowed);
  });
});

/** Each role in its turn, and who of them got through. */
async function findAllowed(attempt: Attempt): Promise<Role[]> {
  const allowed: Role[] = [];
  // In turn and not at once, since the roles share the known documents: one role's change could
  // otherwise fall between another's preparation and its attempt.
  for (const role of ROLES) {
    await prepare();
    // Only a refusal for lack of rights counts as one. Any other error, such as a missing document
    // or a failed expectation within the attempt, has no matching code and fails the test.
    await attempt(devices[role], role).then(
      () => allowed.push(role),
      ({ code }) => expect(code).toMatch(/permission-denied|storage\/unauthorized/),
    );
  }
  return allowed;
}

// Each inner list is one commit, and the commits of a case are sent in their order. So an order
// reopened first and a void sent after it is another case than both at once.
test.each<{ what: string; tries: { collectionName: string; id: string; data: object }[][] }>([
  { what: "a change that is dated back", tries: [[writeSale({ total: 1, editedAt: SOLD_AT })]] },
  { what: "another word for void", tries: [[writeSale({ paymentStatus: "void" })]] },
  { what: "the word of its order", tries: [[writeSale({ orderStatus: "canceled" })]] },
  { what: "an order that is still open", tries: [[writeSale({ orderId: "open" })], [VOID_LATE]] },
  { what: "its order, opened anew", tries: [[REOPEN], [VOID_LATE]] },
  { what: "its order, opened anew with it", tries: [[REOPEN, VOID_LATE]] },
  {
    what: "its order, which names it no longer",
    tries: [[{ ...REOPEN, data: { saleId: "" } }], [REOPEN], [VOID_LATE]],
  },
])("who only sells and looks after orders takes no money out of an earlier sale by $what", async ({ what, tries }) => {
  await withStore(backend, owner.uid, (account) => {
    // All of it belongs to the cashier, so no refusal can rest on the sale being somebody else's.
    const own = { storeId: "s1", profileId: "cashier", createdAt: SOLD_AT };
    account.set("orders", "open", { ...own, status: "pending_shipping" });
    account.set("orders", "early-order", { ...own, saleId: "early", status: "delivered", deliveredAt: SOLD_AT });
    account.set("sales", "early", { ...own, total: 5_000 });
  });
  // createTime must be as old as createdAt, or the backend would see documents of a moment ago.
  for (const path of ["orders/open", "orders/early-order", "sales/early"]) await age(path, SOLD_AT);
  for (const writes of tries) {
    const changes = writes.map((write) => ({ ...write, mode: "update" }));
    // The name of the case goes into the request for its idempotency key: several cases send
    // VOID_LATE unchanged from the same device, and without it their keys would be equal. Refusals
    // are swallowed, since a step may well pass and only the state of the sale at the end counts.
    await commit(devices.cashier, { what, writes: changes }).catch(() => {});
  }
  const sale = await withStore(backend, owner.uid, (account) => account.get("sales", "early"));
  // The total is compared as well because a sale that is gone could read as not void: its total
  // would be undefined and not 5,000.
  expect({ isVoid: isVoid(sale ?? {}), total: sale?.total }).toEqual({ isVoid: false, total: 5_000 });
});

describe("a day's work takes no right", () => {
  const add = (name: string, fields: PlainRecord, id?: string): Attempt => {
    return (device, role) => setDoc(record(device, name, id ?? role), { storeId: "s1", profileId: role, ...fields });
  };
  // Four documents with the same id and data, and 1 unit off the stock, go in one commit. The
  // orderId ends in -order and so names none of them; a later case creates that order.
  const sell = (device: Client, role: Role) =>
    commit(device, {
      writes: ["sales", "orders", "layaways", "finances"].map((collectionName) => ({
        collectionName,
        id: `${role}-1`,
        mode: "set",
        data: {
          storeId: "s1",
          profileId: role,
          total: 5_000,
          createdAt: SOLD_AT,
          type: "capital",
          financeDirection: "income",
          category: "made_to_order_down_payment",
          orderId: `${role}-1-order`,
        },
      })),
      inventoryDeltas: [{ productId: "known", stockDelta: -1 }],
    });

  test.each<{ what: string; attempt: Attempt }>([
    { what: "a sale with its order, credit, down payment and stock", attempt: sell },
    {
      what: "the sale of another profile, sent when this one is open",
      attempt: (device, role) =>
        commit(device, {
          writes: [
            { collectionName: "sales", id: `late-${role}`, mode: "set", data: { storeId: "s1", sellerId: "ana" } },
          ],
          inventoryDeltas: [{ productId: "known", stockDelta: -1 }],
        }),
    },
    {
      what: "the void of one's own last sale, though it arrives a day later",
      attempt: async (device, role) => {
        const id = `${role}-yesterday`;
        await add("sales", { createdAt: SOLD_AT, items: [{ productId: "known", quantity: 1 }] }, id)(device, role);
        // 26 hours ago by the backend's note, while canceledAt is two minutes after createdAt. The
        // late arrival alone must not stop it, though after a week it does for those who may not
        // void sales.
        await age(`sales/${id}`, new Date(Date.now() - 26 * 3_600_000).toISOString());
        const data = { status: "canceled", canceledAt: "2026-03-05T09:02:00.000Z", cancelReason: "Cobro duplicado" };
        await commit(device, {
          writes: [{ collectionName: "sales", id, mode: "update", data }],
          inventoryDeltas: [{ productId: "known", stockDelta: 1 }],
        });
      },
    },
    {
      what: "the end of one's own sale that is still to be sent, also since it was corrected",
      attempt: async (device, role) => {
        await sell(device, role);
        // This is the order that sell wrote into orderId. It is still to be sent, which is why a
        // void two days after the sale goes through.
        const order = record(device, "orders", `${role}-1-order`);
        await setDoc(order, { storeId: "s1", profileId: role, status: "pending_shipping" });
        await correct({ status: "canceled", canceledAt: "2026-03-07T09:00:00.000Z" }, `${role}-1`)(device, role);
      },
    },
    {
      what: "the change of one's own last sale at a till whose clock is hours slow",
      attempt: async (device, role) => {
        await sell(device, role);
        // createdAt is SOLD_AT and editedAt is now, which looks like a long time between them. The
        // backend received the sale only just now, as nothing here calls age, so the change is let
        // through.
        const data = { total: 4_000, editedAt: new Date().toISOString() };
        await commit(device, { writes: [{ collectionName: "sales", id: `${role}-1`, mode: "update", data }] });
      },
    },
    {
      what: "the change of an earlier sale that somebody agreed to",
      attempt: async (device, role) => {
        // The request names the action, the sale and the profile, and all of them fit the change
        // below.
        const asked = { type: "sale_adjustment", requestedAction: "edit", saleId: "known", profileId: role };
        const yes = { storeId: "s1", status: "approved", ...asked };
        await withStore(backend, owner.uid, (account) => account.set("authorization_logs", `yes-${role}`, yes));
        const write = (collectionName: string, id: string, data: object) => ({
          collectionName,
          id,
          mode: "update",
          data: { ...data, updatedAt: `now-${role}` },
        });
        const use = write("authorization_logs", `yes-${role}`, { consumedAt: "now" });
        const changeBy = (total: number) =>
          write("sales", "known", { total, editedAt: "2026-03-06T09:00:00.000Z", editAuthorizationId: `yes-${role}` });
        // The change and the use of its approval go together, so the approval can't be left open
        // after it has served.
        await commit(device, { writes: [changeBy(4_000), use] });
        // These three may edit a completed sale without asking, so for them a second change would
        // pass and prove nothing.
        if (["supervisor", "teamLeader", "administrator"].includes(role)) return;
        // The same approval again, now with consumedAt set: a total of 1 must be refused.
        await expect(commit(device, { writes: [changeBy(1)] })).rejects.toMatchObject({
          code: "functions/permission-denied",
        });
      },
    },
  ])("$what", async ({ attempt }) => {
    expect(await findAllowed(attempt)).toEqual(ROLES);
  });
});

/**
 * What these rights open is done by functions, which each ask for theirs. Nothing asks for the dates of sales: one that a
 * device kept for a week arrives as one that somebody dates back. Nor for a parcel's price and guide: whoever sells on delivery
 * needs both at once.
 */
test.each<[PermissionId, functionName: string]>([
  ["restaurant_orders_create", "restaurantStaffCreateOrder"],
  ["restaurant_orders_update", "restaurantOrderUpdateStatus"],
  ["restaurant_orders_correct", "restaurantStaffCorrectOrder"],
  ["restaurant_orders_reprint", "restaurantOrderRegisterPrint"],
  ["restaurant_tables_view", "restaurantStaffListTables"],
  ["restaurant_tables_transfer", "restaurantStaffTransferTable"],
  ["restaurant_tables_manage", "restaurantAdminSaveTable"],
  ["restaurant_accounts_manage", "restaurantAccountRecordPayment"],
  ["restaurant_shifts_manage", "restaurantShiftOpen"],
  ["invoice_scanner_use", "invoiceScanRegisterSource"],
  ["invoice_scanner_manage", "invoiceScanDeleteSource"],
  ["envios99_configure", "shippingConnectAccount99Envios"],
  ["catalog_payments_view", "catalogPaymentGetConnections"],
  ["catalog_payments_manage", "catalogPaymentSaveSettings"],
])("without %s a profile gets nothing from %s", async (_, functionName) => {
  // Made a restaurant, so that the functions for tables and orders don't refuse merely because the
  // store is a shop.
  await withStore(backend, owner.uid, (account) =>
    account.set("stores", "s1", { name: "La Brasa", businessType: "restaurant", restaurant: { enabled: true } }),
  );
  // The accountant has finances and nothing else, so none of the permissions in the table.
  const request = call(devices.accountant, functionName, { ownerUid: owner.uid, storeId: "s1" });
  await expect(request).rejects.toMatchObject({ code: expect.stringMatching(/permission-denied|not-found/) });
});
